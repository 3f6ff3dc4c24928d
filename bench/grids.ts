export const GRIDS = {};
