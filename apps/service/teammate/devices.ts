// People's devices, and what the teammate's screens ask before anything else.
import { isPublicKey } from '#shared/crypto/envelope.ts';
import { TEAMMATE_LIMITS } from '#shared/crypto/teammate-limits.ts';
import { isId } from '#shared/teammate/patterns.ts';
import type { TeammateDevice } from '#shared/teammate/records/people.ts';
import type { AccountRoutes } from '#shared/teammate/routes.ts';
import { accountOf } from '../accounts/people.ts';
import type { Session } from '../accounts/sessions.ts';
import { everybody, type PersonsCall, type Route, type RoutesFor, signedIn } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { endAnswersOf } from './ended-asks.ts';
import type { TeammateWorld } from './teammate-area.ts';
import { type KeptDevice, newId } from './teammate-store.ts';

/**
 * The account routes that are answered here. A route added below has to be named here too, or the
 * return type won't allow it.
 */
type Own =
  | 'GET /teammate/account'
  | 'GET /teammate/devices'
  | 'POST /teammate/devices'
  | 'PATCH /teammate/devices/:device'
  | 'DELETE /teammate/devices/:device'
  | 'POST /teammate/devices/:device/confirm'
  | 'POST /teammate/devices/:device/use';

const DEVICES_MAX = 20;
/**
 * Checks the shape and not the calendar: "2024-13-45" passes.
 */
const DAY = /^\d{4}-\d\d-\d\d$/;

