// Sends what the person, or a rule of theirs, has decided: one sealed stream, or one for each of several alternatives. An
// order is kept until it is carried out, so that it outlives the program; then it begins anew, since no key seals twice.
import { randomUUID } from 'node:crypto';
import { lstat } from 'node:fs/promises';
import { sealFileKey } from '#shared/crypto/envelope.ts';
import { errCode } from '#shared/crypto/err-code.ts';
import { type FrameHeader, MAX_BUNDLE_ENTRIES } from '#shared/crypto/stream/format.ts';
import { newFileKey } from '#shared/crypto/stream/stream-keys.ts';
import { TEAMMATE_LIMITS } from '#shared/crypto/teammate-limits.ts';
import { SEND_FAILURES, type SendFailure } from '#shared/teammate/records/asks.ts';
import type { TransferProgress } from '#shared/teammate/records/host-event.ts';
import { padAnswer } from '#shared/teammate/sealed/answer.ts';
import { isBusy } from '#shared/teammate/transfer/patience.ts';
import { streamSize } from '#shared/teammate/transfer/sealed-stream.ts';
import { streamHeader } from '#shared/teammate/transfer/stream-header.ts';
import type { AgentCore, FileHere, LooseFile, Part, SendOrder } from '../agent-core.ts';
import { AgentError } from '../agent-error.ts';
import { carryToService } from '../carrying/carry.ts';
import { meetConnected } from '../chain/connected-people.ts';
import { persistently } from '../persistently.ts';
import { coveredCopy, forgetCopies, placeForCopy } from './covered-copies.ts';
import type { ToSeal } from './file-entries.ts';
import { keepSentList } from './sent-list.ts';
import { writeWholePage } from './whole-page.ts';

/**
 * `toSeal` and `files` run in parallel: the digest at an index belongs to the file at that index.
 * For an answer `files` is empty, so nothing is reported to `afterSend`.
 */
interface Parcel {
  header: FrameHeader;
  toSeal: ToSeal[];
  files: SentHere[];
}

/**
 * `parcelsOf` fills in `role` and `instead`; `path` and `sizeBytes` stay those of the file itself,
 * even where another goes in its place.
 */
type SentHere = Pick<
  FileHere,
  'ref' | 'path' | 'name' | 'type' | 'sizeBytes' | 'isHarmless' | 'isAboutPerson'
> & {
  role?: string | undefined;
  /** Where another file goes in its place: that one, and the digest of the file itself. */
  instead?: { path: string; ownSha256: string };
};

