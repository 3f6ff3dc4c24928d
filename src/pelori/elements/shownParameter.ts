import ko, { type MaybeObservable } from 'knockout';
import { PeloriFunctionalLogger } from '#pelori/page/PeloriFunctionalLogger.ts';
import { PointParamViewModel } from './PointParamViewModel.ts';

/**
 * What an element in which a value can be changed reads of its view model. A site may bring one of its own, made of
 * observables and functions with these names.
 */
export interface ShownParameter extends Pick<PointParamViewModel, 'commitChange'> {
  source: Partial<PointParamViewModel['source']>;
  format?: Partial<PointParamViewModel['format']>;
  metaData?: Partial<PointParamViewModel['metaData']>;
  units?(): string | null;
  isWriting?: PointParamViewModel['isWriting'];
}

/** The binding's value; an observable may be empty, at first or for a while. */
export type ParameterAccessor<Parameter = ShownParameter> = () => MaybeObservable<
  Parameter | null | undefined
>;

let nothing: PointParamViewModel | undefined;

/** Stands in for a parameter that isn't there: hidden, so that an element keeps nothing of the last one. */
export function noParameter(): PointParamViewModel {
  if (!nothing) {
    nothing = Object.assign(new PointParamViewModel(), { commitChange() {} });
    nothing.hide();
  }
  return nothing;
}

export function shownParameter<Parameter>(
  valueAccessor: ParameterAccessor<Parameter>,
): Parameter | PointParamViewModel {
  return ko.unwrap(valueAccessor()) ?? noParameter();
}

/** Has the parameter's own check decide on what the operator has entered, now or later. One that fails writes nothing. */
export async function enterValue(
  parameter: ShownParameter,
  ...[value, displayValue, write]: Parameters<PointParamViewModel['enter']>
): Promise<void> {
  try {
    if (parameter instanceof PointParamViewModel) await parameter.enter(value, displayValue, write);
    else await parameter.commitChange(value, displayValue);
  } catch (error) {
    PeloriFunctionalLogger.exception(error, `${parameter.constructor.name}::commitChange`);
  }
}

/** What a change in an element is about. */
interface Reference {
  parameter: ShownParameter;
  pointName: string;
  parameterName: string;
}

/**
 * Notifies when an element comes to show another parameter: it gets another view model, or the row of its table becomes
 * another point's.
 */
export function referenceOf(element: Element, valueAccessor: ParameterAccessor): ko.Computed<Reference> {
  const reference = ko.computed(
    (): Reference => {
      const parameter = shownParameter(valueAccessor);
      const { dataRefPoint, dataRefParam } = parameter.source;
      return {
        parameter,
        pointName: ko.unwrap(dataRefPoint) ?? '',
        parameterName: ko.unwrap(dataRefParam) ?? '',
      };
    },
    null,
    { disposeWhenNodeIsRemoved: element },
  );
  reference.equalityComparer = (one, other) =>
    one?.parameter === other.parameter &&
    one.pointName === other.pointName &&
    one.parameterName === other.parameterName;
  return reference;
}
