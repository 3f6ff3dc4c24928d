export class FetchUtils {
  /** Reads JSON; fails for an HTTP error, a broken connection and a body that isn't JSON. */
  static async doFetch<Body = unknown>(url: string): Promise<Body> {
    const response = await fetch(url);
    if (!response.ok) throw new Error(`${response.status} (${response.statusText})`);
    return response.json();
  }
}
