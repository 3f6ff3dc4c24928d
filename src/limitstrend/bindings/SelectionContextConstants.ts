/** What a selection context is, as its configuration and its element's attribute name it. */
export const ContextTypes = {
  Unknown: 'Unknown',
  Numeric: 'Numeric',
  Text: 'Text',
  List: 'List',
  ListWithValues: 'List-Values',
  Point: 'Point',
} as const;
export type ContextTypes = (typeof ContextTypes)[keyof typeof ContextTypes];

/** The number by which the station knows each type. */
export const ContextType: Readonly<Record<ContextTypes, number>> = {
  Unknown: 0,
  Numeric: 1,
  Text: 2,
  List: 3,
  'List-Values': 4,
  Point: 5,
};

export const ContextFlags = {
  CONTEXT_NONE: 0,
  CONTEXT_PROCESS_CONTROL_DISABLED_BIT: 1,
  /** The station may open the point's faceplate. */
  CONTEXT_USE_POINT_NAME_FOR_FACEPLATE_BIT: 2,
} as const;
