import { afterEach, expect, test, vi } from 'vitest';
import { FetchUtils } from './FetchUtils.ts';

afterEach(() => void vi.unstubAllGlobals());

const fetching = (answer: () => Promise<Response>) => {
  vi.stubGlobal('fetch', answer);
  return FetchUtils.doFetch('session');
};

test('yields the JSON body or fails with the reason', async () => {
  await expect(fetching(async () => new Response('{"user":"a"}'))).resolves.toEqual({ user: 'a' });
  await expect(
    fetching(async () => new Response('{}', { status: 401, statusText: 'Unauthorized' })),
  ).rejects.toThrow(/^401 \(Unauthorized\)$/);
  await expect(fetching(async () => new Response('<html>'))).rejects.toThrow(SyntaxError);
  await expect(fetching(() => Promise.reject(new TypeError('offline')))).rejects.toThrow('offline');
});