export function deviceRoutes(world: TeammateWorld): RoutesFor<Pick<AccountRoutes, Own>> {
  const { store, people, devicesOnline, hangUp, sessions } = world;
  const { devices } = store;
  /** How often something was used, by the device and the day. */
  const uses = store.list<Record<string, { surface: string; counts: Record<string, number> }>>('uses', {});
  /** The sessions in which each device has come. Of some, only the last one is known. */
  const signIns = store.list<Record<string, string | string[]>>('device-sign-ins', {});
  // Makes a list of all three stored forms: nothing gives an empty one, a single string a list of
  // one, and a list stays as it is.
  const sessionsOf = ({ id }: Pick<KeptDevice, 'id'>) => [signIns.value[id] ?? []].flat();

  people.onRemoved(({ id }) => {
    // The filter runs before splice empties the array, so the remaining devices go back into the
    // same array.
    devices.value.splice(0, Infinity, ...devices.value.filter(({ userId }) => userId !== id));
    devices.keep();
  });

  function noteSignIn(device: KeptDevice, { headers }: Request): void {
    const session = sessions.sessionOf(headers)!.id;
    const before = sessionsOf(device);
    if (before.includes(session)) return;
    // Sessions that have ended are dropped whenever a new one is added, which keeps the list from
    // growing with every sign-in.
    signIns.value[device.id] = [...before.filter((id) => sessions.isLiving({ id })), session];
    signIns.keep();
  }

  /** Those that end with the device. Another one in the same session keeps that: a computer that has lost its keys is listed twice. */
  function sessionsToEnd(device: KeptDevice): string[] {
    const others = store.devicesOf(device.userId).filter((other) => other !== device);
    const kept = new Set(others.flatMap(sessionsOf));
    // If this device came in sessions s1 and s2 and another one of the person in s2, only s1 ends.
    return sessionsOf(device).filter((id) => !kept.has(id));
  }

  /** Whoever holds a device that was signed out elsewhere has to sign in again. */
  function endSessionsOf(device: KeptDevice, stays?: Session): void {
    // The sessions have to be worked out before the entry is deleted below, because sessionsToEnd
    // reads that entry.
    for (const id of sessionsToEnd(device)) sessions.end(id, stays);
    if (!signIns.value[device.id]) return;
    delete signIns.value[device.id];
    signIns.keep();
  }

  const viewOf = (device: KeptDevice): TeammateDevice => ({
    ...device,
    ...(store.inChain && { inChain: store.inChain(device.userId, device.id) }),
    ...(device.kind === 'agent' && { online: devicesOnline(device.userId).has(device.id) }),
  });

  /** One of the caller's own devices that are signed in. */
  const own = <Answer>(answer: (call: PersonsCall, device: KeptDevice) => Answer): Route<Answer | Response> =>
    signedIn((call): Answer | Response => {
      const device = store.deviceOf(call.person.id, call.param('device'));
      return device ? answer(call, device) : refusal(404, 'No device of yours');
    });

  return {
    'GET /teammate/account': signedIn(({ person }) => {
      const { id: userId, displayName, avatarUrl } = accountOf(person);
      return { userId, displayName, avatarUrl };
    }),

    'GET /teammate/devices': signedIn(({ person }) => ({ devices: store.devicesOf(person.id).map(viewOf) })),

    'POST /teammate/devices': everybody(async ({ person, json, request }) => {
      const body = await json();
      // Open to everybody and checked before the person, so that a device whose session was shut
      // hears that it was signed out, and not merely that nobody is signed in. This answer is also
      // what ends its sessions for good.
      if (sessions.isShut(request.headers)) {
        const known = devices.value.find(({ id }) => id === body.deviceId);
        if (known?.revokedAt) endSessionsOf(known);
        return refusal(410, 'This device was signed out', 'DeviceRevoked');
      }
      if (!person) return refusal(401, 'Not signed in');
      const { deviceId = newId(), name, kind, platform, publicKey, caps: told } = body;
      // Without a list, caps stays undefined and a known device keeps what it told before.
      // Otherwise the first 16 strings of at most 32 characters count.
      const caps = Array.isArray(told)
        ? told.filter((cap) => typeof cap === 'string' && cap.length <= 32).slice(0, 16)
        : undefined;
      const isKind = kind === 'agent' || kind === 'client';
      const isNamed = typeof name === 'string' && name.trim() && typeof platform === 'string';
      if (!isId(deviceId) || !isKind || !isNamed || !isPublicKey(publicKey)) {
        return refusal(400, 'A device has a name, a platform and a key', 'BadDevice');
      }
      const at = new Date().toISOString();
      const known = devices.value.find(({ id }) => id === deviceId);
      // Devices register again under the same id, which renews lastSeenAt and notes the session.
      // An id stays tied to its person and its public key; a new key needs a new id.
      if (known) {
        if (known.userId !== person.id || known.publicKey !== publicKey) {
          return refusal(409, 'Another device has this id', 'DeviceTaken');
        }
        // The record of a device that was signed out is kept for this: its id can't be used to
        // come back.
        if (known.revokedAt) {
          endSessionsOf(known);
          return refusal(410, 'This device was signed out', 'DeviceRevoked');
        }
        known.lastSeenAt = at;
        if (caps) known.caps = caps;
        devices.keep();
        noteSignIn(known, request);
        return { device: viewOf(known) };
      }
      // Stands after the branch for known devices, so somebody who has reached the limit can still
      // use the ones they have.
      if (store.devicesOf(person.id).length >= DEVICES_MAX) {
        return refusal(409, 'You have too many devices', 'TooManyDevices');
      }
      const device: KeptDevice = {
        id: deviceId,
        userId: person.id,
        name: name.trim().slice(0, TEAMMATE_LIMITS.deviceNameMax),
        kind,
        platform: platform.slice(0, 16),
        publicKey,
        lastSeenAt: at,
        createdAt: at,
        confirmedBy: [],
        ...(caps && { caps }),
      };
      devices.value.push(device);
      devices.keep();
      noteSignIn(device, request);
      return { device: viewOf(device) };
    }),

    'PATCH /teammate/devices/:device': own(async ({ json }, device) => {
      const { name } = await json();
      if (typeof name !== 'string' || !name.trim()) return refusal(400, 'A device has a name');
      device.name = name.trim().slice(0, TEAMMATE_LIMITS.deviceNameMax);
      devices.keep();
      return { device: viewOf(device) };
    }),

    'DELETE /teammate/devices/:device': own(({ request, person }, device) => {
      // Marked and not removed, so that the device learns of it the next time it comes.
      device.revokedAt = new Date().toISOString();
      devices.keep();
      endAnswersOf(world, device);
      // Whoever signs out the device in front of them leaves the teammate alone.
      const here = sessions.sessionOf(request.headers)!;
      if (device.kind === 'client') endSessionsOf(device, here);
      else {
        // A computer forgets its keys once it hears of it: its sessions end with that answer, and open nothing until then.
        const theirs = sessionsOf(device).filter((id) => id !== here.id);
        for (const id of sessionsToEnd(device)) if (theirs.includes(id)) sessions.shut(id, here);
        // The list without the caller's session is shorter only if the device came in that session
        // too. Then the caller is at that computer, and its connection isn't hung up.
        const isHere = theirs.length < sessionsOf(device).length;
        signIns.value[device.id] = theirs;
        signIns.keep();
        if (!isHere) hangUp(person.id, device.id);
      }
      return { success: true } as const;
    }),

    'POST /teammate/devices/:device/confirm': own(async ({ json, person }, device) => {
      const computer = store.deviceOf(person.id, (await json()).deviceId);
      // Only an agent of the same person can confirm. Its id is noted once, however often it does
      // so.
      if (computer?.kind !== 'agent')
        return refusal(403, 'A computer of yours confirms it', 'DeviceNotConfirmed');
      if (!device.confirmedBy.includes(computer.id)) device.confirmedBy.push(computer.id);
      devices.keep();
      return { success: true } as const;
    }),

    /** The same day again takes the place of what was told of it. */
    'POST /teammate/devices/:device/use': own(async ({ json }, device) => {
      const { on, surface, counts } = await json();
      if (typeof on !== 'string' || !DAY.test(on) || typeof surface !== 'string') {
        return refusal(400, 'A report is of one day');
      }
      // The first 20 entries are taken before those that aren't whole numbers are dropped, so such
      // entries use up places.
      const told = Object.entries(Object(counts) as Record<string, unknown>).slice(0, 20);
      const whole = told.filter((entry): entry is [string, number] => Number.isSafeInteger(entry[1]));
      // The key is the device and the day, so a later report for that day replaces the earlier one
      // and nothing is added up.
      uses.value[`${device.id} ${on}`] = { surface: surface.slice(0, 16), counts: Object.fromEntries(whole) };
      uses.keep();
      return { success: true } as const;
    }),
  };
}
