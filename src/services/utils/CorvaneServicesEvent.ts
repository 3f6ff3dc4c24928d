import type { EventMessage } from './EventMessage.ts';

export interface CorvaneServicesEvent {
  message: EventMessage;
  /** The error of a failed registration or authentication, otherwise null. */
  data: unknown;
}
