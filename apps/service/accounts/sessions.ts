// Who is asking. A session is known by its token, which the app sends as bearer and a browser keeps in a cookie. It lasts
// as long as that cookie, or until somebody ends it; a ticket opens one socket for it.
import { createHash, randomBytes } from 'node:crypto';
import { SERVICE_SITE } from '#shared/shell/local-hosts.ts';
import { readKept, writeKept } from '../workspaces/kept-record.ts';
import { accountOf, type People, type Person } from './people.ts';
import { outOfService } from './suspended.ts';

/** Documents share the site with the app: their scripts can't write a cookie of such a name. */
const SESSION_COOKIE = '__Host-lx_sid';
/** The app reads this one to know that asking is worth it. */
const HINT_COOKIE = 'lx_session';
/**
 * Published sites are other sites, to which the browser gives no other cookie. This one opens nothing: it only tells a hidden page
 * of the service who looks at a booking card.
 */
const PROBE_COOKIE = 'lx_probe';
/**
 * The host of an opened page answers only whoever brings this one: its name alone may be known to others. It goes to all of the
 * service's hosts, and opens nothing else.
 */
const SHOWN_COOKIE = 'lx_shown';
export const LIFE_MS = 30 * 24 * 3600_000;
const TICKET_MS = 60_000;
const HANDOFF_MS = 5 * 60_000;
const FRESH_MS = 3600_000;

export interface Session {
  /** Tells nobody the token. */
  id: string;
  token: string;
  person: Person;
  /** When it ends by itself, which also tells when the person signed in. */
  until: number;
}

interface Handoff {
  session: Session;
  until: number;
  isOfGuest: boolean;
}

interface KeptSession {
  person: string;
  until: number;
  /** The id of the one that it was made from: it ends with that. */
  from?: string | undefined;
  /** Its computer was signed out elsewhere, and has yet to hear of it. */
  isShut?: boolean;
}

export class Sessions {
  readonly #path: string;
  readonly #people: People;
  readonly #kept: Map<string, KeptSession>;
  readonly #tickets = new Map<string, { session: Session; until: number }>();
  readonly #handoffs = new Map<string, Handoff>();
  readonly #onEnd = new Set<(id: string) => void>();

  /** They are kept at this path, so that a sign-in outlives the service's restart. */
  constructor(path: string, people: People) {
    this.#path = path;
    this.#people = people;
    this.#kept = new Map(Object.entries(readKept<Record<string, KeptSession>>(path) ?? {}));
  }

  /** Begins a session. */
  tokenFor({ id: person }: Person, had?: Session | null): string {
    const token = randomBytes(32).toString('base64url');
    this.#kept.set(idOf(token), { person, until: had?.until ?? Date.now() + LIFE_MS, from: had?.id });
    this.#keep();
    return token;
  }

  /**
   * Signs the person in and answers so, with whatever else a route has to say. Whoever has shown nothing but a session that they
   * had gets one as old as that, which ends with it.
   */
  signIn(person: Person, more?: object, had?: Session | null): Response {
    const refused = outOfService(person);
    if (refused) return refused;
    const token = this.tokenFor(person, had);
    return withCookies(Response.json({ token, user: accountOf(person), isNewUser: false, ...more }), token);
  }

  /** The person behind a request's headers. */
  whoAsks(headers: Pick<Headers, 'get'>): Person | null {
    return this.sessionOf(headers)?.person ?? null;
  }

  sessionOf(headers: Pick<Headers, 'get'>): Session | null {
    const [token] = tokensIn(headers);
    if (!token) return null;
    const id = idOf(token);
    const kept = this.#kept.get(id);
    const person = this.#personIn(kept);
    return person && { id, token, person, until: kept!.until };
  }

  /** Whether the person has signed in a short while ago: what lets others in for good needs that. */
  isFresh(headers: Pick<Headers, 'get'>): boolean {
    const session = this.sessionOf(headers);
    return session !== null && session.until > Date.now() + LIFE_MS - FRESH_MS;
  }

  /** Who is signed in where a published page is looked at. That is good for nothing but telling them apart. */
  whoLooks(headers: Pick<Headers, 'get'>): Person | null {
    const kept = this.#kept.get(cookieIn(headers.get('cookie') ?? '', PROBE_COOKIE) ?? '');
    return this.#personIn(kept);
  }

  /** Whether this person's browser asks the host of an opened page. A page can put a false cookie beside the right one. */
  isShownTo(headers: Pick<Headers, 'get'>, person: Person): boolean {
    return cookiesIn(headers.get('cookie') ?? '', SHOWN_COOKIE).some(
      (id) => this.#personIn(this.#kept.get(id)) === person,
    );
  }

  /** Adds the cookie for pages' hosts to an answer for the app, where whoever is signed in hasn't got it. */
  showTo(session: Session, headers: Pick<Headers, 'get'>, answer: Response): Response {
    if (!cookiesIn(headers.get('cookie') ?? '', SHOWN_COOKIE).includes(session.id))
      answer.headers.append('Set-Cookie', shownCookie(session.id, session.until - Date.now()));
    return answer;
  }

