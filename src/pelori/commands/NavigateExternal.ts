import ko from 'knockout';
import { sorvikEnvironmentExists } from '#core/interop/StationHost.ts';
import { type BusSubscription, bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { isPageAddress } from '#pelori/page/isPageAddress.ts';
import { log } from '#pelori/page/log.ts';
import { NavigationProvider } from './NavigationProvider.ts';
import type { InvokeCommandMessage } from './publishCommand.ts';

/** Leaves the page for the address of a command. */
export class NavigateExternal {
  private static subscription: BusSubscription | undefined;

  static initialise(): void {
    NavigateExternal.subscription ??= bus.subscribe(
      Constants.TOPIC_COMMAND_NAVIGATEEXTERNAL,
      ({ command, bindingParameters }) => NavigateExternal.navigateExternal(command.url, bindingParameters),
    );
  }

  static uninitialise(): void {
    NavigateExternal.subscription?.dispose();
    NavigateExternal.subscription = undefined;
  }

  static navigateExternal(url: unknown, parameters?: InvokeCommandMessage['bindingParameters']): void {
    const inStation = sorvikEnvironmentExists();
    // The station takes the texts as they are: its commands aren't addresses.
    const target =
      typeof url === 'string' ? fillIn(url, parameters, inStation ? String : encodeURIComponent) : '';
    if (!target || !(inStation || isPageAddress(target))) {
      log.error`NavigateExternal::navigateExternal | Invalid URL: ${url}`;
      return;
    }
    log.info`NavigateExternal::navigateExternal | Executing command in Station: ${target}`;
    NavigationProvider.onExternalNavigation(target);
  }
}

/** Puts the values in place of "{%name%}"; a name without a value stays as it is. */
function fillIn(
  url: string,
  parameters: InvokeCommandMessage['bindingParameters'] = {},
  encode: (text: string) => string,
): string {
  const values = new Map(Object.entries(parameters).map(([name, value]) => [name.toLowerCase(), value]));
  return url.replace(/\{%(.+?)%\}/g, (placeholder, name: string) => {
    const key = name.toLowerCase();
    return values.has(key) ? encode(String(ko.unwrap(values.get(key)) ?? '')) : placeholder;
  });
}
