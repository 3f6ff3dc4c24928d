import { Signal } from '#core/utils/Signal.ts';

/** Receives the name of the signal first, then what the model passed. */
export type SignalListener = (name: string, ...args: never[]) => void;

type NamedSignal = Signal<[name: string, ...args: never[]]>;

/** A model whose changes are announced by name. */
export class SignalBase {
  private readonly signals = new Map<string, NamedSignal>();

  signalChanged(name: string | null | undefined, ...args: unknown[]): void {
    if (name) this.getSignal(name)?.dispatch(name, ...(args as never[]));
  }

  addSignalListener(
    names: string | readonly string[] | null | undefined,
    listener: SignalListener,
    context: object | null = null,
    priority = 0,
    onceOff = false,
  ): void {
    for (const name of typeof names === 'string' ? [names] : (names ?? [])) {
      this.addListener(this.getSignal(name), listener, context, priority, onceOff);
    }
  }

  getSignal(name: string | null | undefined): NamedSignal | null {
    if (!name) return null;
    let signal = this.signals.get(name);
    if (!signal) {
      signal = new Signal();
      this.signals.set(name, signal);
    }
    return signal;
  }

  addListener(
    signal: NamedSignal | null,
    listener: SignalListener,
    context: object | null = null,
    priority = 0,
    onceOff = false,
  ): void {
    if (onceOff) {
      signal?.addOnce(listener, context, priority);
    } else {
      signal?.add(listener, context, priority);
    }
  }
}
