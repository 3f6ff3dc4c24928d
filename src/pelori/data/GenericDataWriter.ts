import ko from 'knockout';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';
import { ServerDataProvider } from './ServerDataProvider.ts';
import type { WriteResult } from './ServerDataProxy.ts';

/** The element that asks for the write; each member is a value or an observable. */
export interface WriteSource {
  dataRefPoint?: unknown;
  dataRefParam?: unknown;
  /** Types of the values that the element last received. */
  _types?: { value?: unknown };
}

/** An element's custom command on the page's bus. */
export interface WriteValueCommandMessage {
  source?: WriteSource | null;
  parameters?: { customAction?: string; value?: unknown } | null;
  metaData?: { label?: unknown } | null;
  /** The value as the operator reads it. */
  displayValue?: string;
  /** Hears whether the server took the value. */
  onCompleteCb?(result: WriteResult): void;
}

declare module '#pelori/page/Bus.ts' {
  interface Messages {
    [Constants.TOPIC_COMMAND_CUSTOM]: WriteValueCommandMessage | undefined;
  }
}

/** Writes the values that custom commands carry to the points behind their elements. */
export class GenericDataWriter {
  /** Once for each page. */
  static initialise(): void {
    bus.subscribe(Constants.TOPIC_COMMAND_CUSTOM, (message) => {
      const { source, parameters } = message ?? {};
      if (!source || parameters?.customAction !== Constants.TOPIC_CUSTOM_COMMAND_WRITEVALUE) return;
      if (parameters.value != null) GenericDataWriter.writeValueToPoint(source, parameters.value, message);
    });
  }

  static writeValueToPoint(
    source: WriteSource,
    value: unknown,
    { metaData, displayValue = '', onCompleteCb = () => {} }: WriteValueCommandMessage = {},
  ): void {
    const text = (member: unknown) => ConvUtil.toString(ko.unwrap(member));
    ServerDataProvider.proxy().writePointData(
      text(source.dataRefPoint),
      text(source.dataRefParam),
      value,
      text(source._types?.value),
      text(metaData?.label),
      displayValue,
      '',
      onCompleteCb,
    );
  }
}
