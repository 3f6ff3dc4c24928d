import ko, { type MaybeObservable } from 'knockout';
import { askStation } from '#core/interop/askStation.ts';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { listenWhileBound } from '#pelori/page/listenWhileBound.ts';

export interface CalloutRequestMessage {
  message: string;
  /** Seconds; 0 to wait for the operator. */
  timeout: number;
  /** One of the `CALLOUT_TYPE` constants. */
  type: number;
  /** Gets the operator's answer. */
  cb?: (answer: string | undefined) => void;
}

type CalloutTopic = typeof Constants.TOPIC_COMMAND_GET_DELETE_CONFIRMATION;

declare module '#pelori/page/Bus.ts' {
  interface Messages {
    [Constants.TOPIC_COMMAND_GET_DELETE_CONFIRMATION]: CalloutRequestMessage;
  }
}

/** Shows the station's callout at an element whenever somebody asks for one on a topic of the page's bus. */
export class CalloutBinding {
  static init(element: Element, valueAccessor: () => MaybeObservable<CalloutTopic | undefined>): void {
    const topic: CalloutTopic | undefined = ko.unwrap(valueAccessor());
    if (!topic) return;
    let answer: CalloutRequestMessage['cb'];
    const subscription = bus.subscribe(topic, (request) => {
      const { message, timeout, type, cb } = request;
      if (message == null || timeout == null || type == null) return;
      askStation('showCallout', (station) => {
        station.showCallout(element, message, type, timeout);
        // After a refusal, an earlier callout may still wait for its answer.
        answer = cb;
      });
    });
    ko.utils.domNodeDisposal.addDisposeCallback(element, () => subscription.dispose());
    listenWhileBound(element, 'OnCalloutResponse', () =>
      answer?.(askStation('calloutresponse', (station) => station.calloutResponse())),
    );
  }
}
