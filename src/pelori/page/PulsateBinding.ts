import ko, { type MaybeObservable } from 'knockout';
import { ConvUtil } from './ConvUtil.ts';

interface PulseOptions {
  enabled?: MaybeObservable<boolean>;
  class?: MaybeObservable<string>;
  /** Milliseconds between two changes. */
  duration?: MaybeObservable<number>;
}

type PulseAccessor = () => MaybeObservable<boolean | PulseOptions>;

/** The next change of each element that pulses. */
const timers = new WeakMap<Element, ReturnType<typeof setTimeout>>();

/** Puts a class on an element and takes it off again, over and over, while it is enabled. */
export class PulsateBinding {
  static init(element: Element): void {
    ko.utils.domNodeDisposal.addDisposeCallback(element, () => clearTimeout(timers.get(element)));
  }

  static update(element: Element, valueAccessor: PulseAccessor): void {
    clearTimeout(timers.get(element));
    const value = ko.unwrap(valueAccessor());
    const options: PulseOptions = value && typeof value === 'object' ? value : { enabled: value };
    const className = ko.unwrap(options.class) ?? 'pulseOn';
    if (!ConvUtil.toBool(ko.unwrap(options.enabled))) {
      element.classList.remove(className);
      return;
    }
    element.classList.toggle(className);
    const duration = ko.unwrap(options.duration) ?? 300;
    timers.set(
      element,
      setTimeout(() => PulsateBinding.update(element, valueAccessor), duration),
    );
  }
}
