import type { HostDictionary, StationApplication } from '#core/interop/StationHost.ts';
import { scriptingDictionary } from './SafeArrayDouble.ts';

/** The station's application object, which agrees to everything and does nothing. */
export class ApplicationDouble implements StationApplication {
  environment = 0;
  WindowMode = 0;
  ColorTheme = 1;
  IsOnTouchPanel = false;
  MessageZoneText = '';
  TemporaryMessageZoneText = '';
  calloutresponse = 'Y';
  currentpage = '';

  constructor(readonly Dictionary: HostDictionary) {}

  ExecuteOperatorCommand(_command: string): unknown {
    return true;
  }

  RequestTask(): unknown {
    return true;
  }

  showCallout(_element: Element, _message: string, _type: number, _timeout: number): unknown {
    return true;
  }

  InvokeMessages(): unknown {
    return true;
  }

  InvokeProcedureExplorer(): unknown {
    return true;
  }

  CreateWhitelistedObject(programId: string): unknown {
    return programId === 'Scripting.Dictionary' ? scriptingDictionary() : { programId };
  }
}
