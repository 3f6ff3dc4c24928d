import type { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import { Signal } from '#core/utils/Signal.ts';
import { AnnotationData, type AnnotationState } from './AnnotationData.ts';
import type { DataModel } from './DataModel.ts';
import { type FlagPoleCollection, FlagPoleType } from './FlagPole.ts';
import { guid } from './guid.ts';
import type { IPersistConfiguration } from './IPersistConfiguration.ts';
import type { TrendLogger } from './TrendLogger.ts';
import { trendLog } from './trendLog.ts';

interface AnnotationCollectionState {
  annotations?: Record<string, AnnotationState>;
  lineColor?: string | null;
  lineWidth?: number | null;
}

/** The notes on the plot, by id. */
export class AnnotationCollectionData implements FlagPoleCollection<AnnotationData>, IPersistConfiguration {
  readonly poleType = FlagPoleType.Annotation;
  readonly added = new Signal<[annotation: AnnotationData]>();
  readonly removed = new Signal<[id: string]>();
  lineColor: string | null | undefined;
  lineWidth: number | null | undefined;

  protected _dataModel!: DataModel;
  private readonly items = new Map<string, AnnotationData>();
  private _username = '';
  private readonly log = trendLog(this.logger);

  constructor(
    private readonly logger: TrendLogger,
    localisation: SorvikTsLocalisation,
  ) {
    localisation.getLocalisedStrings().then(
      () => {
        this._username = localisation.username ?? '';
      },
      () => {},
    );
  }

  initialize(dataModel: DataModel): void {
    this._dataModel = dataModel;
  }

  item(id: string): AnnotationData | null {
    return this.items.get(id) ?? null;
  }

  annotation(id: string): AnnotationData | null {
    return this.item(id);
  }

  get count(): number {
    return this.items.size;
  }

  /** Signs new and changed annotations. */
  get username(): string {
    return this._username;
  }

  add(date: number, y = 0): AnnotationData | null {
    const annotation = this.createADataModel(guid(), date, y);
    if (annotation) this.fireAdded(annotation);
    return annotation;
  }

  /** Stores an annotation without announcing it. */
  createADataModel(
    id: string = guid(),
    date: number | null = null,
    y: number | null = null,
  ): AnnotationData | null {
    if (this.items.has(id)) {
      this.log.error`Duplicate id detected.`;
      return null;
    }
    const annotation = new AnnotationData(this, this.logger, id);
    annotation.date = date;
    annotation.y = y;
    this.items.set(id, annotation);
    return annotation;
  }

  remove(id: string): boolean {
    const isRemoved = this.items.delete(id);
    if (isRemoved) this.fireRemoved(id);
    return isRemoved;
  }

  fireAdded(annotation: AnnotationData): void {
    this.added.dispatch(annotation);
  }

  fireRemoved(id: string): void {
    this.removed.dispatch(id);
  }

  loadConfiguration(state: AnnotationCollectionState | null): void {
    if (!state) return;
    this.lineColor = state.lineColor;
    this.lineWidth = state.lineWidth;
    for (const entry of Object.values(state.annotations ?? {})) {
      const annotation = this.createADataModel(entry.id);
      if (!annotation) continue;
      annotation.loadConfiguration(entry);
      this.fireAdded(annotation);
    }
  }

  saveConfiguration(): AnnotationCollectionState {
    const annotations = Object.fromEntries(
      Array.from(this.items.values(), (item) => [item.persistName, item.saveConfiguration()]),
    );
    return { annotations, lineColor: this.lineColor, lineWidth: this.lineWidth };
  }

  get persistName(): string {
    return 'AnnotationCollection';
  }
}
