import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import type { Notice } from './Notice.ts';
import { FailedWriteNotification } from './NotificationViewModels.ts';

/** Each parameter has a notice of its own, which its next value takes away. */
const noticeIdOf = (point: string, param: string) => `write ${point}.${param}`;

export function withdrawFailedWrite(point: string, param: string): void {
  bus.publish(Constants.TOPIC_HIDE_NOTIFICATION, noticeIdOf(point, param));
}

export function tellOfFailedWrite(
  point: string,
  param: string,
  displayName: string | null | undefined,
  value: unknown,
  status: number,
): void {
  const name = `${displayName || param} of ${point}`;
  const notice = new FailedWriteNotification(noticeIdOf(point, param), name, String(value), status);
  bus.publish(Constants.TOPIC_SHOW_NOTIFICATION, notice);
}

const keyOf = (address: string) => `failedWrites ${address}`;

/** Nobody tells a page that is loaded anew which values were not written, so the page before it does. */
export function passOnFailedWrites(notices: readonly Notice[], address: string): void {
  const failures = notices.filter((notice) => notice instanceof FailedWriteNotification);
  if (failures.length === 0) return;
  try {
    sessionStorage.setItem(keyOf(address), JSON.stringify(failures.map(({ failure }) => failure)));
  } catch {
    // A page in a sandbox has no storage.
  }
}

/** What the page before this one has passed on, once. */
export function takeFailedWrites(): Notice[] {
  try {
    const key = keyOf(location.href);
    const failures: FailedWriteNotification['failure'][] = JSON.parse(sessionStorage.getItem(key) ?? '[]');
    sessionStorage.removeItem(key);
    return failures.map((failure) => new FailedWriteNotification(...failure));
  } catch {
    return [];
  }
}
