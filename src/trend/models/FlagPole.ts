import type { Signal } from '#core/utils/Signal.ts';

export const FlagPoleType = { Annotation: 1, EventDetail: 2 } as const;
export type FlagPoleType = (typeof FlagPoleType)[keyof typeof FlagPoleType];

/** A marker at one time of the trend that carries a flag. */
export interface FlagPole {
  /** Unique on the page. */
  readonly id: string;
  readonly poleType: FlagPoleType;
  date: number | null;
  /** The flag's top edge, from 0 at the top of its area to 1 at the bottom. */
  y: number | null;
  readonly positionChanged: Signal<[date: number | null, y: number | null]>;
  /** Takes the pole out of its collection. */
  delete(): void;
}

export interface FlagPoleCollection<Pole extends FlagPole = FlagPole> {
  readonly poleType: FlagPoleType;
  /** Without a line style, the style sheet decides. */
  readonly lineColor?: string | null;
  readonly lineWidth?: number | null;
  item(id: string): Pole | null;
  /** Raised when the pole is stored. */
  readonly added: Pick<Signal<[pole: Pole]>, 'add'>;
  /** Raised when the pole is gone. */
  readonly removed: Pick<Signal<[id: string]>, 'add'>;
}
