// Files on their way between two devices, cut into sealed parts. Whoever gets one begins to fetch while parts still come.
// Each is kept until a day after it was first fetched whole, or for a week.
import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { open } from 'node:fs/promises';
import { join } from 'node:path';
import { alone, giveBack } from '#shared/crypto/stream/give-back.ts';
import { relayPartSize } from '#shared/crypto/stream/layout.ts';
import { TEAMMATE_LIMITS } from '#shared/crypto/teammate-limits.ts';
import { isId } from '#shared/teammate/patterns.ts';
import type { DeliveryRoutes } from '#shared/teammate/routes.ts';
import { type PersonsCall, type Route, type RoutesFor, signedIn } from '../serving/area.ts';
import { passingOn } from '../serving/http-server.ts';
import { refusal } from '../serving/refusal.ts';
import { sealsFor } from './asks.ts';
import type { TeammateWorld } from './teammate-area.ts';
import { type KeptAsk, type KeptDelivery, type KeptTarget, newId } from './teammate-store.ts';
import { tellPeople } from './tell-people.ts';
import { isClosed, settle } from './views.ts';

/**
 * Runs from the creation of a delivery, until the first fetch sets a new end.
 */
const WEEK_MS = 7 * 24 * 3600_000;
const DAY_MS = 24 * 3600_000;
const HOUR_MS = 3600_000;
/**
 * The longest that one request waits for a part before it ends without it.
 */
const WAIT_MS = 20_000;
/** So often whoever waits for a file hears how much of it is here. */
const TELL_MS = 1000;
/** Frames and padding come on top of the files. */
const SEALED_MAX = TEAMMATE_LIMITS.maxStreamFileBytes * 1.2;
const DONE = { success: true } as const;

/**
 * What each route gets once the caller has been let in. isSender is about the very device, isAsker
 * about the person on whichever of their devices.
 */
interface Asked {
  delivery: KeptDelivery;
  ask: KeptAsk;
  target: KeptTarget;
  isSender: boolean;
  isAsker: boolean;
  deviceId: string;
}

