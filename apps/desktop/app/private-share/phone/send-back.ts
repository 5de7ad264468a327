// Sends what was commented on this phone back to the copy's owner, and to nobody else. The pages go along as they came.

import { sha256Hex } from '#shared/crypto/digests.ts';
import { type DeviceSeals, sealForDevicesFromKey } from '#shared/crypto/envelope.ts';
import { buildArchive } from '#shared/crypto/share/archive.ts';
import type { PackageManifest } from '#shared/crypto/share/manifest.ts';
import { sealPackage } from '#shared/crypto/share/open-package.ts';
import { type NewPackage, SHARE_ROUTES, type ShareView } from '#shared/crypto/share/service-routes.ts';
import { newFileKey } from '#shared/crypto/stream/stream-keys.ts';
import { createLogger } from '../../core/log/logger.ts';
import { ApiError } from '../../core/service/api-client.ts';
import type { PhoneShareClient } from './client.ts';
import { changeCopy, loadCopy, type PhoneCopy } from './copies.ts';
import { unsentComments } from './phone-records.ts';

export type SentBack = { ok: true } | { ok: false; error: 'stopped' | 'failed' };

const NOTE_MAX = 500;
/**
 * The HTTP status for something no longer there. It is reported as `stopped`, just like the flag
 * in the share's view.
 */
const GONE = 410;

const log = createLogger('private-share');

export async function sendCommentsBack(
  client: PhoneShareClient,
  shareId: string,
  note: string,
): Promise<SentBack> {
  try {
    const copy = await loadCopy(client.me.id, shareId);
    // Somebody who may only view has nothing to return, so this ends before the service is asked.
    if (!copy || copy.myRole === 'view') return { ok: false, error: 'failed' };
    const view = await readShare(client, shareId);
    if (view.stopped) return { ok: false, error: 'stopped' };
    await send(client, copy, await ownersDevices(client, copy, view), note);
    // Counted from the copy as it was loaded before sending. A comment written during the upload
    // isn't in that copy, so it remains unsent and goes with the next reply.
    const sent = unsentComments(copy);
    // Adds to the list as it is now, and only after the upload. If sending throws, nothing is
    // marked and the next attempt still counts these comments.
    await changeCopy(client.me.id, shareId, (now) => ({ ...now, sent: [...now.sent, ...sent] }));
    return { ok: true };
  } catch (error) {
    if (error instanceof ApiError && error.status === GONE) return { ok: false, error: 'stopped' };
    log.warn('send back failed', error);
    return { ok: false, error: 'failed' };
  }
}

/** Learns the keys of the members' devices, and whether the owner has stopped sharing. */
export async function readShare(client: PhoneShareClient, shareId: string): Promise<ShareView> {
  const view = await client.json<ShareView>('GET', SHARE_ROUTES.share(shareId));
  for (const { userId, devices } of [view.owner, ...view.members]) {
    // The verdict isn't used here; the call is made so that the keys are remembered.
    // `ownersDevices` asks again and leaves out devices whose keys have changed.
    for (const device of devices) await client.pinCheck(userId, device);
  }
  if (view.stopped) await changeCopy(client.me.id, shareId, (now) => ({ ...now, stopped: true }));
  return view;
}

async function ownersDevices(client: PhoneShareClient, { owner }: PhoneCopy, view: ShareView) {
  const trusted: { id: string; publicKey: string }[] = [];
  // The owner in the service's view has to be the one recorded in the copy. Otherwise the list is
  // empty, and `send` stops for lack of devices.
  for (const device of view.owner.userId === owner.userId ? view.owner.devices : []) {
    if ((await client.pinCheck(owner.userId, device)) !== 'changed')
      trusted.push({ id: device.id, publicKey: device.boxKey });
  }
  return trusted;
}

/** An earlier reply that the owner hasn't looked at gives way to this one, so it holds every comment of this phone. */
async function send(
  client: PhoneShareClient,
  copy: PhoneCopy,
  devices: { id: string; publicKey: string }[],
  note: string,
): Promise<void> {
  const { shareId, cipher, envelope, senderDevice, mine, owner } = copy;
  // The phone keeps the package encrypted, so it is opened again here to get at the pages and at
  // the manifest that lists them with their digests.
  const received = await client.openParsed(cipher, envelope, senderDevice, shareId);
  const { boxKey, signKey, deviceKey, sign } = await client.keys();
  const { files, title, root } = received.manifest;
  const manifest: PackageManifest = {
    v: 1,
    shareId,
    kind: 'reply',
    title,
    root,
    sender: { userId: client.me.id, name: client.me.name, signKey, boxKey },
    recipients: [{ ...owner, role: 'edit' }],
    files,
    base: Object.fromEntries(files.map(({ path, sha256 }) => [path, sha256])),
    dependencies: [],
    ...(note.trim() ? { note: note.trim().slice(0, NOTE_MAX) } : {}),
    createdAt: new Date(client.now()).toISOString(),
  };
  // One JSON file for each page, made only from this phone's own comments. Those that came with
  // the package are not repeated.
  const sets = Object.entries(mine).map(
    ([page, set]) => [page, new TextEncoder().encode(JSON.stringify(set))] as const,
  );
  const entries = {
    files: received.entries.files,
    comments: new Map(sets),
    forms: new Map(),
    answers: new Map(),
  };
  const archive = await buildArchive(manifest, entries, (bytes) => sign(new Uint8Array(bytes)));
  const fileKey = newFileKey();
  let sealed: Uint8Array<ArrayBuffer>;
  let keys: DeviceSeals;
  // The file key is overwritten with zeros once the archive is sealed and the key is sealed for
  // the devices, also when one of these steps throws.
  try {
    sealed = sealPackage(fileKey, archive);
    keys = await sealForDevicesFromKey(deviceKey, devices, fileKey);
  } finally {
    fileKey.fill(0);
  }
  // Without a single seal nobody could open the reply, so this ends before anything reaches the
  // service. The caller reports it as `failed`.
  if (!Object.keys(keys).length) throw new Error('no-devices');
  const json: NewPackage = {
    kind: 'reply',
    sizeBytes: sealed.length,
    cipherSha256: sha256Hex(sealed),
    keys,
  };
  // The service first learns the size, the digest and the seals, and gives the id under which the
  // bytes are then uploaded. Size and digest are those of the sealed bytes, so sealing has to come
  // first.
  const made = await client.json<{ packageId: string }>('POST', SHARE_ROUTES.packages(shareId), {
    json,
    device: true,
  });
  await client.json('PUT', SHARE_ROUTES.blob(made.packageId), { bytes: sealed, device: true });
}