  #personIn(kept: KeptSession | undefined): Person | null {
    const person =
      kept && !kept.isShut && kept.until > Date.now() ? this.#people.find('id', kept.person) : null;
    return person?.suspended ? null : person;
  }

  /** The tokens in a request's headers are good for nothing any more, nor are their tickets and sockets. */
  signOut(headers: Pick<Headers, 'get'>): void {
    this.#drop(tokensIn(headers).map(idOf));
  }

  /**
   * It is good for nothing any more, but whoever comes with it hears why: a computer has keys to forget. `stays` is the session in which
   * somebody asks for that.
   */
  shut(id: string, stays: Session): void {
    const kept = this.#kept.get(id);
    if (!kept) return;
    kept.isShut = true;
    this.#keep();
    for (const hear of this.#onEnd) hear(id);
    this.#drop(
      [...this.#kept].flatMap(([one, { from }]) => (from === id ? one : [])),
      stays,
    );
  }

  isShut(headers: Pick<Headers, 'get'>): boolean {
    const [token] = tokensIn(headers);
    return token !== undefined && this.#kept.get(idOf(token))?.isShut === true;
  }

  end(id: string, stays?: Session): void {
    this.#drop([id], stays);
  }

  /** Ends all of a person's sessions; the one from which they ask for it may stay. */
  endAllOf(person: Person, stays?: Session | null): void {
    const theirs = [...this.#kept].filter(([, kept]) => kept.person === person.id);
    this.#drop(
      theirs.map(([id]) => id),
      stays,
    );
  }

  /** Hears the id of each session that somebody has ended. */
  onEnd(hear: (id: string) => void): void {
    this.#onEnd.add(hear);
  }

  /** False once somebody has ended it: what was begun in it is then good for nothing. */
  isLiving({ id }: Pick<Session, 'id'>): boolean {
    const kept = this.#kept.get(id);
    return kept !== undefined && !kept.isShut;
  }

  ticketFor(session: Session): string {
    const ticket = randomBytes(24).toString('base64url');
    this.#tickets.set(ticket, { session, until: Date.now() + TICKET_MS });
    return ticket;
  }

  /** A ticket is good once. */
  spendTicket(ticket: unknown): Session | null {
    return this.#spend(this.#tickets, ticket);
  }

  /** By which the person is signed in elsewhere, such as in another browser. */
  handoffFor(session: Session): string {
    const code = randomBytes(16).toString('hex');
    this.#handoffs.set(code, {
      session,
      until: Date.now() + HANDOFF_MS,
      isOfGuest: session.person.isGuest === true,
    });
    return code;
  }

  /** Who comes with the code, which stays good. That of a guest is void once they have an account. */
  whoHandsOff(code: unknown): Person | null {
    const held = typeof code === 'string' ? this.#handoffs.get(code) : undefined;
    if (!held || held.until <= Date.now() || !this.isLiving(held.session)) return null;
    const { person } = held.session;
    return held.isOfGuest && !person.isGuest ? null : person;
  }

  /** A code is good once. */
  spendHandoff(code: unknown): Session | null {
    return this.#spend(this.#handoffs, code);
  }

  #spend(from: Map<string, { session: Session; until: number }>, given: unknown): Session | null {
    if (typeof given !== 'string') return null;
    const held = from.get(given);
    from.delete(given);
    return held && held.until > Date.now() && this.isLiving(held.session) ? held.session : null;
  }

  /** With all that were made from them, but for the one that stays. */
  #drop(ids: readonly string[], stays?: Session | null): void {
    const all = new Set(ids);
    if (stays) all.delete(stays.id);
    // This also goes through what it adds.
    for (const one of all)
      for (const [id, { from }] of this.#kept) if (from === one && id !== stays?.id) all.add(id);
    const ended = [...all].filter((id) => this.#kept.delete(id));
    if (ended.length === 0) return;
    this.#keep();
    for (const id of ended) for (const hear of this.#onEnd) hear(id);
  }

  #keep(): void {
    for (const [id, { until }] of this.#kept) if (until <= Date.now()) this.#kept.delete(id);
    writeKept(this.#path, Object.fromEntries(this.#kept), { mode: 0o600 });
  }
}

/** Adds the cookies of a session; without a token they end it. */
export function withCookies(response: Response, token: string | null): Response {
  const life = `; Path=/; SameSite=Lax; Max-Age=${token ? LIFE_MS / 1000 : 0}`;
  response.headers.append('Set-Cookie', `${SESSION_COOKIE}=${token ?? ''}${life}; Secure; HttpOnly`);
  response.headers.append('Set-Cookie', `${HINT_COOKIE}=${token ? 1 : ''}${life}`);
  const probe = life.replace('Path=/; SameSite=Lax', 'Path=/api/v1/datasets; SameSite=None');
  response.headers.append(
    'Set-Cookie',
    `${PROBE_COOKIE}=${token ? idOf(token) : ''}${probe}; Secure; HttpOnly`,
  );
  response.headers.append('Set-Cookie', token ? shownCookie(idOf(token), LIFE_MS) : shownCookie('', 0));
  return response;
}

function shownCookie(id: string, lifeMs: number): string {
  const life = `Path=/; SameSite=Lax; Max-Age=${Math.round(lifeMs / 1000)}`;
  return `${SHOWN_COOKIE}=${id}; ${life}; Domain=${SERVICE_SITE}; HttpOnly`;
}

/** The bearer counts before the cookie. */
function tokensIn(headers: Pick<Headers, 'get'>): string[] {
  const bearer = /^Bearer (\S+)$/i.exec(headers.get('authorization') ?? '')?.[1];
  return [bearer, cookieIn(headers.get('cookie') ?? '', SESSION_COOKIE)].filter((token) => token !== undefined);
}

function idOf(token: string): string {
  return createHash('sha256').update(token).digest('base64url');
}

export function cookieIn(cookies: string, name: string): string | undefined {
  return cookiesIn(cookies, name)[0] || undefined;
}

function cookiesIn(cookies: string, name: string): string[] {
  const pairs = cookies.split(';').map((text) => text.trim());
  return pairs.filter((pair) => pair.startsWith(`${name}=`)).map((pair) => pair.slice(name.length + 1));
}
