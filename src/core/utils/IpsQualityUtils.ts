type Word = number | null | undefined;

/** One of the `STATE_` constants of `IpsQualityUtils`. The quality renderer numbers the same names differently. */
export type IpsQualityState = 0 | 1 | 2 | 3 | 4 | 5;

/**
 * The quality word of a point value. Bits 0 to 7 are the OPC DA quality byte (limit, substatus, quality), bits 8 to
 * 10 say what the operator may do with the value, bits 11 to 13 give a reason. A missing word counts as 0.
 */
export class IpsQualityUtils {
  static readonly IPS_SUBSTATUS_FIELD_MASK = 0x3c;
  static readonly IPS_SUBSTATUS_FIELD_OFFSET = 2;
  static readonly IPS_QUALITY_FIELD_MASK = 0xc0;
  static readonly IPS_QUALITY_FIELD_OFFSET = 6;
  static readonly IPS_SECURITY_FIELD_MASK = 0x0700;
  static readonly IPS_SECURITY_FIELD_OFFSET = 8;
  static readonly IPS_REASON_FIELD_MASK = 0x3800;
  static readonly IPS_REASON_FIELD_OFFSET = 11;

  static readonly IPS_QUALITY_FIELD_BAD = 0;
  static readonly IPS_QUALITY_FIELD_UNCERTAIN = 1;
  static readonly IPS_QUALITY_FIELD_NA = 2;
  static readonly IPS_QUALITY_FIELD_GOOD = 3;

  static readonly IPS_SECURITY_FIELD_UNCHANGED = 0;
  static readonly IPS_SECURITY_FIELD_DATA_NOT_AVAILABLE = 1;
  static readonly IPS_SECURITY_FIELD_READONLY = 2;
  static readonly IPS_SECURITY_FIELD_READWRITE = 3;

  // Substatus of a bad value
  static readonly IPS_QUALITY_BAD_NONSPECIFIC = 0;
  static readonly IPS_QUALITY_BAD_CONFIG_ERROR = 1;
  static readonly IPS_QUALITY_BAD_NOT_CONNECTED = 2;
  static readonly IPS_QUALITY_BAD_DEVICE_FAIL = 3;
  static readonly IPS_QUALITY_BAD_SENSOR_FAIL = 4;
  static readonly IPS_QUALITY_BAD_LAST_VALUE = 5;
  static readonly IPS_QUALITY_BAD_COMM_FAIL = 6;
  static readonly IPS_QUALITY_BAD_OUT_OF_SERVICE = 7;

  static readonly STATE_HIDDEN = 0;
  static readonly STATE_OFFSCAN = 1;
  static readonly STATE_BADVALUE = 2;
  static readonly STATE_BAD = 3;
  static readonly STATE_CONFIGERR = 4;
  static readonly STATE_OK = 5;

  // The operator station's own layout: security also takes bit 15
  static readonly SORVIK_SECURITY_FIELD_MASK = 0x8300;
  static readonly SORVIK_SECURITY_FIELD_OFFSET = 8;
  static readonly SORVIK_REASON_FIELD_MASK = 0x0c00;
  static readonly SORVIK_REASON_FIELD_OFFSET = 10;

  static readonly IPS_ALARM_SEVERITY_MASK = 0xff;
  static readonly IPS_ALARM_STATUS_MASK = 0x3fffff00;
  static readonly IPS_ALARM_STATUS_SHIFT = 2;

  static getBitField(value: Word, mask: number, offset: number): number {
    return ((value ?? 0) & mask) >> offset;
  }

  /** Adds a field to a word; bits that are already set stay set. */
  static setBitField(value: Word, bitField: number, offset: number): number {
    return (value ?? 0) | (bitField << offset);
  }

  static getSecurityField(quality: Word): number {
    return IpsQualityUtils.getBitField(
      quality,
      IpsQualityUtils.IPS_SECURITY_FIELD_MASK,
      IpsQualityUtils.IPS_SECURITY_FIELD_OFFSET,
    );
  }

  static getQualityField(quality: Word): number {
    return IpsQualityUtils.getBitField(
      quality,
      IpsQualityUtils.IPS_QUALITY_FIELD_MASK,
      IpsQualityUtils.IPS_QUALITY_FIELD_OFFSET,
    );
  }

