// Files that reach a browser, and those that are sent from it. What has arrived stays in this page until the person signs
// this device out.
import { errCode } from '#shared/crypto/err-code.ts';
import { keyIsTrusted, pinOf, type SeenDevice } from '#shared/teammate/devices/pins.ts';
import type { Connection } from '#shared/teammate/records/connections.ts';
import type { TeammateHostEvent } from '#shared/teammate/records/host-event.ts';
import type { FetchRaw } from '#shared/teammate/transfer/upload-parts.ts';
import { createLogger } from '../../core/log/logger.ts';
import { ownSearchRun } from '../model/stores/search-run.ts';
import {
  type DeliveryOptions,
  type Received,
  type ReceivingDevice,
  receiveDelivery,
} from '../transfer/receive-delivery.ts';
import { sendChosenFiles } from '../transfer/sending/send-chosen-files.ts';
import { senderOf } from './asking.ts';
import { download } from './download.ts';
import { HostError, KeyChangedError } from './host-errors.ts';
import type { TeammateHost } from './teammate-host.ts';
import type { WebLine } from './web-line.ts';

export interface WebFilesOptions {
  fetchRaw: FetchRaw;
  /** The delivery that was announced for a target. */
  arriving(targetId: string): string | undefined;
  people: TeammateHost['people'];
  tell(event: TeammateHostEvent): void;
  /**
   * A test hands in one that decrypts in its own thread; when it is left out, `receiveDelivery`
   * isn't given the field at all.
   */
  takeWorker?: ReceivingDevice['takeWorker'];
}

const log = createLogger('teammate');

/**
 * Three things are shared by the calls and reset together by `forget`: the files received, the
 * deliveries reported as saved, and the controller that stops receipts under way.
 */
