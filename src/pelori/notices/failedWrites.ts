import type { Notice } from './Notice.ts';
import { FailedWriteNotification } from './NotificationViewModels.ts';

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