export function deliveryRoutes(world: TeammateWorld): RoutesFor<DeliveryRoutes> {
  const { store, tellTeammate } = world;
  const told = tellPeople(world);
  const { asks, deliveries } = store;
  // Saves the list and wakes the requests that wait for a part of this delivery. A change of state
  // that skips the event would be noticed only at the next one or when the wait of 20 seconds runs
  // out.
  function kept(delivery: KeptDelivery): void {
    deliveries.keep();
    store.news.emit(delivery.id);
  }

  // Settles the ask before it is saved, so that the stored ask and the news agree. The two sides
  // may hear different words: while parts come, the owner gets the target's own status, such as
  // APPROVED, and the asker gets "arriving". Somebody who asked themselves isn't told twice, and
  // for a gift the owner hears nothing from here.
  function tell(ask: KeptAsk, target: KeptTarget, toAsker: string, delivery: KeptDelivery): void {
    settle(ask);
    asks.keep();
    const about = { askId: ask.id, targetId: target.id, deliveryId: delivery.id };
    if (!ask.gift) tellTeammate(target.ownerId, 'update', { ...about, status: target.status });
    if (ask.from !== target.ownerId) tellTeammate(ask.from, 'update', { ...about, status: toAsker });
  }

  // Held in memory only, and weakly, so an entry goes when its delivery does. After a restart the
  // next part is simply told at once.
  const toldAt = new WeakMap<KeptDelivery, number>();

  function tellProgress(ask: KeptAsk, target: KeptTarget, delivery: KeptDelivery): void {
    const now = performance.now();
    // The default of -1000 lets the first part through at any time. After news at 5000 ms, a part
    // at 5600 is passed over and one at 6000 is told.
    if (now - (toldAt.get(delivery) ?? -TELL_MS) < TELL_MS) return;
    toldAt.set(delivery, now);
    const about = { askId: ask.id, targetId: target.id, deliveryId: delivery.id };
    const status = ask.from === target.ownerId ? target.status : 'arriving';
    tellTeammate(ask.from, 'update', { ...about, status });
  }

  /** A delivery that the caller's device sends, or that was sent for them. To others it isn't there. */
  const of = <Answer>(
    answer: (asked: Asked, call: PersonsCall) => Answer,
  ): Route<Promise<Awaited<Answer> | Response> | Response> =>
    signedIn(async (call): Promise<Awaited<Answer> | Response> => {
      const { param, person, query, request } = call;
      const delivery = deliveries.value.find(({ id }) => id === param('delivery'));
      const found = delivery && store.target(delivery.targetId);
      const hasBody = request.method === 'POST';
      // A POST names its device in the JSON body. GET and PUT do so in the query, as the body of a
      // PUT is the part itself.
      const device = store.deviceOf(person.id, hasBody ? (await call.json()).deviceId : query.get('deviceId'));
      const isAsker = found?.ask.from === person.id;
      const isOwner = found?.target.ownerId === person.id;
      // A missing delivery, a foreign device and a person on neither side all get the same answer,
      // so nobody learns that an id exists.
      if (!delivery || !found || !device || !(isAsker || isOwner)) return refusal(404, 'No such file');
      // The sweep comes only once an hour, so a sealed delivery may be past its time and still
      // listed. It is ended here first, for the checks of the state below to see the result.
      if (delivery.state === 'sealed' && delivery.expiresAt < new Date().toISOString())
        await store.endDelivery(delivery, 'gone');
      if (delivery.state === 'gone') return refusal(404, 'This file is no longer here', 'Gone');
      if (delivery.state === 'cancelled') return refusal(410, 'This file was stopped', 'Stopped');
      const isSender = delivery.deviceId === device.id;
      return await answer({ ...found, delivery, isSender, isAsker, deviceId: device.id }, call);
    });

  /** Nobody may ever ask for them again. */
  function sweep(): void {
    const now = new Date().toISOString();
    for (const delivery of deliveries.value) {
      // Unlike the check on access, this also ends deliveries that are open or paused and were
      // never finished within their week.
      const isOver = delivery.state !== 'gone' && delivery.state !== 'cancelled' && delivery.expiresAt < now;
      if (isOver) void store.endDelivery(delivery, 'gone');
    }
  }
  sweep();
  // Runs once at the start for what ran out while the service was down, then hourly. unref keeps
  // the timer from holding the process open.
  setInterval(sweep, HOUR_MS).unref();

  const partPath = async ({ id }: KeptDelivery, part: number) => join(await store.folderOf(id), `${part}.part`);

  /** The service may have ended before it listed them. */
  for (const delivery of deliveries.value.filter(isUnderWay)) {
    // Accepted parts aren't saved to the list one by one, so the files themselves are asked. Only
    // a file of exactly the expected length counts; a half-written one is left out and has to be
    // sent again. What the list already knows isn't touched.
    for (const [part, bytes] of store.partsOf(delivery.id)) {
      if (bytes === bytesOf(delivery, part)) delivery.have[part] ??= { sha256: '', bytes };
    }
  }

  return {
    'POST /teammate/targets/:target/deliveries': signedIn(async ({ person, param, json }) => {
      const { deviceId, deliveryId, sizeBytes, parts, keys, answerSet } = await json();
      const found = store.target(param('target'));
      const device = store.deviceOf(person.id, deviceId);
      if (found?.target.ownerId !== person.id || !device) return refusal(404, 'No such ask');
      const { ask, target } = found;
      const size = Number(sizeBytes);
      // Tests the value as it was sent, so a number in quotes is refused although Number would
      // turn it into one.
      const isSize = Number.isSafeInteger(sizeBytes) && size > 0 && size <= SEALED_MAX;
      // The count of parts has to follow from the size, because bytesOf relies on it later. With
      // parts of 4 bytes, 10 bytes need 3.
      if (!isSize || parts !== Math.ceil(size / relayPartSize(size)))
        return refusal(400, 'A delivery has a size and parts');
      const known = deliveries.value.find(({ id }) => id === deliveryId);
      // A sender that didn't hear the answer may ask again with the same id and gets the same
      // delivery. This comes before the check for a closed ask, so that repeating works even after
      // the ask has ended.
      if (known) {
        const isSame = known.targetId === target.id && known.deviceId === device.id;
        return isSame ? { deliveryId: known.id } : refusal(409, 'Another file has this id', 'DeliveryTaken');
      }
      if (isClosed(target)) return refusal(409, 'This ask is over', 'AskClosed');
      // Without a decision, an agent may not send. Any other device of the owner approves by
      // sending and becomes the chosen one, which lets it pass the check just below. On a target
      // approved earlier, only the device chosen then gets through.
      if (target.status !== 'APPROVED') {
        // Chosen by hand on a browser or phone: that is the decision.
        if (device.kind === 'agent') return refusal(409, 'Nobody has decided this', 'NotDecided');
        const decidedAt = new Date().toISOString();
        Object.assign(target, { status: 'APPROVED', decidedAt, chosenAgentDeviceId: device.id });
      }
      if (target.chosenAgentDeviceId !== device.id)
        return refusal(409, 'Another device sends it', 'AlreadyDecided');
      // Object turns a missing answerSet into an empty object, so reading its fields can't fail
      // and it counts as no set.
      const set = Object(answerSet) as { batchId?: unknown; files?: unknown };
      const isSet = isId(set.batchId) && Number.isSafeInteger(set.files);
      const isSameSet = isSet && set.batchId === target.answerSet?.batchId;
      // A sender that was interrupted begins anew, but for what has gone of the same set.
      for (const earlier of deliveries.value.filter(({ id }) => target.deliveries.includes(id))) {
        // In a set of 3 where the first file is sealed and the second half sent, beginning again
        // keeps the first and cancels the second. Cancelled ones leave the target's list, or they
        // would be gone through at every new start.
        const { id, state } = earlier;
        if (state === 'gone' || (isSameSet && state === 'sealed')) continue;
        if (state !== 'cancelled') await store.endDelivery(earlier, 'cancelled');
        target.deliveries = target.deliveries.filter((one) => one !== id);
      }
      // For another set, or none, the list starts empty. The loop above has left files that are
      // gone in it, and these would otherwise count towards the new set when it is sealed.
      if (!isSameSet) {
        target.deliveries = [];
        delete target.answerSet;
      }
      if (isSet) target.answerSet = { batchId: set.batchId as string, files: Number(set.files) };
      const now = Date.now();
      // The keys are picked for the devices that the asker and the owner have at this moment.
      const delivery: KeptDelivery = {
        id: isId(deliveryId) ? deliveryId : newId(),
        targetId: target.id,
        deviceId: device.id,
        sizeBytes: size,
        parts,
        have: {},
        keys: sealsFor(
          [ask.from, target.ownerId].flatMap((id) => store.devicesOf(id)),
          keys,
        ),
        state: 'open',
        createdAt: new Date(now).toISOString(),
        expiresAt: new Date(now + WEEK_MS).toISOString(),
        firstDownloadedAt: null,
        lastPartAt: null,
        savedBy: [],
      };
      // The delivery goes into both lists before anything is saved or told: kept writes the
      // deliveries, and tell writes the asks with the target's list of ids.
      deliveries.value.push(delivery);
      target.deliveries.push(delivery.id);
      kept(delivery);
      tell(ask, target, 'arriving', delivery);
      return { deliveryId: delivery.id };
    }),

    'GET /teammate/deliveries/:delivery/parts': of(({ delivery, ask, target }) => ({
      parts: delivery.parts,
      have: Object.keys(delivery.have).map(Number),
      sealed: delivery.state === 'sealed',
      paused: delivery.state === 'paused',
      sizeBytes: delivery.sizeBytes,
      fetched: delivery.firstDownloadedAt !== null,
      askId: ask.id,
      targetId: target.id,
      ownerId: target.ownerId,
      fromDeviceId: delivery.deviceId,
      toDeviceId: ask.deviceId,
      keys: delivery.keys,
    })),

    'PUT /teammate/deliveries/:delivery/parts/:part': of(
      async ({ delivery, ask, target, isSender }, { param, request }) => {
        const part = numberOf(param('part'), delivery);
        if (!isSender || part === null) return refusal(404, 'No such part');
        const stopped = refusedPart(delivery, target);
        if (stopped) return stopped;
        // The part is held in memory whole, so that its hash and length are known before a byte
        // reaches the disk.
        const pieces = await Array.fromAsync(request.body ?? [], alone);
        const hash = createHash('sha256');
        for (const piece of pieces) hash.update(piece);
        const sha256 = hash.digest('hex');
        const bytes = pieces.reduce((sum, { length }) => sum + length, 0);
        if (sha256 !== request.headers.get('x-part-sha256') || bytes !== bytesOf(delivery, part)) {
          return refusal(400, 'These are not the bytes that were announced', 'BadPart');
        }
        const known = delivery.have[part];
        // Sending the same part again does no harm, while other bytes under the same number are
        // refused, since somebody may have fetched the first ones. An entry without a hash is
        // written anew.
        if (known?.sha256)
          return known.sha256 === sha256 ? DONE : refusal(409, 'Another part is here', 'AlreadyUploaded');
        // The file is complete before the part is listed below, so a reader never finds a listed
        // part whose file is still being written.
        await writeWhole(await partPath(delivery, part), pieces, bytes);
        // Hash and length were taken earlier, and the write is over: nothing may read the pieces
        // after this.
        for (const piece of pieces) giveBack(piece);
        // Meanwhile somebody may have stopped it.
        const late = refusedPart(delivery, target);
        if (late) return late;
        delivery.have[part] = { sha256, bytes };
        delivery.lastPartAt = new Date().toISOString();
        // Its file says that it is here: the list is written when something else changes.
        store.news.emit(delivery.id);
        tellProgress(ask, target, delivery);
        return DONE;
      },
    ),

    'GET /teammate/deliveries/:delivery/parts/:part': of(async ({ delivery, isAsker }, { param }) => {
      const part = numberOf(param('part'), delivery);
      if (!isAsker || part === null) return refusal(404, 'No such part');
      const until = AbortSignal.timeout(WAIT_MS);
      // The last part proves the stream. It is handed out once its sender can't begin anew any more.
      const isThere = () => delivery.have[part] && (part < delivery.parts - 1 || delivery.state === 'sealed');
      // Of 5 parts, numbers 0 to 3 are given as soon as they are here and number 4 only once the
      // delivery is sealed. An event says merely that something about the delivery changed,
      // perhaps another part, so the condition is checked again after each. A paused delivery is
      // still waited for.
      while (!isThere() && isUnderWay(delivery) && !until.aborted) {
        // When the time is up, once rejects. That is swallowed here, and the loop ends because the
        // signal is aborted.
        await once(store.news, delivery.id, { signal: until }).catch(() => {});
      }
      if (delivery.state === 'cancelled') return refusal(410, 'This file was stopped', 'Stopped');
      if (!isThere()) return undefined;
      const bytes = await readWhole(await partPath(delivery, part), bytesOf(delivery, part));
      // Fetching the last part of a sealed delivery stands for having fetched the file, and starts
      // its last day.
      if (part === delivery.parts - 1 && delivery.state === 'sealed') fetched(delivery);
      return new Response(passingOn(bytes), {
        headers: { 'Content-Type': 'application/octet-stream', 'Cache-Control': 'no-store' },
      });
    }),

    'POST /teammate/deliveries/:delivery/seal': of(({ delivery, ask, target, isSender }) => {
      if (!isSender) return refusal(404, 'No such file');
      if (delivery.state === 'sealed') return DONE;
      // Parts are keyed by number, so one that was sent twice counts once.
      if (Object.keys(delivery.have).length < delivery.parts)
        return refusal(409, 'Parts are missing', 'PartsMissing');
      // Has to be set before kept sends its event, as readers waiting for the last part look at
      // the state when they wake.
      delivery.state = 'sealed';
      kept(delivery);
      const sent = target.deliveries.filter((id) =>
        deliveries.value.some((one) => one.id === id && (one.state === 'sealed' || one.state === 'gone')),
      );
      // Files that were fetched and are gone already count as sent. In a set of 3 with one gone,
      // one sealed and this one, the set is whole; without a set, a single file is enough.
      const isWhole = sent.length >= (target.answerSet?.files ?? 1);
      // A target that was closed meanwhile keeps the status it ended with.
      if (isWhole && !isClosed(target)) {
        target.status = 'SENT';
        delete target.scheduled;
      }
      tell(ask, target, isWhole ? 'sent' : 'arriving', delivery);
      if (isWhole) told.arrived(ask, target.ownerId);
      return DONE;
    }),

    'POST /teammate/deliveries/:delivery/hold': of(
      async ({ delivery, ask, target, isAsker }, { person, json }) => {
        const { action } = await json();
        const isOwner = target.ownerId === person.id;
        // What nobody has pressed for can be taken back until it was fetched.
        const isTakenBack = action === 'cancel' && isOwner && target.auto && !delivery.firstDownloadedAt;
        // Once sealed, only one thing is still possible: the owner cancels what was sent
        // automatically and hasn't been fetched.
        if (delivery.state === 'sealed' && !isTakenBack)
          return refusal(409, 'It was sent already', 'AlreadySent');
        if (action === 'cancel') {
          await store.endDelivery(delivery, 'cancelled');
          // Taking back has to change the status even though the target may be closed as SENT by
          // then. Otherwise a closed target keeps its status. An asker's cancel gives CANCELLED
          // and an owner's DECLINED; somebody who is both counts as the owner.
          if (isTakenBack || !isClosed(target)) target.status = isAsker && !isOwner ? 'CANCELLED' : 'DECLINED';
          tell(ask, target, target.status.toLowerCase(), delivery);
          return DONE;
        }
        if (!isOwner || (action !== 'pause' && action !== 'resume'))
          return refusal(400, 'Pause, resume or cancel');
        // While paused, refusedPart turns new parts away, but those already here can still be
        // fetched.
        delivery.state = action === 'pause' ? 'paused' : 'open';
        kept(delivery);
        tell(ask, target, 'arriving', delivery);
        return DONE;
      },
    ),

    'POST /teammate/deliveries/:delivery/saved': of(({ delivery, isAsker, deviceId }) => {
      if (!isAsker) return refusal(404, 'No such file');
      if (!delivery.savedBy.includes(deviceId)) delivery.savedBy.push(deviceId);
      // Does nothing if the last part was fetched before; otherwise the day starts here.
      fetched(delivery);
      return DONE;
    }),

    'POST /teammate/deliveries/:delivery/pick': of(
      async ({ delivery, target, isAsker, deviceId }, { json }) => {
        if (!isAsker || delivery.state !== 'sealed') return refusal(404, 'No such file');
        const { feedback } = await json();
        // Picking one file of several drops its sealed siblings under the same target. Those still
        // on their way aren't touched.
        const others = deliveries.value.filter(
          (one) => one !== delivery && one.state === 'sealed' && target.deliveries.includes(one.id),
        );
        for (const other of others) await store.endDelivery(other, 'gone');
        const seals = sealsFor(store.devicesOf(target.ownerId), feedback);
        const about = { from: deviceId, at: new Date().toISOString() };
        target.feedback = store.putWord('feedback', target.id, seals, about);
        asks.keep();
        const { ask } = store.target(target.id)!;
        tellTeammate(target.ownerId, 'choice', { askId: ask.id, targetId: target.id });
        return { removed: others.length };
      },
    ),
  };

  function fetched(delivery: KeptDelivery): void {
    // Only the first fetch counts, so fetching again doesn't prolong the day. A file first fetched
    // on day 2 ends on day 3 instead of day 7, and one fetched late on its last day lasts beyond
    // the week.
    if (delivery.firstDownloadedAt) return;
    delivery.firstDownloadedAt = new Date().toISOString();
    delivery.expiresAt = new Date(Date.now() + DAY_MS).toISOString();
    kept(delivery);
  }
}