export function webFiles(line: WebLine, { fetchRaw, arriving, people, tell, takeWorker }: WebFilesOptions) {
  const { ask, device, pins, received } = line;
  // Holds promises rather than finished files, so a second request during a download joins it
  // instead of starting another.
  const files = new Map<string, Promise<Received>>();
  const saved = new Set<string>();
  let leaving = new AbortController();

  /** The key with which that device was first seen. Somebody whom this browser has never met is looked up first. */
  async function sealerKey(userId: string, deviceId: string, workspaceId: string): Promise<string | null> {
    // Goes from the cheapest source to the dearest: the stored pins, then the people of the
    // workspace, then the connections. `people` is called for the pins it may leave behind, which
    // is why they are loaded anew after each step.
    if (!pinOf(await pins.load(), deviceId)) await people(workspaceId);
    if (!pinOf(await pins.load(), deviceId)) await meetClients();
    const known = await pins.load();
    const pin = pinOf(known, deviceId);
    // Null stands both for a device still unknown and for a key that isn't trusted for that
    // person.
    return pin && keyIsTrusted(known, userId, deviceId, pin.publicKey) ? pin.publicKey : null;
  }

  /** Clients belong to no team. */
  async function meetClients(): Promise<void> {
    const { connections } = await ask('GET /teammate/connections', {});
    // Each device gets its person's id, since trust is checked for a user and a device together. A
    // connection without a person adds none.
    const devicesOf = ({ person }: Connection): SeenDevice[] =>
      person?.devices.map((one) => ({ ...one, userId: person.userId })) ?? [];
    await pins.notePins(connections.flatMap(devicesOf));
  }

  async function markSaved(deliveryId: string): Promise<void> {
    if (!deliveryId || saved.has(deliveryId)) return;
    // Added before the request, so that a second save in the meantime reports nothing. A failure
    // takes it out again, and the next save retries; it is only logged, because the person has the
    // file already.
    saved.add(deliveryId);
    try {
      const body = { deviceId: (await device.get()).id };
      await ask('POST /teammate/deliveries/:delivery/saved', { delivery: deliveryId }, { body });
    } catch (error) {
      saved.delete(deliveryId);
      log.warn('[teammate-receive] saved mark failed', {
        delivery: deliveryId.slice(0, 8),
        code: errCode(error),
      });
    }
  }

  async function receiveHere(
    awaited: Parameters<typeof receiveDelivery>[0],
    workspaceId: string,
    options: DeliveryOptions,
  ): Promise<Received> {
    // Taken before the first await: a `forget` that comes while the device is being loaded must
    // still stop this receipt, and by then `leaving` holds a new controller.
    const { signal } = leaving;
    const { id, key } = await device.get();
    const how = {
      ask,
      fetchRaw,
      device: { id, key },
      sealerKey: (userId: string, from: string) => sealerKey(userId, from, workspaceId),
      ...(takeWorker && { takeWorker }),
    };
    return receiveDelivery(awaited, how, { signal, ...options });
  }

  const calls: Required<Pick<TeammateHost, 'receive' | 'save' | 'sendChosenFiles'>> = {
    async receive(asked, targetId, { deliveryId: given, ...options } = {}) {
      const target = asked.targets.find(({ id }) => id === targetId);
      // What the caller names comes first, then what the ask records, and last what the socket
      // announced, which can be ahead of the ask in the caller's hands.
      const deliveryId = given ?? target?.delivery?.id ?? target?.transfer?.deliveryId ?? arriving(targetId);
      const ownerId = senderOf(asked, targetId);
      if (!deliveryId || !ownerId) throw new HostError('[teammate-receive] no delivery', 'NO_DELIVERY');
      const awaited = { deliveryId, askId: asked.id, targetId, ownerId };
      // All four ids make the key, so the same delivery asked for under another target is a
      // separate entry. The options are not part of it: whoever joins a download gets it as first
      // started.
      const name = Object.values(awaited).join(' ');
      let file = files.get(name);
      if (!file) {
        file = receiveHere(awaited, asked.workspaceId, options);
        files.set(name, file);
        // A failed receipt leaves the map, so the next call starts afresh, while callers waiting
        // now still get the error from the `await` below. A file from the person's own computer
        // also marks the search run as used.
        file.then(
          () => ownerId === line.userId && ownSearchRun.used(),
          () => files.delete(name),
        );
      }
      return (await file).file;
    },

    async save(file) {
      // Reported only if the download was started, and not awaited, since `markSaved` catches its
      // own errors.
      if (download(file)) void markSaved(file.deliveryId);
    },

    async sendChosenFiles(targetId, chosen) {
      const asked = received.get(targetId);
      if (!asked) throw new HostError('[teammate-choose] no such ask', 'NO_ASK');
      const { userId, devices } = asked.requester;
      const known = await pins.load();
      // Files are sealed only for devices whose key is still trusted; the others are left out
      // silently as long as one remains. If none does, the error names the first device.
      const to = devices.filter(({ id, publicKey }) => keyIsTrusted(known, userId, id, publicKey));
      if (!to.length && devices[0]) throw new KeyChangedError(devices[0].id);
      const { id, key } = await device.get();
      const progress = (progress: (TeammateHostEvent & { type: 'transfer-progress' })['progress']) =>
        tell({ type: 'transfer-progress', progress });
      await sendChosenFiles(
        { askId: asked.id, targetId, files: chosen, to },
        { ask, fetchRaw, device: { id, key }, onProgress: progress },
      );
    },
  };

  return {
    calls,
    /** Nothing of what has arrived can be read any more. */
    async forget(): Promise<void> {
      // Aborting comes first, so that downloads under way can end early; the new controller lets
      // later receipts run.
      leaving.abort();
      leaving = new AbortController();
      // Copied before the map is emptied, because the files still have to be released.
      const all = [...files.values()];
      files.clear();
      saved.clear();
      // A download that failed or was aborted rejects here, and that must not keep the others from
      // being released.
      await Promise.allSettled(all.map(async (file) => (await file).release()));
    },
  };
}
