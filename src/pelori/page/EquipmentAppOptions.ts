import { Constants } from './Constants.ts';

const BASE_URL = '/station';

/** The options that a mobile app's host may set, by its own names for them. */
const HOST_OPTIONS = {
  loadInitialView: 'loadInitialView',
  pageReadyHandler: 'pageReadyPlugin',
  internalNavigateHandler: 'internalNavigatePlugin',
  externalNavigateHandler: 'externalNavigatePlugin',
  serverDataPlugin: 'serverDataPlugin',
  directDataSourcePlugin: 'directDataSourcePlugin',
  hideHeaderDropdownsPlugin: 'hideHeaderDropdownsPlugin',
  hideListEditing: 'hideListEditing',
  usePrimitives: 'usePrimitives',
  unsupportedShapes: 'unsupportedShapes',
  resetScrollingEnable: 'resetScrollingEnable',
  manageSession: 'manageSession',
} as const;

type HostOptions = Partial<Record<keyof typeof HOST_OPTIONS, unknown>>;

/** iOS has the property, Android the function. */
interface OptionsPlugin {
  options?: HostOptions | string | null;
  getOptions?(): HostOptions | string | null;
}

/** The application's configuration. A page applies its host's options with `loadPluginOptions` before all else. */
export class EquipmentAppOptions {
  /** Only `false` itself keeps the page from showing a first view. */
  static loadInitialView = true;
  /** The host wants to hear that the page is ready. */
  static pageReadyPlugin = false;
  /** The host may take over a navigation. */
  static internalNavigatePlugin = false;
  static externalNavigatePlugin = false;
  /** The host serves the page's data. */
  static serverDataPlugin = false;
  static directDataSourcePlugin = false;
  static hideHeaderDropdownsPlugin = false;
  static hideListEditing = false;
  static usePrimitives = true;
  /** Element types, in lower case, that the host can't show. */
  static unsupportedShapes: string[] = [];
  /** A table scrolls back to its start when its page changes. */
  static resetScrollingEnable = false;

  static baseUrl = BASE_URL;
  static corvaneServicesUrl = `${BASE_URL}/data`;
  /** Checks the login session, refreshes it and warns an idle operator. */
  static manageSession = true;
  static sessionInfoUrl = `${BASE_URL}/auth/sessioninfo`;
  static sessionStatusUrl = `${BASE_URL}/auth/sessionstatus`;
  /** Null turns the refresh off. */
  static sessionRefreshUrl: string | null = `${BASE_URL}/auth/sessionrefresh`;
  static logoutUrl = `${BASE_URL}/auth/logout`;

  static dispatchBlinkEvent = true;
  static hideFrameViews = true;
  static hideExternalContentLinks = true;
  /** A navigation adds an entry to the browser's history. */
  static pushState = true;
  /** The point that a navigation shows when it names none; the login session may bring another. */
  static defaultContext: string = Constants.POINT_TOPLEVEL_ASSET;
  /** Global name of the object that a mobile app's web view offers to the page. */
  static pluginName = 'equipmentPlugin';

  static loadPluginOptions(): void {
    try {
      const plugin = EquipmentAppOptions.getPlugin<OptionsPlugin>();
      const options = plugin?.options ?? plugin?.getOptions?.();
      EquipmentAppOptions.loadOptions(typeof options === 'string' ? JSON.parse(options) : options);
    } catch (error) {
      // The application's logger reads these options itself.
      console.error("EquipmentAppOptions::loadPluginOptions | Can't read the host's options", error);
    }
  }

  /** Takes the host's values as they come; what the record lacks stays as it is. */
  static loadOptions(options: HostOptions | null | undefined): void {
    for (const [key, option] of Object.entries(HOST_OPTIONS)) {
      const value = options?.[key as keyof HostOptions];
      if (value != null) Object.assign(EquipmentAppOptions, { [option]: value });
    }
  }

  static getPlugin<Plugin>(): Plugin | undefined {
    return (globalThis as Record<string, unknown>)[EquipmentAppOptions.pluginName] as Plugin | undefined;
  }

  static isUsingPlugin(): boolean {
    return EquipmentAppOptions.getPlugin() != null;
  }
}
