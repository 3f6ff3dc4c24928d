/*
 * Builds the application object by laying the console's own members over an ApplicationDouble.
 * Reads and writes of those members go to the station, callouts go to the page's window, and what
 * isn't replaced stays as the double has it.
 */
import type { StationApplication } from '#core/interop/StationHost.ts';
import { ApplicationDouble } from '#hosts/station/ApplicationDouble.ts';
import { override } from './override.ts';
import type { Station } from './Station.ts';
import type { StationWindow } from './StationWindow.ts';
import { showCallout } from './showCallout.ts';

/** The application object of a page in the console. */
export function createApplication(station: Station, window: StationWindow): StationApplication {
  const application = override<StationApplication>(new ApplicationDouble(station.applicationDictionary), {
    get ColorTheme() {
      return station.theme;
    },
    set MessageZoneText(text: string) {
      station.setMessage(text);
    },
    set TemporaryMessageZoneText(text: string) {
      station.tell(text);
    },
    set currentpage(name: string) {
      station.show(name);
    },
    ExecuteOperatorCommand: (command) => station.execute(command),
    RequestTask: (lrn, ...parameters) => station.tell(`Task ${lrn} asked for with ${parameters.join(', ')}`),
    showCallout(element, message, type, timeout) {
      // The answer is stored before showCallout raises OnCalloutResponse, so a listener on the
      // page can already read it from calloutresponse.
      showCallout(window, element, { message, type, timeout }, (answer) => {
        application.calloutresponse = answer;
      });
    },
  });
  return application;
}