  static getSubstatusField(quality: Word): number {
    return IpsQualityUtils.getBitField(
      quality,
      IpsQualityUtils.IPS_SUBSTATUS_FIELD_MASK,
      IpsQualityUtils.IPS_SUBSTATUS_FIELD_OFFSET,
    );
  }

  static getReasonField(quality: Word): number {
    return IpsQualityUtils.getBitField(
      quality,
      IpsQualityUtils.IPS_REASON_FIELD_MASK,
      IpsQualityUtils.IPS_REASON_FIELD_OFFSET,
    );
  }

  static isEditable(quality: Word): boolean {
    return IpsQualityUtils.getSecurityField(quality) === IpsQualityUtils.IPS_SECURITY_FIELD_READWRITE;
  }

  static isSecurityChanged(quality: Word): boolean {
    return IpsQualityUtils.getSecurityField(quality) !== IpsQualityUtils.IPS_SECURITY_FIELD_UNCHANGED;
  }

  /** The word to keep after an update: one that leaves the security unchanged takes over the current one. */
  static processUnchangedSecurityInQuality(currentQuality: Word, newQuality: Word): number {
    if (IpsQualityUtils.isSecurityChanged(newQuality)) return newQuality ?? 0;
    const security = IpsQualityUtils.getSecurityField(currentQuality);
    return IpsQualityUtils.setBitField(newQuality, security, IpsQualityUtils.IPS_SECURITY_FIELD_OFFSET);
  }

  static getQualityState(quality: Word): IpsQualityState {
    const security = IpsQualityUtils.getSecurityField(quality);
    if (security === IpsQualityUtils.IPS_SECURITY_FIELD_DATA_NOT_AVAILABLE) {
      return IpsQualityUtils.STATE_HIDDEN;
    }
    if (IpsQualityUtils.getQualityField(quality) !== IpsQualityUtils.IPS_QUALITY_FIELD_BAD) {
      return IpsQualityUtils.STATE_OK;
    }
    switch (IpsQualityUtils.getSubstatusField(quality)) {
      case IpsQualityUtils.IPS_QUALITY_BAD_OUT_OF_SERVICE:
        return IpsQualityUtils.STATE_OFFSCAN;
      case IpsQualityUtils.IPS_QUALITY_BAD_DEVICE_FAIL:
      case IpsQualityUtils.IPS_QUALITY_BAD_LAST_VALUE:
        return IpsQualityUtils.STATE_BADVALUE;
      case IpsQualityUtils.IPS_QUALITY_BAD_CONFIG_ERROR:
        return IpsQualityUtils.STATE_CONFIGERR;
      default:
        return IpsQualityUtils.STATE_BAD;
    }
  }

  /** An uncertain value is good enough. */
  static isGood(quality: Word): boolean {
    return IpsQualityUtils.getQualityState(quality) === IpsQualityUtils.STATE_OK;
  }

  static convertIpsSecurityToSorvikSecurity(security: number): number {
    switch (security) {
      case IpsQualityUtils.IPS_SECURITY_FIELD_READWRITE:
        return 0x80;
      case IpsQualityUtils.IPS_SECURITY_FIELD_READONLY:
        return 0x81;
      case IpsQualityUtils.IPS_SECURITY_FIELD_DATA_NOT_AVAILABLE:
        return 0x82;
      default:
        throw new Error(`Invalid security field ${security}`);
    }
  }

  static convertIpsQualityToSorvikQuality(quality: Word): number {
    const security = IpsQualityUtils.convertIpsSecurityToSorvikSecurity(
      IpsQualityUtils.getSecurityField(quality),
    );
    return (
      ((quality ?? 0) & 0xff) |
      (security << IpsQualityUtils.SORVIK_SECURITY_FIELD_OFFSET) |
      (IpsQualityUtils.getReasonField(quality) << IpsQualityUtils.SORVIK_REASON_FIELD_OFFSET)
    );
  }

  /** The alarm word in the station's layout, as a signed 32-bit integer. */
  static convertIpsAlarmToSorvikAlarm(alarmState: Word): number {
    const word = alarmState ?? 0;
    return (
      ((word & IpsQualityUtils.IPS_ALARM_STATUS_MASK) << IpsQualityUtils.IPS_ALARM_STATUS_SHIFT) |
      (word & IpsQualityUtils.IPS_ALARM_SEVERITY_MASK)
    );
  }
}