export async function makeSending(core: AgentCore): Promise<Part<'sending'>> {
  const { log, service, ended } = core;
  /** By the target. */
  const orders = await core.store<Record<string, SendOrder>>('orders', {});
  // Only what this run is carrying out, by target id. `orders` outlives the program, this map
  // doesn't.
  const under = new Map<string, { sending: Promise<void>; stop: AbortController }>();

  // One delivery per target at a time: a second call gets the promise of the first, and the order
  // it brought is ignored.
  function send(order: SendOrder): Promise<void> {
    const { id } = order.ask.target;
    const known = under.get(id);
    if (known) return known.sending;
    const stop = new AbortController();
    const sending = carryOut(order, stop.signal).finally(() => under.delete(id));
    under.set(id, { sending, stop });
    return sending;
  }

  async function carryOut(order: SendOrder, stopped: AbortSignal): Promise<void> {
    const { id: targetId } = order.ask.target;
    // Kept before anything is sent, so that an end of the program in the middle leaves an order
    // for `start`.
    orders.value = { ...orders.value, [targetId]: order };
    await orders.keep();
    try {
      await deliver(order, AbortSignal.any([ended, stopped]));
    } catch (error) {
      // The next start goes on with it.
      if (ended.aborted && !stopped.aborted) return;
      const reason = isStopped(error) ? 'stopped' : failureOf(error);
      log.warn('[teammate-send] not sent', { target: targetId.slice(0, 8), code: reason ?? errCode(error) });
      // The order is forgotten before the failure is told, so an order that failed doesn't begin
      // again at the next start. The error still reaches whoever called `send`.
      await forget(targetId);
      if (reason) await tellFailure(targetId, reason);
      throw error;
    }
    await forget(targetId);
    // Only after success. When an order fails, its covered copies stay, and another attempt for
    // the same target still finds them.
    await forgetCopies(core, targetId);
  }

  async function forget(targetId: string): Promise<void> {
    orders.value = Object.fromEntries(Object.entries(orders.value).filter(([id]) => id !== targetId));
    await orders.keep();
  }

  async function tellFailure(target: string, reason: SendFailure | 'stopped'): Promise<void> {
    const body = { deviceId: core.device.id, reason };
    await service?.ask('POST /teammate/targets/:target/failed', { target }, { body }).catch((error) => {
      log.warn('[teammate-send] failure not told', { code: errCode(error) });
    });
  }

  const onProgress = (progress: TransferProgress) => core.tellHost({ type: 'transfer-progress', progress });

  async function deliver(order: SendOrder, signal: AbortSignal): Promise<void> {
    // An order by a standing rule is also cut short by the signal of its watch; the watch ends
    // whether the delivery succeeds or throws.
    if (!order.standing) return deliverUntil(order, signal);
    const watch = await core.rules.watch(order.standing);
    try {
      await deliverUntil(order, AbortSignal.any([signal, watch.signal]));
    } finally {
      watch.end();
    }
  }

  async function deliverUntil(order: SendOrder, signal: AbortSignal): Promise<void> {
    if (!service) throw new AgentError('unreachable', 503);
    signal.throwIfAborted();
    const { ask, decidedBy } = order;
    const { userId, devices } = ask.requester;
    const pressed = decidedBy !== null;
    if (ask.connection) await persistently(() => meetConnected(core), signal);
    const to = await persistently(() => core.devices.sealTo(userId, devices, { pressed }), signal);
    if (!to.length) throw new AgentError('unreachable', 409);
    const parcels = await parcelsOf(order);
    // The order here is the very object held in `orders.value`, so `orders.keep()` writes the set
    // along with it. After a restart `??=` keeps the same `batchId` and count: with three parcels
    // and `gone` at 2, `slice(2)` leaves just the third. A single parcel has no set and goes from
    // the beginning.
    const set = parcels.length > 1 ? (order.set ??= { batchId: randomUUID(), gone: 0 }) : null;
    await orders.keep();
    const answerSet = set && { batchId: set.batchId, files: parcels.length };
    for (const { header, toSeal, files } of parcels.slice(set?.gone)) {
      // Made inside the loop, so that each parcel has a key of its own. It is overwritten with
      // zeros once `carryToService` has settled, also after a failure; nothing below may use it.
      const key = newFileKey();
      const keys = sealFileKey(core.device.boxSecretKey, to, key);
      const { sizeBytes, parts } = streamSize(
        header,
        toSeal.map((one) => one.sizeBytes),
      );
      // Chosen here, so that asking twice announces it once.
      const delivery = randomUUID();
      const own = { deviceId: core.device.id };
      const announced = {
        ...own,
        deliveryId: delivery,
        sizeBytes,
        parts,
        keys,
        ...(answerSet && { answerSet }),
      };
      const target = ask.target.id;
      const announce = () =>
        service.ask('POST /teammate/targets/:target/deliveries', { target }, { body: announced });
      await persistently(announce, signal);
      const upload = { targetId: target, deliveryId: delivery, ...own, bytesTotal: sizeBytes };
      const digests = await carryToService(
        { key, header, toSeal, ...upload },
        { service, onProgress, log, signal },
      ).finally(() => key.fill(0));
      const seal = () => service.ask('POST /teammate/deliveries/:delivery/seal', { delivery }, { body: own });
      await persistently(seal, signal);
      // Counted only after the service has accepted the seal. A parcel that broke off earlier
      // isn't counted and goes again, with a new key and a new delivery id.
      if (set) {
        set.gone++;
        await orders.keep();
      }
      // Where something went in a file's place, `sha256` is still the digest of the file itself,
      // and the digest of what was sealed goes into `instead`. Otherwise the sealed digest is the
      // file's own. `sizeBytes` is that of the file here, not of the stream.
      for (const [index, { ref, path, name, sizeBytes, instead }] of files.entries()) {
        await core.afterSend.run({
          ask,
          rule: order.standing?.rule ?? null,
          deliveryId: delivery,
          ref,
          path,
          name,
          sha256: instead?.ownSha256 ?? digests[index]!,
          sizeBytes,
          ...(instead && { instead: { path: instead.path, sha256: digests[index]! } }),
          ...(order.loose && { isLoose: true }),
        });
      }
    }
    log.info('[teammate-send] sent', { target: ask.target.id.slice(0, 8), files: order.files.length });
  }

  // Everything is looked up and prepared before the first parcel is announced, so a missing or
  // oversized file fails the whole run and not just its own parcel. The order of `files` must stay
  // the same between runs, since `gone` counts parcels by position.
  async function parcelsOf(order: SendOrder): Promise<Parcel[]> {
    const { ask, files, mode, answer, isGift, loose, standing } = order;
    const binding = { askId: ask.id, targetId: ask.target.id };
    if (answer) {
      const header: FrameHeader = {
        f: 2,
        kind: 'answer',
        name: 'answer',
        type: 'application/json',
        ...binding,
      };
      // The size is taken after padding, since the announced stream size is worked out from it.
      const bytes = padAnswer(answer);
      return [{ header, toSeal: [{ bytes, sizeBytes: bytes.length }], files: [] }];
    }
    const known = isGift ? core.ownFiles : core.search;
    // A loose file is found by its path and not by a ref. Such an order still needs one entry in
    // `files`, because its digest is read from there by index.
    const found: (SentHere | null)[] = loose
      ? [await asItWas(loose)]
      : await Promise.all(files.map(({ ref }) => known.read(ref)));
    const here = found.map((file, index): SentHere => {
      if (!file) throw new AgentError('gone', 409);
      if (file.sizeBytes > TEAMMATE_LIMITS.maxStreamFileBytes) throw new AgentError('too-large', 409);
      // A new object, so that setting `instead` further down doesn't touch what the lookup
      // returned.
      return { ...file, role: files[index]?.item };
    });
    const toSeal: ToSeal[] = [];
    for (const [index, file] of here.entries()) {
      const { ref, path, sizeBytes } = file;
      const { sha256 } = files[index]!;
      // Asked first, since a covered copy takes precedence over a whole page. It throws when the
      // waiting copy is gone or no longer fits, which stops the order before the file itself could
      // go.
      const copy = await coveredCopy(core, binding.targetId, file);
      const place = await placeForCopy(core, binding.targetId, ref, 'html');
      const page = copy ? null : await writeWholePage(core, { path, sha256 }, { place, isSeen: !standing });
      const instead = copy ?? (page && { path: place, sizeBytes: page.sizeBytes, ownSha256: page.sha256 });
      if (instead) file.instead = instead;
      if (page?.leftOut.length)
        core.tellHost({
          type: 'sent-without',
          name: file.name,
          files: page.leftOut,
          targetId: binding.targetId,
        });
      // The digest in the order is that of the chosen file and would never match the substitute.
      // With an empty one, `fileEntry` compares modification times instead.
      const goes = instead ? { path: instead.path, sizeBytes: instead.sizeBytes, sha256: '' } : null;
      toSeal.push(goes ?? { path, sizeBytes, sha256 });
    }
    if (here.length > 1 && mode === 'option') {
      // Three alternatives become three parcels of one file each, with `of` set to 3 in every
      // header. A single file takes the path below, whatever the mode.
      return here.map((file, index) => ({
        header: { ...streamHeader([file], binding), of: here.length },
        toSeal: [toSeal[index]!],
        files: [file],
      }));
    }
    // A whole folder may be more than one stream holds.
    return Array.from({ length: Math.ceil(here.length / MAX_BUNDLE_ENTRIES) }, (_, index) => {
      // With one file more than `MAX_BUNDLE_ENTRIES` there are two parcels, the second holding one
      // file. They then go as a set, like alternatives do.
      const [from, to] = [index * MAX_BUNDLE_ENTRIES, (index + 1) * MAX_BUNDLE_ENTRIES];
      const part = here.slice(from, to);
      return { header: streamHeader(part, binding), toSeal: toSeal.slice(from, to), files: part };
    });
  }

  return {
    send,
    // Also true for an order left by an earlier run that `start` hasn't taken up yet.
    isSending: (targetId) => under.has(targetId) || Object.hasOwn(orders.value, targetId),
    // Does nothing for a target that isn't under way. `failureOf` knows the code "STOPPED" and
    // answers null, so the service is told of no failure.
    stop: (targetId) => under.get(targetId)?.stop.abort(new AgentError('STOPPED', 410)),
    // `carryOut` has already logged or kept what failed; the empty `catch` only prevents unhandled
    // rejections.
    start() {
      void keepSentList(core);
      for (const order of Object.values(orders.value)) void send(order).catch(() => {});
    },
    // Waits without aborting anything: the deliveries break off early only if `ended` has been
    // aborted.
    async end() {
      await Promise.allSettled(Array.from(under.values(), ({ sending }) => sending));
    },
  };
}

