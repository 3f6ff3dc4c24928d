import { askStation } from '#core/interop/askStation.ts';

/** Shows a text in the station's message zone for a while; outside the station nobody reads it. */
export function tellOperator(message: string): void {
  askStation('TemporaryMessageZoneText', (station) => station.showTemporaryMessageZoneText(message));
}
