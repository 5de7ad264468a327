// What phones need of the service: notifications whose buttons answer an ask, proof that such a button was pressed, and a
// pass for the phone's own share sheet. The scripted phone fetches its notifications here; a real one gets them pushed.
import { randomBytes } from 'node:crypto';
import { EventEmitter, once } from 'node:events';
import { setTimeout } from 'node:timers/promises';
import type { PhoneRoutes, PhoneTokenRefusal } from '#shared/teammate/routes.ts';
import { everybody, type Routes, type RoutesFor, signedIn } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { alertsOf } from './alerts.ts';
import { digestOf } from './digest-of.ts';
import type { TeammateWorld } from './teammate-area.ts';
import { isClosed } from './views.ts';

interface PhoneDevice {
  userId: string;
  /** Where its notifications go. */
  token: string;
  /** Its notifications go there until this session is ended. */
  session?: string;
}

interface ActionToken {
  digest: string;
  userId: string;
  askId: string;
  action: string;
  /** The phone that got the notification. */
  device: string;
  expiresAt: number;
}

interface PhonePush {
  /** Later ones have higher ones, also after the service was started anew. */
  id: number;
  targetId: string;
  title: string;
  body: string;
  url: string;
  actions: { title: string; url: string }[];
}

const TOKEN_LIFE_MS = 24 * 3600_000;
const GRANT_LIFE_MS = 30 * 24 * 3600_000;
const WAIT_MS = 20_000;
/** What a rule of theirs sends at once is no question to anybody. */
const RULES_ANSWER_MS = 700;
const MOST_PHONES = 8;
const PUSHES_KEPT = 20;

export function phoneRoutes(world: TeammateWorld) {
  const { store, people, sessions } = world;
  const phones = store.list<PhoneDevice[]>('phones', []);
  const tokens = store.list<ActionToken[]>('phone-tokens', []);
  const pushed = new Map<string, PhonePush[]>();
  const news = new EventEmitter().setMaxListeners(0);
  let lastPush = 0;

  // What somebody is asked isn't for whoever holds a phone that was signed out.
  sessions.onEnd((id) => keepPhones(phones.value.filter(({ session }) => session !== id)));

  function keepPhones(left: readonly PhoneDevice[]): void {
    if (left.length === phones.value.length) return;
    phones.value.splice(0, Infinity, ...left);
    phones.keep();
  }

  function newToken(about: Omit<ActionToken, 'digest' | 'expiresAt'>): string {
    const token = randomBytes(24).toString('base64url');
    const living = tokens.value.filter(({ expiresAt }) => expiresAt > Date.now());
    tokens.value.splice(0, Infinity, ...living);
    tokens.value.push({ ...about, digest: digestOf(token), expiresAt: Date.now() + TOKEN_LIFE_MS });
    tokens.keep();
    return token;
  }

  /** The asked person's computer has found something: they can answer without opening the app. */
  function tellPhones(userId: string, targetId: string): void {
    const { ask, target } = store.target(targetId) ?? {};
    const asker = ask && ask.from !== userId && !ask.gift && people.find('id', ask.from);
    // A later search is no news.
    if (!asker || target!.phonesTold) return;
    target!.phonesTold = true;
    store.asks.keep();
    if (!alertsOf(store, userId).askedMe || store.hasBlocked(userId, asker.id)) return;
    const askId = ask.id;
    for (const { token: device } of phones.value.filter((phone) => phone.userId === userId)) {
      const button = (title: string, action: string) => {
        const at = newToken({ userId, askId, action, device });
        return { title, url: `/teammate?${new URLSearchParams({ ask: askId, act: action, at })}` };
      };
      lastPush = Math.max(Date.now(), lastPush + 1);
      const push: PhonePush = {
        id: lastPush,
        targetId,
        title: asker.displayName,
        body: ask.text,
        url: `/teammate?ask=${askId}&act=open`,
        actions: [button('Send', 'send'), button('Look', 'look')],
      };
      pushed.set(device, [...(pushed.get(device) ?? []), push].slice(-PUSHES_KEPT));
      news.emit(device);
    }
  }

  /** Nobody has answered it meanwhile. */
  function isOpen({ targetId }: PhonePush): boolean {
    const target = store.target(targetId)?.target;
    return target !== undefined && !isClosed(target) && target.status !== 'APPROVED';
  }

  /** A token is good for one press. */
  function redeem(userId: string, given: Record<string, unknown>): PhoneTokenRefusal | null {
    const at = tokens.value.findIndex(({ digest }) => digest === digestOf(String(given.token)));
    const known = tokens.value[at];
    if (!known || known.userId !== userId) return 'unknown';
    if (known.askId !== given.askId || known.action !== given.action) return 'other-ask';
    if (given.device !== known.device) return 'other-device';
    tokens.value.splice(at, 1);
    tokens.keep();
    return known.expiresAt > Date.now() ? null : 'expired';
  }

  const routes: RoutesFor<PhoneRoutes> = {
    'POST /teammate/w3/phone/devices': signedIn(async ({ person, json, request }) => {
      const { token } = await json();
      if (typeof token !== 'string' || !/^[\w-]{16,200}$/.test(token)) return refusal(400, 'No such phone');
      // It belongs to whoever has signed in there last.
      const others = phones.value.filter((phone) => phone.token !== token);
      const own = others.filter(({ userId }) => userId === person.id).slice(1 - MOST_PHONES);
      const foreign = others.filter(({ userId }) => userId !== person.id);
      const session = sessions.sessionOf(request.headers)!.id;
      phones.value.splice(0, Infinity, ...foreign, ...own, { userId: person.id, token, session });
      phones.keep();
      return { ok: true };
    }),
    'POST /teammate/w3/phone/redeem': signedIn(async ({ person, json }) => {
      const reason = redeem(person.id, await json());
      return reason ? { ok: false, reason } : { ok: true };
    }),
    'POST /teammate/links/drawer-grant': signedIn(() => ({
      token: randomBytes(32).toString('base64url'),
      expiresAt: new Date(Date.now() + GRANT_LIFE_MS).toISOString(),
    })),
  };
  const pushes: Routes = {
    /** The phone is another person's now: it hears no more of the one before. */
    'POST /notifications/push/device': signedIn(async ({ person, json }) => {
      const { token } = await json();
      keepPhones(phones.value.filter((phone) => phone.token !== token || phone.userId === person.id));
    }),
    /** In place of the phone makers' own services. Only the phone knows its token. A page that was left may still wait here. */
    'GET /scripted-phone/pushes/:token': everybody(async ({ param, query }) => {
      const token = param('token');
      const later = () =>
        (pushed.get(token) ?? []).filter((push) => push.id > Number(query.get('after')) && isOpen(push));
      if (later().length === 0) {
        await once(news, token, { signal: AbortSignal.timeout(WAIT_MS) }).catch(() => {});
        if (later().length > 0) await setTimeout(RULES_ANSWER_MS);
      }
      return { pushes: later() };
    }),
  };
  return { routes: { ...routes, ...pushes }, tellPhones };
}
