// The service can admit people by invitation only, so that the gate for it can be tried. Who has typed the code is known
// by a cookie, with a word that the service has made for them.
import { randomBytes } from 'node:crypto';
import { join } from 'node:path';
import { invitationCodesOf } from '../admin/accounts/invitation-batches.ts';
import { affiliatesOf } from '../partners/affiliates/affiliates-of.ts';
import { type Call, everybody, type Routes, signedIn, type World } from '../serving/area.ts';
import { oneForEach } from '../serving/one-for-each.ts';
import { refusal } from '../serving/refusal.ts';
import { readKept, writeKept } from '../workspaces/kept-record.ts';
import { isAddress } from './addresses.ts';
import type { Person } from './people.ts';
import { cookieIn, LIFE_MS as SESSION_LIFE_MS } from './sessions.ts';

const INVITED = 'lx_invited';
/** With which of the staff's codes somebody has come. */
const CODE_COOKIE = 'lx_invitation';
const MOST_INVITATIONS = 5;

/** The words of those who have typed a code, and until when each is good. A guest may make an account at any time. */
class InvitedWords {
  readonly #path: string;
  #until: Record<string, number>;

  constructor(folder: string) {
    this.#path = join(folder, 'invited.json');
    this.#until = readKept<Record<string, number>>(this.#path) ?? {};
  }

  add(): string {
    const word = randomBytes(16).toString('hex');
    const good = Object.entries(this.#until).filter(([, until]) => until > Date.now());
    this.#until = { ...Object.fromEntries(good), [word]: Date.now() + SESSION_LIFE_MS };
    writeKept(this.#path, this.#until, { mode: 0o600 });
    return word;
  }

  has(word = ''): boolean {
    return Object.hasOwn(this.#until, word) && this.#until[word]! > Date.now();
  }
}

const invitedWordsOf = oneForEach(({ options }: World) => new InvitedWords(options.folder));

/** Without a code everybody may enter. */
export function invitationRoutes(world: World): Routes {
  const { outbox, options } = world;
  const { invitationCode: code } = options;
  /** By the person's id, until the service ends. */
  const sent = new Map<string, number>();
  const send = signedIn(async ({ person, json }) => {
    const { email } = await json();
    const used = sent.get(person.id) ?? 0;
    if (person.isGuest) return refused(403, 'NOT_ALLOWED', 'Make an account first.');
    if (person.emailVerified === false) return refused(403, 'NOT_ALLOWED', 'Confirm your address first.');
    if (used >= MOST_INVITATIONS) return refused(429, 'QUOTA', 'You have no invitations left.');
    if (typeof email !== 'string' || !isAddress(email)) {
      return refused(400, 'BAD_EMAIL', 'This is no email address.');
    }
    sent.set(person.id, used + 1);
    const how = code ? `Your invitation code is ${code}.` : 'Open the app and make an account.';
    outbox.send(email, `${person.displayName} invites you to Lumivex. ${how}`);
    return { remaining: MOST_INVITATIONS - used - 1 };
  });

  return {
    'GET /invitations/quota': signedIn(({ person }) => {
      const used = sent.get(person.id) ?? 0;
      return { used, remaining: MOST_INVITATIONS - used, unlimited: false };
    }),
    'POST /invitations/send': send,
    'POST /invitations/invite': send,
    'GET /invitations/status': everybody(({ request }) => {
      return { enabled: code !== undefined, verified: isInvited(world, request) };
    }),
    'POST /invitations/redeem': everybody(async ({ json }) => {
      const given = (await json()).code;
      const found = given === code ? 'good' : invitationCodesOf(world).redeem(given);
      if (found === 'used') return refused(410, 'CODE_USED', 'This code was used before');
      if (found === 'unknown') return refused(400, 'INVALID_CODE', 'Unknown code');
      const invited = `${INVITED}=${invitedWordsOf(world).add()}`;
      const cookies = given === code ? [invited] : [invited, `${CODE_COOKIE}=${given}`];
      const life = `Path=/; SameSite=Lax; HttpOnly; Max-Age=${SESSION_LIFE_MS / 1000}`;
      const headers = cookies.map((cookie) => ['Set-Cookie', `${cookie}; ${life}`]);
      return Response.json({ success: true }, { headers: headers as [string, string][] });
    }),
  };
}

function refused(status: number, code: string, message: string): Response {
  return Response.json({ statusCode: status, code, message }, { status });
}

function isInvited(world: World, { headers }: Request): boolean {
  return invitedWordsOf(world).has(cookieIn(headers.get('cookie') ?? '', INVITED));
}

/** Why whoever asks gets no new account; null where they do. Everybody is a guest who wants to be. */
export function invitationRefusal(world: World, { person, request }: Pick<Call, 'person' | 'request'>) {
  const isWelcome = !world.options.invitationCode || (person && !person.isGuest) || isInvited(world, request);
  return isWelcome ? null : refusal(403, 'You need an invitation to make an account');
}

/** Somebody has an account of their own now: they count for the partner whom their code was made for. */
export async function countInvited(world: World, { headers }: Request, person: Person): Promise<void> {
  const code = invitationCodesOf(world).used(cookieIn(headers.get('cookie') ?? '', CODE_COOKIE));
  if (code) (await affiliatesOf(world)).addSignUp(person, code.display, code.affiliateCode);
}
