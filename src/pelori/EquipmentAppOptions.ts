/** The application's configuration. */
export class EquipmentAppOptions {
  /** Global name of the object that a mobile app's web view offers to the page. */
  static pluginName = 'equipmentPlugin';

  static getPlugin<Plugin>(): Plugin | undefined {
    return (globalThis as Record<string, unknown>)[EquipmentAppOptions.pluginName] as Plugin | undefined;
  }
}
