import type { SafeArray } from './StationHost.ts';
import { StationServices } from './StationServices.ts';

export class ComUtils {
  /** HRESULT codes as a failed host call carries them: signed numbers of 32 bits. */
  static readonly HResults = {
    s_ok: 0,
    s_false: 1,
    e_abort: -2147467260,
    e_accessdenied: -2147024891,
    e_fail: -2147467259,
    e_invalidarg: -2147024809,
    e_nointerface: -2147467262,
    e_notimpl: -2147467263,
    e_outofmemory: -2147024882,
    e_pointer: -2147467261,
    e_unexpected: -2147418113,
    rpc_e_call_canceled: -2147418110,
    rpc_e_cantcallout_ininputsynccall: -2147417843,
    rpc_e_serverunavailable: -2147023174,
  } as const;

  static safeArrayToJsArray<Item = unknown>(safeArray: SafeArray): Item[] {
    const lowest = safeArray.lbound(1);
    const length = ComUtils.getSafeArrayBaseDimension(safeArray);
    return Array.from({ length }, (_, index) => safeArray.getItem(lowest + index));
  }

  /** A page can't create a safe array; the items of the host's dictionary object are one. */
  static jsArrayToSafeArray(list: readonly unknown[]): SafeArray {
    if (!Array.isArray(list)) {
      throw new Error(`jsArrayToSafeArray accepts only an array | arg ${JSON.stringify(list)}`);
    }
    const dictionary = StationServices.getApplication().CreateWhitelistedObject('Scripting.Dictionary', 1);
    list.forEach((item, index) => {
      dictionary.Add(index, item);
    });
    return dictionary.Items();
  }

  /** The number of elements of the first dimension. */
  static getSafeArrayBaseDimension(safeArray: SafeArray): number {
    return safeArray.ubound(1) - safeArray.lbound(1) + 1;
  }
}
