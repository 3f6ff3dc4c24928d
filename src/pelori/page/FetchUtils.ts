/** What a gateway answers when it doesn't reach the server behind it. */
const GATEWAY_ERRORS = [502, 503, 504];

/** The server itself didn't answer: whether there is a session, for example, is as unknown as before. */
export class UnreachableError extends Error {
  override readonly name = 'UnreachableError';
}

export class FetchUtils {
  /** Past the browser's cache, which would hold it back until an earlier question to the same address is answered. */
  static ask(url: string, signal?: AbortSignal): Promise<Response> {
    return fetch(url, { redirect: 'manual', cache: 'no-store', signal });
  }

  /**
   * Reads JSON; fails for an HTTP error, a broken connection and a body that isn't JSON. A redirect to another origin is
   * an error, too: it leads to where people sign in.
   */
  static async doFetch<Body = unknown>(url: string, signal?: AbortSignal): Promise<Body> {
    let response: Response;
    let body: string;
    try {
      response = await FetchUtils.ask(url, signal);
      if (response.type === 'opaqueredirect') response = await followWithinOrigin(url, signal);
      body = await response.text();
    } catch (error) {
      throw new UnreachableError(error instanceof Error ? error.message : String(error));
    }
    if (response.ok) return JSON.parse(body);
    const reason = response.type === 'opaqueredirect' ? 'Redirected' : response.statusText;
    const Failure = GATEWAY_ERRORS.includes(response.status) ? UnreachableError : Error;
    throw new Failure(`${response.status} (${reason})`);
  }
}

function followWithinOrigin(url: string, signal?: AbortSignal): Promise<Response> {
  return fetch(url, { mode: 'same-origin', cache: 'no-store', signal }).catch(() =>
    // A connection that was lost meanwhile fails in the same way as a redirect that leaves the origin.
    FetchUtils.ask(url, signal),
  );
}
