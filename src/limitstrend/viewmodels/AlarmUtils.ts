export interface DecodedAlarm {
  /** `PriorityEnum` */
  priority: number;
  subPriority: number;
  isInAlarm: boolean;
  isAcknowledged: boolean;
}

/** Reads the word in which the host tells the most important alarm of a plot. */
export class AlarmUtils {
  /** Sub-priority in bits 0 to 3, priority in bits 4 to 7, acknowledged in bit 9, in alarm in bit 10; 0 is no alarm. */
  static decodeMostImportantAlarm(word: number | null | undefined): DecodedAlarm | null {
    if (!word) return null;
    return {
      priority: (word >> 4) & 0xf,
      subPriority: word & 0xf,
      isInAlarm: (word & 0x400) !== 0,
      isAcknowledged: (word & 0x200) !== 0,
    };
  }
}
