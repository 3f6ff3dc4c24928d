/** Where on the chart a click or tap landed. */
export const PlotInteractionRegion = { Event: 1, Other: 2 } as const;
export type PlotInteractionRegion = (typeof PlotInteractionRegion)[keyof typeof PlotInteractionRegion];
