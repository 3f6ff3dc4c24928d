import type { DataModel } from '#trend/models/DataModel.ts';
import { ScriptInterfaceRoot } from './ScriptInterfaceRoot.ts';

export class ScriptInterfaceFactory {
  createScriptInterface(dataModel: DataModel): ScriptInterfaceRoot {
    return new ScriptInterfaceRoot(dataModel);
  }
}
