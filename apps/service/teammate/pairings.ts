// Where two devices of one person meet for some minutes. Each place is written once, so that neither can be shown anything
// else later.
import { isId } from '#shared/teammate/patterns.ts';
import type { PairingMessage, PairingSlot, PairingSlots, TrustRoutes } from '#shared/teammate/routes.ts';
import { type PersonsCall, type RoutesFor, signedIn } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import type { TeammateWorld } from './teammate-area.ts';
import { newId } from './teammate-store.ts';

type Own =
  | 'POST /teammate/pairings'
  | 'GET /teammate/pairings'
  | 'GET /teammate/pairings/:pairing'
  | 'PUT /teammate/pairings/:pairing/:slot';

interface Pairing {
  id: string;
  userId: string;
  until: number;
  /**
   * Holds open from the start; PUT fills the others, each at most once.
   */
  slots: PairingSlots;
}

const LIFE_MS = 10 * 60_000;
const PAIRINGS_MAX = 20;
const MESSAGE_CHARS = 8000;
/**
 * The slot open is missing because POST writes it when the pairing begins. The element type is
 * unknown so that includes accepts whatever the path holds.
 */
const SLOTS: readonly unknown[] = ['joiner', 'trusted', 'reveal', 'result'] satisfies PairingSlot[];

export function pairingRoutes({ store }: TeammateWorld): RoutesFor<Pick<TrustRoutes, Own>> {
  // Lives in memory only, so a restart of the service ends every pairing.
  let pairings: Pairing[] = [];

  // Drops what has expired, of everybody, before it picks the caller's own. All four routes go
  // through here, so none of them meets an expired pairing. The order stays oldest first.
  const theirs = ({ person }: PersonsCall) => {
    pairings = pairings.filter(({ until }) => until > Date.now());
    return pairings.filter(({ userId }) => userId === person.id);
  };

  return {
    'POST /teammate/pairings': signedIn(async (call) => {
      const open = messageIn((await call.json()).open);
      if (!open) return refusal(400, 'Not a message of a pairing');
      const earlier = theirs(call);
      // At 20 open pairings the caller's oldest gives way to the new one. The position is looked
      // up in the list that theirs has just replaced, so the two calls have to stay in this order.
      if (earlier.length >= PAIRINGS_MAX) pairings.splice(pairings.indexOf(earlier[0]!), 1);
      const id = newId();
      pairings.push({ id, userId: call.person.id, until: Date.now() + LIFE_MS, slots: { open } });
      return { pairingId: id };
    }),

    'GET /teammate/pairings': signedIn((call) => ({
      joining: theirs(call).flatMap(({ id, slots: { open, trusted } }) => {
        // POST always fills open, hence the assertion. What msg contains was never checked beyond
        // being an object of limited size, so deviceId is tested before it is used.
        const { how, deviceId } = open!.msg;
        // Ends as the device or as something falsy. A pairing drops out of the list once trusted
        // is written, or if the device isn't one of the caller's.
        const waits = how === 'code' && !trusted && isId(deviceId) && store.deviceOf(call.person.id, deviceId);
        return waits ? [{ pairingId: id, deviceId: waits.id }] : [];
      }),
    })),

    'GET /teammate/pairings/:pairing': signedIn((call) => {
      // Somebody else's pairing looks the same as one that has expired or never existed.
      const pairing = theirs(call).find(({ id }) => id === call.param('pairing'));
      return pairing ? { slots: pairing.slots } : refusal(404, 'This pairing has ended', 'PairingEnded');
    }),

    'PUT /teammate/pairings/:pairing/:slot': signedIn(async (call) => {
      // The body is awaited before the pairing is looked up. From there on nothing is awaited, so
      // of two writes to one slot at the same time the second finds it taken.
      const message = messageIn((await call.json()).message);
      const pairing = theirs(call).find(({ id }) => id === call.param('pairing'));
      if (!pairing) return refusal(404, 'This pairing has ended', 'PairingEnded');
      const slot = call.param('slot');
      // Has to come before the slot is used as a key: the casts below rely on it, and it keeps
      // open from being written through this route.
      if (!SLOTS.includes(slot) || !message) return refusal(400, 'Not a message of a pairing');
      if (pairing.slots[slot as PairingSlot]) return refusal(409, 'Written before', 'SlotTaken');
      pairing.slots[slot as PairingSlot] = message;
      return { success: true } as const;
    }),
  };
}

function messageIn(value: unknown): PairingMessage | null {
  // Object turns null or undefined into an empty object, so a missing message gives null below and
  // doesn't throw.
  const { msg, mac } = Object(value) as Partial<PairingMessage>;
  // Measures the message as JSON text: 8000 characters pass, 8001 don't.
  const isMessage = msg && typeof msg === 'object' && JSON.stringify(msg).length <= MESSAGE_CHARS;
  if (!isMessage || !(mac === undefined || (typeof mac === 'string' && mac.length <= 100))) return null;
  // Builds a new object, so any further fields that were sent are not kept.
  return { msg, ...(mac && { mac }) };
}
