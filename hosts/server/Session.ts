import { randomUUID } from 'node:crypto';

export interface SessionReply {
  status: number;
  /** JSON, or a page for the browser. */
  body: object | string;
}

const ENDED = { logout: 'You are logged out.', sessionexpired: 'Your session has ended.' };

/** The operator's login session. Opening a page logs in; what happens below "/station/auth/" keeps the session or ends it. */
export class Session {
  refused = false;
  private ends: number;

  /** @param life seconds that the session lasts without a refresh */
  constructor(private life: number) {
    this.ends = this.end();
  }

  setLife(seconds: number): void {
    this.life = seconds;
    this.ends = this.end();
  }

  /** @param name the last part of the address */
  answer(name: string): SessionReply | null {
    switch (name) {
      case 'sessioninfo':
        if (this.refused) return this.refuse();
        this.ends = this.end();
        return { status: 200, body: sessionInfo(this.ends) };
      case 'sessionrefresh':
        if (this.refused || this.timeLeft() <= 0) return this.refuse();
        this.ends = this.end();
        return { status: 200, body: {} };
      case 'sessionstatus':
        if (this.refused || this.timeLeft() <= 0) return this.refuse();
        return { status: 200, body: { timeToExpiration: this.timeLeft() } };
      case 'logout':
      case 'sessionexpired':
        this.ends = 0;
        return {
          status: 200,
          body: `<!doctype html><title>Station</title><p>${ENDED[name]} <a href="/station/">Log in again</a></p>`,
        };
      default:
        return null;
    }
  }

  private refuse(): SessionReply {
    return { status: 401, body: { error: 'There is no session' } };
  }

  private end(): number {
    return Date.now() + this.life * 1000;
  }

  private timeLeft(): number {
    return Math.ceil((this.ends - Date.now()) / 1000);
  }
}

function sessionInfo(ends: number): object {
  const token = demonstrationToken({ sub: 'operator', name: 'Operator', exp: Math.floor(ends / 1000) });
  return { dataSessionId: randomUUID(), accessToken: token, idToken: token, defaultContext: '' };
}

/** A token that nobody signed, since nobody here checks it. */
function demonstrationToken(claims: object): string {
  const [header, payload] = [{ alg: 'none', typ: 'JWT' }, claims].map((part) =>
    Buffer.from(JSON.stringify(part)).toString('base64url'),
  );
  return `${header}.${payload}.`;
}
