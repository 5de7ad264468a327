// Opens what has come in the demo by the same road as a browser opens what colleagues send: only the service between them is
// played, which hands out the sealed bytes part by part.
import { rawDeviceKey } from '#shared/crypto/device-key.ts';
import { relayPartSize } from '#shared/crypto/stream/layout.ts';
import type { AskTeammate } from '#shared/teammate/ask-service.ts';
import type { TeammateAsk, TeammateTarget } from '#shared/teammate/records/asks.ts';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import type { DeliveryState } from '#shared/teammate/routes.ts';
import type { FetchRaw } from '#shared/teammate/transfer/upload-parts.ts';
import type { ReceiveOptions } from '../../hosts/teammate-host.ts';
import { type ReceivingDevice, receiveDelivery } from '../../transfer/receive-delivery.ts';
import { BEN, HERE } from './cast.ts';
import { mockRefusal } from './refusals.ts';
import type { World } from './world.ts';

/** Nobody has vouched for it. */
const UNVERIFIED = `d-${BEN}-new`;

/**
 * takeWorker is kept apart from the other options because it belongs to the device that receives,
 * which is another argument of receiveDelivery.
 */
export interface ReceiveGiven extends ReceiveOptions {
  takeWorker?: ReceivingDevice['takeWorker'];
}

/**
 * Tries the cheapest way first: a file opened before, then one that must still be made, then the
 * film, and at last the sealed bytes. Each step relies on those before it, so their order matters.
 * Without a target, a delivery id or sealed bytes it throws NO_DELIVERY.
 */
export async function receiveSample(
  world: World,
  ask: TeammateAsk,
  targetId: string,
  { deliveryId: given, takeWorker, ...options }: ReceiveGiven = {},
): Promise<ReceivedFile> {
  // Looked up in the world by id, since the ask that a screen passes in may be a copy, and what is
  // noted on a copy would be lost.
  const target = world.st.sent.find(({ id }) => id === ask.id)?.targets.find(({ id }) => id === targetId);
  // The caller's choice goes first, then what was delivered, then what is still moving.
  const deliveryId = given ?? target?.delivery?.id ?? target?.transfer?.deliveryId;
  if (!target || !deliveryId) throw mockRefusal('no delivery', { code: 'NO_DELIVERY' });
  const known = world.files.get(deliveryId);
  if (known) return known;
  // Making comes before the reads of arrived and ciphers below, so that they see what it leaves.
  // The entry is deleted only after make() has succeeded; if it throws, the next opening tries
  // again.
  const make = world.unmade.get(deliveryId);
  if (make) {
    await idle();
    await make();
    world.unmade.delete(deliveryId);
  }
  const { arrived } = world.st;
  if (arrived?.deliveryId === deliveryId) return sampleFilm(ask.id, arrived);
  const cipher = world.st.ciphers.get(deliveryId);
  if (!cipher) throw mockRefusal('it is still on its way', { code: 'NO_DELIVERY' });
  // While a file is on its way its delivery is held here, and the target may have none yet. That
  // is why the keys, and later the delivery to be marked, are taken from here first.
  const coming = world.onTheWay.get(deliveryId);
  const { keys } = coming?.delivery ?? target.delivery!;
  const state = stateOf(world, ask, target, { deliveryId, cipher, keys });
  const { file } = await receiveDelivery(
    { deliveryId, askId: ask.id, targetId, ownerId: target.ownerId },
    {
      ask: (async () => state) as unknown as AskTeammate,
      fetchRaw: partsOf(world, cipher, coming),
      device: { id: HERE, key: rawDeviceKey(world.keys.secretKeyOf(HERE)) },
      // No key for this one device, so the receiving code meets a sender that it can't verify. The
      // others get their public key from the world.
      sealerKey: async (_userId, deviceId) =>
        deviceId === UNVERIFIED ? null : world.keys.publicKeyOf(deviceId),
      ...(takeWorker && { takeWorker }),
    },
    options,
  );
  // Kept so that a second opening returns the same object. pickOption in wave2.ts also writes onto
  // it what was kept.
  world.files.set(deliveryId, file);
  const delivery = coming?.delivery ?? target.delivery!;
  // Only the first download sets the time.
  delivery.firstDownloadedAt ??= new Date(world.now()).toISOString();
  return file;
}

