/*
 * Looks up texts by key in a string table that each instance creates for itself.
 */
import { SorvikTsLocaleStringTable } from './SorvikTsLocaleStringTable.ts';

export class SorvikTsLocalisedStrings {
  private readonly _stringTable = new SorvikTsLocaleStringTable();

  getStringOrError(key: string): string {
    return this._stringTable.translateString(key);
  }
}