/** A half of one is shorter, and is written again. */
async function writeWhole(path: string, pieces: readonly Uint8Array[], bytes: number): Promise<void> {
  // The flag "w" empties an existing file, so a shorter leftover is replaced and not added to.
  const file = await open(path, 'w');
  try {
    const { bytesWritten } = await file.writev(pieces);
    // Throwing keeps the part from being listed. What is left on disk is too short to be taken for
    // a part at the next start.
    if (bytesWritten < bytes) throw new Error('[service] a part was not written whole');
  } finally {
    await file.close();
  }
}

async function readWhole(path: string, length: number): Promise<Uint8Array<ArrayBuffer>> {
  const file = await open(path);
  try {
    const bytes = new Uint8Array(length);
    const { bytesRead } = await file.read(bytes);
    // A short read would otherwise hand out a part that ends in zeros, since the array starts
    // filled with them.
    if (bytesRead < length) throw new Error('[service] a part is not here whole');
    return bytes;
  } finally {
    await file.close();
  }
}

function isUnderWay({ state }: KeptDelivery): boolean {
  return state === 'open' || state === 'paused';
}

/** Why no part is taken now. */
function refusedPart({ state }: KeptDelivery, target: KeptTarget): Response | null {
  // The state is looked at before the target, so a sender that repeats a part after sealing hears
  // that the file was sent, not that the ask is over. Called before a part is read and again after
  // it is written.
  if (state === 'cancelled') return refusal(410, 'This file was stopped', 'Stopped');
  if (state === 'sealed') return refusal(409, 'It was sent already', 'AlreadySent');
  if (isClosed(target)) return refusal(409, 'This ask is over', 'AskClosed');
  return state === 'paused' ? refusal(409, 'Its owner holds it', 'Paused') : null;
}

/** Parts count from 0. */
function numberOf(text: string, { parts }: KeptDelivery): number | null {
  // The pattern keeps out what Number alone would take, such as "-1" or "1e2". Of 8 parts, "7" is
  // the last and "8" gives null.
  return /^\d{1,6}$/.test(text) && Number(text) < parts ? Number(text) : null;
}

/**
 * Every part but the last is full. With 10 bytes in parts of 4, parts 0 and 1 have 4 bytes and
 * part 2 has 10 - 8 = 2.
 */
function bytesOf({ sizeBytes, parts }: KeptDelivery, part: number): number {
  const size = relayPartSize(sizeBytes);
  return part === parts - 1 ? sizeBytes - size * (parts - 1) : size;
}
