import ko, { type MaybeObservable } from 'knockout';
import { listenWhileBound } from '#pelori/page/listenWhileBound.ts';
import { PeloriFunctionalLogger } from '#pelori/page/PeloriFunctionalLogger.ts';
import type { ValueChangeDetail } from '#primitives/interfaces/ValueChangeDetail.ts';
import { PointParamViewModel } from './PointParamViewModel.ts';

/**
 * What an element in which a value can be changed reads of its view model. A site may bring one of its own, made of
 * observables and functions with these names.
 */
export interface ShownParameter extends Pick<PointParamViewModel, 'commitChange'> {
  source: Partial<PointParamViewModel['source']>;
  format?: Partial<PointParamViewModel['format']>;
  metaData?: Partial<PointParamViewModel['metaData']>;
  units?: string | null | (() => string | null);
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

type Read<Member> = Member extends { peek(): infer Value } | (() => infer Value) ? Value : Member;

/** A site's own view model may have a plain value or a method in place of an observable. */
export function readMember<Owner, Name extends keyof Owner>(owner: Owner, name: Name): Read<Owner[Name]> {
  const member = owner[name];
  const value = typeof member === 'function' ? member.call(owner) : member;
  return value;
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

/** The parameter that an element shows, and what the server calls it. */
interface Reference {
  parameter: ShownParameter;
  pointName: string;
  parameterName: string;
}

/**
 * Notifies when another parameter is shown: an element gets another view model, or the row of its table becomes another
 * point's.
 */
export function referenceOf(valueAccessor: ParameterAccessor, element?: Element): ko.Computed<Reference> {
  const reference = ko.computed((): Reference => {
    const parameter = shownParameter(valueAccessor);
    return {
      parameter,
      pointName: readMember(parameter.source, 'dataRefPoint') ?? '',
      parameterName: readMember(parameter.source, 'dataRefParam') ?? '',
    };
  });
  reference.equalityComparer = (one, other) =>
    one?.parameter === other.parameter &&
    one.pointName === other.pointName &&
    one.parameterName === other.parameterName;
  if (element) ko.utils.domNodeDisposal.addDisposeCallback(element, () => reference.dispose());
  return reference;
}

/**
 * What the operator has begun is meant for the parameter that he saw then: with another one in its place, the element
 * loses the focus, and with it what was typed, the list that was opened and the key that is down. `PressGuard` keeps
 * the pointer's presses.
 */
export function endEntriesWithParameter(element: HTMLElement, valueAccessor: ParameterAccessor): void {
  let reference: ko.Computed<Reference> | undefined;
  listenWhileBound(element, 'focusin', () => {
    // Made with the first entry, since most elements never have one.
    if (reference) return;
    reference = referenceOf(valueAccessor, element);
    reference.subscribe(() => {
      const { activeElement } = document;
      if (element.contains(activeElement)) (activeElement as HTMLElement).blur();
    });
  });
}

/** Hears what the operator enters in an element that draws a value. */
export function listenToEntries(
  element: HTMLElement & { requestUpdate?(): void },
  valueAccessor: ParameterAccessor,
  enter: (parameter: ShownParameter, detail: ValueChangeDetail) => void,
): void {
  endEntriesWithParameter(element, valueAccessor);
  listenWhileBound<CustomEvent<ValueChangeDetail>>(element, 'change', ({ target, detail }) => {
    // A field that has just become read-only still tells of its own.
    if (target !== element) return;
    // What isn't taken leaves the old value, which the element has to show again.
    element.requestUpdate?.();
    enter(shownParameter(valueAccessor), detail);
  });
}
