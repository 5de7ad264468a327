// Who is asking. A session is a signed token, which the app sends as bearer and a browser keeps in a cookie; a ticket
// opens one socket.
import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { accountOf, type People, type Person } from './people.ts';

const SESSION_COOKIE = 'lx_sid';
/** The app reads this one to know that asking is worth it. */
const HINT_COOKIE = 'lx_session';
const TICKET_MS = 60_000;

export class Sessions {
  readonly #secret: Buffer;
  readonly #people: People;
  readonly #tickets = new Map<string, { person: Person; until: number }>();

  /** The secret is kept, so that a sign-in outlives the service's restart. */
  constructor(secretPath: string, people: People) {
    this.#secret = keptSecret(secretPath);
    this.#people = people;
  }

  tokenFor({ id }: Person): string {
    const body = [{ alg: 'HS256', typ: 'JWT' }, { sub: id }]
      .map((part) => Buffer.from(JSON.stringify(part)).toString('base64url'))
      .join('.');
    return `${body}.${this.#signature(body)}`;
  }

  /** Signs the person in and answers so, with whatever else a route has to say. */
  signIn(person: Person, more?: object): Response {
    const token = this.tokenFor(person);
    return withCookies(Response.json({ token, user: accountOf(person), isNewUser: false, ...more }), token);
  }

  /** The person behind a request's headers. */
  whoAsks(headers: Pick<Headers, 'get'>): Person | null {
    const bearer = /^Bearer (\S+)$/i.exec(headers.get('authorization') ?? '')?.[1];
    const token = bearer ?? cookieIn(headers.get('cookie') ?? '', SESSION_COOKIE);
    return token ? this.#personOf(token) : null;
  }

  ticketFor(person: Person): string {
    const ticket = randomBytes(24).toString('base64url');
    this.#tickets.set(ticket, { person, until: Date.now() + TICKET_MS });
    return ticket;
  }

  /** A ticket is good once. */
  spendTicket(ticket: unknown): Person | null {
    const held = this.#tickets.get(String(ticket));
    this.#tickets.delete(String(ticket));
    return held && held.until > Date.now() ? held.person : null;
  }

  #personOf(token: string): Person | null {
    const end = token.lastIndexOf('.');
    const [given, right] = [token.slice(end + 1), this.#signature(token.slice(0, end))].map((text) =>
      Buffer.from(text),
    ) as [Buffer, Buffer];
    if (given.length !== right.length || !timingSafeEqual(given, right)) return null;
    const payload = JSON.parse(Buffer.from(token.split('.')[1]!, 'base64url').toString());
    return this.#people.find('id', payload.sub);
  }

  #signature(body: string): string {
    return createHmac('sha256', this.#secret).update(body).digest('base64url');
  }
}

/** Adds both cookies of a session; without a token they end it. */
export function withCookies(response: Response, token: string | null): Response {
  const life = `; Path=/; SameSite=Lax; Max-Age=${token ? 30 * 24 * 3600 : 0}`;
  response.headers.append('Set-Cookie', `${SESSION_COOKIE}=${token ?? ''}${life}; HttpOnly`);
  response.headers.append('Set-Cookie', `${HINT_COOKIE}=${token ? 1 : ''}${life}`);
  return response;
}

function cookieIn(cookies: string, name: string): string | undefined {
  const pair = cookies.split(';').find((text) => text.trim().startsWith(`${name}=`));
  return pair?.trim().slice(name.length + 1) || undefined;
}

function keptSecret(path: string): Buffer {
  try {
    return readFileSync(path);
  } catch {
    const secret = randomBytes(32);
    mkdirSync(dirname(path), { recursive: true });
    writeFileSync(path, secret, { mode: 0o600 });
    return secret;
  }
}