/** Null when it is gone. What has taken its place isn't what the person saw. */
async function asItWas(file: LooseFile): Promise<LooseFile | null> {
  // `lstat` doesn't follow links, so a link put in the file's place counts as gone.
  const facts = await lstat(file.path).catch(() => null);
  if (!facts?.isFile()) return null;
  // The time is compared as text in whole milliseconds: 1000.7 becomes 1970-01-01T00:00:01.000Z,
  // so a fraction makes no difference.
  const isSame = facts.size === file.sizeBytes && new Date(facts.mtimeMs).toISOString() === file.modifiedAt;
  if (!isSame) throw new AgentError('changed', 409);
  return file;
}

/** Its rule doesn't send it any more: the person is asked. */
function isStopped(error: unknown): boolean {
  // `Object` lets even a thrown null or undefined be asked for its code.
  return Object(error).code === 'RULE_STOPPED';
}

/** Nothing is to be told of what somebody has stopped, or the service has refused. */
function failureOf(error: unknown): SendFailure | null {
  const { code, status } = Object(error) as { code?: unknown; status?: unknown };
  // A code in `SEND_FAILURES` wins over the status. Without one, a status from 400 up that isn't
  // busy gives null, and an error with neither code nor status gives "unreachable".
  const reason = SEND_FAILURES.find((known) => known === code);
  const isOver = typeof status === 'number' && status >= 400 && !isBusy(status);
  return reason ?? (code === 'STOPPED' || isOver ? null : 'unreachable');
}
