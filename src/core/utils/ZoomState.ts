export class ZoomState {
  constructor(
    /** 1 is 100 per cent. */
    public zoomLevel: number,
    public zoomToFit?: boolean | null,
  ) {}
}

/** The factor that a zoom style such as "150%" or "1.5" stands for; 1 when it says none. */
export function parseZoomLevel(text = ''): number {
  const level = Number.parseFloat(text) / (text.trimEnd().endsWith('%') ? 100 : 1);
  return level > 0 ? level : 1;
}
