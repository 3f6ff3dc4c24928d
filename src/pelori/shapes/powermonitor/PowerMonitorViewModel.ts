import ko from 'knockout';
import { IpsQualityUtils } from '#core/utils/IpsQualityUtils.ts';
import { MultiPointParamViewModel } from '#pelori/elements/MultiPointParamViewModel.ts';
import type { PointParamViewModel } from '#pelori/elements/PointParamViewModel.ts';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';

/** Where power flows between the grid's meter, the battery's meter and a site; a battery that charges has less than 0. */
export class PowerMonitorViewModel extends MultiPointParamViewModel {
  declare readonly meter1power: PointParamViewModel;
  declare readonly meter2power: PointParamViewModel;
  declare readonly sitepower: PointParamViewModel;
  declare readonly sitename: PointParamViewModel;

  readonly meter1NodeActive = ko.pureComputed(() => powerOf(this.meter1power) > 0);
  readonly meter2NodeActive = ko.pureComputed(() => Math.abs(powerOf(this.meter2power)) > 0);
  readonly siteNodeActive = ko.pureComputed(() => powerOf(this.sitepower) > 0);
  readonly meter1Meter2ConnectorActive = ko.pureComputed(
    () => powerOf(this.meter1power) > 0 && powerOf(this.meter2power) < 0,
  );
  readonly meter1SiteConnectorActive = ko.pureComputed(
    () => powerOf(this.meter1power) > 0 && powerOf(this.sitepower) > 0,
  );
  readonly meter2SiteConnectorActive = ko.pureComputed(
    () => powerOf(this.meter2power) > 0 && powerOf(this.sitepower) > 0,
  );

  constructor() {
    super(['meter1power', 'meter2power', 'sitepower', 'sitename'], 'sitepower');
  }
}

/** No flow is drawn from a value that isn't good. */
function powerOf({ source }: PointParamViewModel): number {
  return IpsQualityUtils.isGood(source.quality()) ? ConvUtil.toNumber(source.value()) : 0;
}
