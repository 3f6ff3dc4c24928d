/*
 * Measures what a subscription adds to the bare decoding of a reply. A reply with 1,000 points is
 * encoded once; one job sends it through the bus double to the service, the other only decodes the
 * same bytes. The limit of 1.7 thus leaves at most 0.7 of a decoding for merging and handing out.
 */
import { BusDouble } from '#hosts/server/BusDouble.ts';
import { SubscriptionService } from '#services/services/SubscriptionService.ts';
import { PointValueFields, PointValueType, SubscribeResponse } from '#services/wire/generated/PointData.js';
import { compare, type Ratio } from './compare.ts';

const { FIELD_VALUE, FIELD_TYPE, FIELD_STATUS, FIELD_QUALITY } = PointValueFields;

/** An update of a live list, from the reply's bytes to the items that a display gets. */
export default async function pointValues(): Promise<Ratio> {
  const points = Array.from({ length: 1000 }, (_, index) => ({
    pointName: `PUMP_STATION_${index}`,
    parameterName: 'PV',
  }));
  const itemValues = points.map(({ pointName, parameterName }, index) => ({
    itemId: `${pointName}.${parameterName}`,
    fields: FIELD_VALUE | FIELD_TYPE | FIELD_STATUS | FIELD_QUALITY,
    type: PointValueType.DT_DBLE,
    value: { dble: index * 1.37 },
    quality: { rawData: 0x3c0 },
  }));
  // A plain array of bytes, as a browser receives it.
  const value = Uint8Array.from(SubscribeResponse.encode({ listId: '1', itemValues }));

  const bus = new BusDouble();
  const service = new SubscriptionService(bus);
  let updates = 0;
  // If there were nothing to subscribe to, the optional chain would pass silently; the counter
  // would then stay at 0 and the check at the end would throw.
  service.createSubscription(points, {})?.itemsObservable?.subscribe(() => updates++);
  const { replies } = bus.last('PointData::SubscribePointData');

  const result = await compare(
    'decoding and merging 1,000 point values / decoding them',
    1.7,
    () => replies.next({ type_url: '', value }),
    () => SubscribeResponse.read(value),
  );
  service.dispose();
  if (updates < 2) throw new Error('No update was handed out');
  return result;
}
