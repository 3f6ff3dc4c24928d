/** A field of the notifications, and its name for the operator. */
export interface ColumnDefinition {
  name: string;
  label: string;
}

export interface FilterTabDefinition {
  name: string;
  label: string;
  /** A condition in the server's own language. */
  filterDef: string;
  /** As a style sheet writes colours; may be empty. */
  color: string;
  /** "true" for the tab that is selected first. */
  default: string;
}

/** A live value that each card shows. */
export interface PointDataItem {
  name: string;
  /** Point and parameter, "{source}.PV"; a field's name in braces stands for its value. */
  path: string;
}
