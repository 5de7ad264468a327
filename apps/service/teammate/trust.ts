// People's own logs of their devices, and the notes that those devices leave for each other. A log's entries are signed by
// devices; the service only refuses what no device of the person would accept.
import { isTrustEntry } from '#shared/teammate/chain/entry.ts';
import { walkChain } from '#shared/teammate/chain/verify-chain.ts';
import type { TrustEntry, TrustHead } from '#shared/teammate/records/trust.ts';
import type { TrustRoutes } from '#shared/teammate/routes.ts';
import { type RoutesFor, signedIn } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { envelopeIn } from './asks.ts';
import type { TeammateWorld } from './teammate-area.ts';
import { newId } from './teammate-store.ts';

type Own =
  | 'GET /teammate/trust'
  | 'POST /teammate/trust'
  | 'GET /teammate/trust/activity'
  | 'POST /teammate/trust/activity';

/**
 * One copy for one recipient: a note for three devices is three of these, each sealed on its own.
 */
interface KeptNote {
  id: string;
  senderDeviceId: string;
  recipientDeviceId: string;
  sealed: NonNullable<ReturnType<typeof envelopeIn>>;
}

/**
 * Counted in characters of the entry's JSON, while the limit for notes holds for each recipient
 * device.
 */
const ENTRY_CHARS = 20_000;
const NOTES_MAX = 200;

export function trustRoutes({ store, sessions }: TeammateWorld): RoutesFor<Pick<TrustRoutes, Own>> {
  const logs = store.list<Record<string, TrustEntry[]>>('trust', {});
  const notes = store.list<KeptNote[]>('activity', []);
  // Worked out from `logs` and kept in memory, so that a log isn't walked for each question.
  // Whoever changes a log must set this too, or `inChain` answers from the old one.
  const heads = new Map<string, { head: TrustHead | null; members: ReadonlySet<string> }>();

  // `hasOwn` keeps an id such as `constructor` from finding something that every object inherits.
  const entriesOf = (userId: string) => (Object.hasOwn(logs.value, userId) ? logs.value[userId]! : []);

  /** Null when the entries are no log. */
  function judged(userId: string, entries: readonly TrustEntry[]) {
    const chain = walkChain(userId, entries);
    if (!chain) return null;
    // Members are gathered over all epochs that weren't rejected. With a and b in one epoch and c
    // in the next, all three count; if the second is rejected, a and b remain.
    const living = [...chain.epochs.values()].filter(({ rejected }) => !rejected);
    return { head: chain.head, members: new Set(living.flatMap(({ devices }) => [...devices.keys()])) };
  }

  function logOf(userId: string) {
    const known = heads.get(userId) ?? judged(userId, entriesOf(userId)) ?? { head: null, members: new Set() };
    heads.set(userId, known);
    return known;
  }

  // Lets the rest of the service ask for membership. It looks the log up at each call, so it sees
  // an entry as soon as that is kept.
  store.inChain = (userId, deviceId) => logOf(userId).members.has(deviceId);

  return {
    'GET /teammate/trust': signedIn(({ person }) => ({
      entries: entriesOf(person.id),
      head: logOf(person.id).head,
    })),

    'POST /teammate/trust': signedIn(async ({ person, request, json }) => {
      const { entry, deviceId } = await json();
      const device = store.deviceOf(person.id, deviceId);
      if (!device) return refusal(403, 'Not a device of yours', 'DeviceUnknown');
      if (!isTrustEntry(entry) || JSON.stringify(entry).length > ENTRY_CHARS) {
        return refusal(400, 'Not an entry', 'BadEntry');
      }
      const { body } = entry;
      // Entries without an issuer are made by the device that they name.
      const maker = 'issuer' in body ? body.issuer : body.deviceId;
      if (maker !== device.id) return refusal(403, 'Another device has made this', 'BadEntry');
      const isAboutItself = 'deviceId' in body && body.deviceId === device.id;
      // A client may remove itself, but not another device. An entry that names no device isn't
      // about itself either, so a client can't make it.
      if (device.kind === 'client' && !isAboutItself) {
        return refusal(403, 'Only a computer speaks for other devices', 'TabCannotVouch');
      }
      if (body.type === 'reset' && !sessions.isFresh(request.headers)) {
        return refusal(403, 'Sign in again first', 'FreshSignIn');
      }
      const entries = entriesOf(person.id);
      const { head } = logOf(person.id);
      // Two devices may both build on the same head. The first moves it, and the second gets a 409
      // and has to build anew. Nothing is awaited from here to `logs.keep()`, so no other request
      // comes in between.
      if (entry.prev !== (head?.hash ?? '')) return refusal(409, 'There is a newer entry', 'HeadMoved');
      const next = [...entries, entry];
      // The whole log is walked with the new entry at its end, before anything is stored. A
      // refusal leaves both the log and `heads` as they were.
      const log = judged(person.id, next);
      if (!log) return refusal(400, 'Your other devices would refuse this', 'BadEntry');
      logs.value[person.id] = next;
      logs.keep();
      heads.set(person.id, log);
      return { success: true } as const;
    }),

    'GET /teammate/trust/activity': signedIn(({ person, query }) => {
      const device = store.deviceOf(person.id, query.get('deviceId'));
      if (!device) return refusal(403, 'Not a device of yours', 'DeviceUnknown');
      // Reading doesn't remove a note, so the same device gets it again the next time.
      const items = notes.value.filter(({ recipientDeviceId }) => recipientDeviceId === device.id);
      return { items: items.map(({ id, senderDeviceId, sealed }) => ({ id, senderDeviceId, sealed })) };
    }),

    'POST /teammate/trust/activity': signedIn(async ({ person, json }) => {
      const { copies, deviceId } = await json();
      const device = store.deviceOf(person.id, deviceId);
      if (!device) return refusal(403, 'Not a device of yours', 'DeviceUnknown');
      // Copies beyond the first 64 are dropped without an error, and anything that isn't a list
      // counts as no copies.
      for (const copy of Array.isArray(copies) ? copies.slice(0, 64) : []) {
        // `Object` turns null or a number into an object, so taking it apart can't throw. A copy
        // that isn't usable is skipped and the others still go through.
        const { recipientDeviceId, sealed } = Object(copy);
        const envelope = envelopeIn(sealed);
        if (!envelope || !store.deviceOf(person.id, recipientDeviceId)) continue;
        const theirs = notes.value.filter((note) => note.recipientDeviceId === recipientDeviceId);
        // Notes are added at the end, so the first one found is the recipient's oldest. At 200 it
        // makes room for the new one, and other devices' notes stay.
        if (theirs.length >= NOTES_MAX) notes.value.splice(notes.value.indexOf(theirs[0]!), 1);
        notes.value.push({ id: newId(), senderDeviceId: device.id, recipientDeviceId, sealed: envelope });
      }
      notes.keep();
      return { success: true } as const;
    }),
  };
}