/** Of a film that came while one watched: nobody would wait for its 84 million bytes. */
async function sampleFilm(
  askId: string,
  { deliveryId, name, type, sizeBytes }: NonNullable<World['st']['arrived']>,
): Promise<ReceivedFile> {
  const { assets } = await import('../samples/assets.ts');
  // The film played is the small sample, while sizeBytes stays what the delivery said. The two
  // needn't agree.
  const answer = await fetch(assets['ph-film.mp4']!);
  const film = new Blob([await answer.blob()], { type: 'video/mp4' });
  return {
    deliveryId,
    askId,
    name,
    type,
    sizeBytes,
    savedPath: null,
    receivedAt: new Date().toISOString(),
    url: URL.createObjectURL(film),
    canOpen: true,
    bytes: async () => new Uint8Array(await film.arrayBuffer()),
  };
}

/**
 * Lists every part as there and the whole as sealed, even for a file on its way: the waiting is
 * done in partsOf, part by part.
 */
function stateOf(
  world: World,
  { id: askId }: TeammateAsk,
  { id: targetId, ownerId }: TeammateTarget,
  {
    deliveryId,
    cipher: { length },
    keys,
  }: Pick<DeliveryState, 'keys'> & { deliveryId: string; cipher: Uint8Array },
): DeliveryState {
  // Must count with the same partSize as partsOf, or parts would be asked for that the slices
  // there don't match.
  const parts = Math.ceil(length / partSize(length));
  return {
    parts,
    have: Array.from({ length: parts }, (_, part) => part),
    sealed: true,
    paused: false,
    sizeBytes: length,
    fetched: false,
    askId,
    targetId,
    ownerId,
    fromDeviceId: world.senders.get(deliveryId)!,
    toDeviceId: HERE,
    keys,
  };
}

/** Smaller than a service's: one sees a sample photo come, too. */
function partSize(length: number): number {
  // Gives about twelve steps unless the relay's size is smaller. If it isn't, 1,200 bytes make
  // parts of 100, twelve in all; 1,201 bytes make parts of 101, again twelve, with a shorter last
  // one.
  return Math.min(relayPartSize(length), Math.ceil(length / 12));
}

/** Of one that is on its way, each part comes in its time. */
function partsOf(
  world: World,
  cipher: Uint8Array<ArrayBuffer>,
  coming?: { from: number; until: number },
): FetchRaw {
  const size = partSize(cipher.length);
  const parts = Math.ceil(cipher.length / size);
  return async (path) => {
    const part = Number(/\/parts\/(\d+)/.exec(path)?.[1]);
    if (coming) {
      // Spreads the parts evenly, the last one at the very end: from 0 to 12,000 ms with twelve
      // parts, part 0 comes at 1,000 and part 11 at 12,000. For a moment already past, the wait is
      // 0.
      const at = coming.from + ((coming.until - coming.from) * (part + 1)) / parts;
      await world.wait(Math.max(0, at - world.now()));
    }
    // slice stops at the end of the bytes, so the last part may be shorter.
    return new Response(cipher.slice(part * size, (part + 1) * size));
  };
}

/** The first thread is drawn before the files of old ones are made. */
function idle(): Promise<void> {
  // Where the browser has no idle callback nothing is waited for. Elsewhere the timeout bounds the
  // wait at two seconds, however busy the page is.
  if (typeof requestIdleCallback === 'undefined') return Promise.resolve();
  return new Promise((resolve) => requestIdleCallback(() => resolve(), { timeout: 2000 }));
}
