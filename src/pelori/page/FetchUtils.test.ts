import { afterEach, expect, test, vi } from 'vitest';
import { FetchUtils, UnreachableError } from './FetchUtils.ts';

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

test('a connection that is lost while a redirect is followed tells nothing about the session', async () => {
  const redirect = Object.defineProperty(Response.error(), 'type', { value: 'opaqueredirect' });
  const answer = vi.fn().mockResolvedValueOnce(redirect).mockRejectedValue(new TypeError('offline'));
  await expect(fetching(answer)).rejects.toThrow(UnreachableError);
});
