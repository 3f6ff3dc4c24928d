import { GenericDataWriter } from '#pelori/data/GenericDataWriter.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import { registerPrimitives } from './registerPrimitives.ts';

/** What the elements of displays need of their page: icons, a pace to blink at, and somebody who writes dates. */
export function serveElements(): void {
  if (EquipmentAppOptions.usePrimitives) registerPrimitives();
  if (EquipmentAppOptions.dispatchBlinkEvent) startBlinking();
  GenericDataWriter.initialise();
}

function startBlinking(): void {
  let detail = false;
  setInterval(() => {
    detail = !detail;
    document.dispatchEvent(new CustomEvent('BlinkEvent', { detail }));
  }, Constants.ALARM_BLINK_INTERVAL_MS);
}
