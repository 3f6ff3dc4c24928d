import ko from 'knockout';
import { currentTime } from '#pelori/page/currentTime.ts';
import { StringTable } from '#pelori/page/StringTable.ts';
import { StrUtils } from '#pelori/page/StrUtils.ts';

/** Tells the operator that what he sees is old, and how old. */
export class OutdatedNotice {
  /** Empty while all is well. It is read out when it changes, so the age stands apart. */
  readonly status = ko.pureComputed(() => {
    if (!this.isOutdated()) return '';
    return StringTable.translateString(this.lastUpdate() === null ? 'noAnswer' : 'notLive');
  });
  readonly age = ko.pureComputed(() => {
    const lastUpdate = this.lastUpdate();
    if (!this.isOutdated() || lastUpdate === null) return '';
    const duration = StrUtils.getDurationString(Math.max(currentTime() - lastUpdate, 0));
    return StringTable.translateString('lastUpdateAge').replace('#{DURATION}', () => duration);
  });

  /** @param lastUpdate ms since 1970, or null if nothing ever came */
  constructor(
    private readonly isOutdated: () => boolean,
    private readonly lastUpdate: () => number | null,
  ) {}
}
