/** Keeps a user's settings beyond the page. */
export interface UserPreferenceStore {
  savePreference(key: string, value: object | null): void;
}
