/** The parameters of a query by name; null for one that was written without "=". */
export type QueryValues = ReadonlyMap<string, string | null>;

/**
 * A page's address as the station, a browser or a link writes it: it may be relative, hold text that nobody encoded,
 * and parameters without "=".
 */
export class PageUrl {
  /** With scheme and host, if any. */
  readonly path: string;
  /** Without its "?". */
  readonly queryText: string;
  private readonly fragment: string;

  constructor(url: string) {
    const [, path = '', query = '', fragment = ''] = /^([^?#]*)(\?[^#]*)?(#.*)?$/s.exec(url) ?? [];
    this.path = path;
    this.queryText = query.slice(1);
    this.fragment = fragment;
  }

  get segments(): string[] {
    return this.path.replace(/^[a-z][a-z\d+.-]*:(\/\/[^/]*)?/i, '').split('/');
  }

  get fileName(): string {
    return this.segments.at(-1) ?? '';
  }

  get query(): QueryValues {
    return parseQuery(this.queryText);
  }

  /** Takes every occurrence of a parameter out; a value is added at the end, ready encoded. */
  withParameter(name: string, encodedValue: string | null): PageUrl {
    const others = this.queryText.split('&').filter((parameter) => parameter && nameOf(parameter) !== name);
    const query = encodedValue == null ? others : [...others, `${name}=${encodedValue}`];
    return new PageUrl(this.path + (query.length > 0 ? `?${query.join('&')}` : '') + this.fragment);
  }

  toString(): string {
    return this.path + (this.queryText && `?${this.queryText}`) + this.fragment;
  }
}

/** The first of several parameters with one name counts. */
export function parseQuery(text: string): QueryValues {
  const values = new Map<string, string | null>();
  for (const parameter of text.split('&').filter(Boolean)) {
    const name = nameOf(parameter);
    const separator = parameter.indexOf('=');
    if (!values.has(name))
      values.set(name, separator < 0 ? null : decodeText(parameter.slice(separator + 1)));
  }
  return values;
}

/** A "%" that begins no code stands for itself: names are also written into addresses as they are. */
export function decodeText(text: string): string {
  return text.replace(/(%[\da-f]{2})+/gi, (codes) => {
    try {
      return decodeURIComponent(codes);
    } catch {
      return codes;
    }
  });
}

/**
 * Writes the name of a point or a view into a query. Some addresses of the station carry names that were encoded twice,
 * so whoever reads one decodes it once more than `parseQuery` does; a "%" of the name itself must outlast that.
 */
export function encodeName(name: string): string {
  return encodeURIComponent(name.replaceAll('%', '%25'));
}

function nameOf(parameter: string): string {
  return decodeText(parameter.split('=', 1)[0] ?? '');
}
