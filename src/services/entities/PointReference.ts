import type { PointParameters } from '#services/wire/generated/PointData.js';

/** Names one parameter of one point. */
export type PointReference = Pick<PointParameters, 'pointName' | 'parameterName'>;
