// Sharing an item with people, sending them its later versions, and taking it back. The service gets sealed bytes, and
// the key of each package sealed for every device that may open it.
import { createHash } from 'node:crypto';
import { bytesToB64 } from '#shared/crypto/base64.ts';
import { type DeviceSeals, sealFileKey } from '#shared/crypto/envelope.ts';
import { buildArchive } from '#shared/crypto/share/archive.ts';
import type { PackageKind, PackageManifest, ShareRole } from '#shared/crypto/share/manifest.ts';
import { sealPackage } from '#shared/crypto/share/open-package.ts';
import {
  type FoundPerson,
  type NewPackage,
  type NewShare,
  SHARE_ID_RE,
  SHARE_ROUTES,
  type ShareDevice,
  type ShareView,
} from '#shared/crypto/share/service-routes.ts';
import { signBytes } from '#shared/crypto/signatures.ts';
import { newFileKey } from '#shared/crypto/stream/stream-keys.ts';
import type { ShareAnswer, SharePreparation } from '#shared/shell/private-share.ts';
import { codeOf } from '../files/atomic-write.ts';
import { areSameComments, sentStates } from './comment-states.ts';
import { type ShareContext, shareView, short, trustedDevices } from './context.ts';
import { type PackedItem, type PackOptions, packAgain, packItem } from './pack-item.ts';
import type { ShareRecipient, ShareRecord, Version } from './records.ts';

/**
 * Both are left out by update, which sends neither a note nor a new choice about answers. The
 * manifest cuts the note to NOTE_MAX characters.
 */
export interface SendOptions {
  includeAnswers?: boolean;
  note?: string;
}

type Person = { email: string; role: ShareRole };

/**
 * Packs the item with the same isSent flag as send and then just counts, so that the numbers fit
 * what would go. It makes no share and uploads nothing itself.
 */
export async function prepare(
  context: ShareContext,
  item: string,
  options: PackOptions,
): Promise<Omit<SharePreparation, 'ok'>> {
  // isSent stands behind the spread options, so a caller can't switch it off.
  const packed = await packItem(context, item, { ...options, isSent: true });
  const { title, root, files, dependencies } = packed;
  const comments = Object.keys(sentStates(packed.entries.comments)).length;
  // Goes by the ending, in capitals or not: “A.HTM” is a page. A file with another ending is
  // counted in `files` alone.
  const named = (pattern: RegExp) => files.filter(({ path }) => pattern.test(path)).length;
  return {
    title,
    root,
    files: files.length,
    bytes: files.reduce((sum, { size }) => sum + size, 0),
    pages: named(/\.html?$/i),
    pictures: named(/\.(?:png|jpe?g|gif|webp|svg|avif)$/i),
    ...(comments > 0 && { comments }),
    dependencies,
  };
}

/** What the service knows of people, by their addresses. */
export async function lookup({ api }: ShareContext, emails: readonly string[]): Promise<FoundPerson[]> {
  const { status, body } = await api.json('POST', SHARE_ROUTES.lookup, { emails });
  // A refused lookup looks the same as one that finds nobody: send then has no userId for anyone
  // and treats them all as invited.
  return status < 300 && Array.isArray(body) ? (body as FoundPerson[]) : [];
}

/**
 * The order matters: pack, look the people up, see that somebody can be reached, make the share,
 * upload, and write the record last. Whatever fails before the share is made leaves none at the
 * service, and a record is written just for a package that has arrived.
 */
export async function send(
  context: ShareContext,
  item: string,
  people: readonly Person[],
  { includeAnswers = false, note }: SendOptions = {},
): Promise<ShareAnswer> {
  const { api, records, time, person } = context;
  // Taken before packing, because the person may rename something while the package is built and
  // uploaded. The moves since then are applied to the record once it is saved.
  const movesSince = context.store.movesFromNow();
  await context.ensureDevice();
  const packed = await packItem(context, item, { includeAnswers, isSent: true });
  const found = await lookup(
    context,
    people.map(({ email }) => email),
  );
  // Addresses are compared in lower case on both sides. Somebody without a userId isn't entered,
  // and so becomes a recipient without one, named by the address. That missing userId is what
  // marks a person as invited in the rest of this code.
  const known = new Map(found.filter(({ userId }) => userId).map((one) => [one.email.toLowerCase(), one]));
  const recipients = people.map(({ email, role }): ShareRecipient => {
    const one = known.get(email.toLowerCase());
    const userId = one?.userId ?? undefined;
    return { ...(userId ? { userId } : {}), email, name: one?.displayName ?? email, role };
  });
  if (!(await canReachSomebody(context, recipients, found))) return { ok: false, error: 'no-devices' };

  const wanted: NewShare = { people: people.map(({ email, role }) => ({ email, role })) };
  const made = await api.json('POST', SHARE_ROUTES.shares, wanted);
  const view = made.body as ShareView | null;
  // The id goes into the paths of later requests and names the record, so its form is checked
  // before anything uses it.
  if (made.status >= 300 || !view || !SHARE_ID_RE.test(view.id)) {
    return { ok: false, error: 'failed', detail: `share ${made.status}` };
  }
  // Path and digest of each file as the recipients get it. outdated, updateOne and reply measure
  // later changes against this.
  const base = versionOf(packed);
  const sent = await sendPackage(context, view, 'send', packed, recipients, { note });
  if (!sent.ok) {
    // Without its first package the share is of no use, so it is stopped again. If that fails too,
    // the error is dropped and the caller hears of the first one.
    await api.json('POST', SHARE_ROUTES.stop(view.id), {}).catch(() => null);
    return { ok: false, error: 'failed', detail: sent.detail };
  }
  const { id: userId, name } = person();
  // `versionAt` is the time in the package's manifest, not that of saving: the next update must be
  // later than it.
  const record: ShareRecord = {
    v: 1,
    shareId: view.id,
    side: 'sent',
    itemRel: item,
    root: packed.root,
    title: packed.title,
    owner: { userId, name },
    recipients,
    base,
    comments: sentStates(packed.entries.comments),
    packageKeys: { [sent.packageId]: sent.fileKey },
    versionAt: sent.createdAt,
    ...(includeAnswers ? { includeAnswers } : {}),
    createdAt: time(),
    updatedAt: time(),
  };
  await records.locked(view.id, () => records.save(record, packed.entries.files));
  // Needs the saved record, so it comes after the save.
  await records.follow(view.id, movesSince());
  await keepVersion(context, view.id, packed);
  return {
    ok: true,
    shareId: view.id,
    sentTo: recipients.filter((one) => one.userId).map((one) => one.name),
    invited: recipients.filter((one) => !one.userId).map((one) => one.email),
  };
}

/** Sends a received copy back to the person who shared it. */
export async function reply(
  context: ShareContext,
  item: string,
  { includeAnswers, note }: SendOptions = {},
): Promise<ShareAnswer> {
  const { records } = context;
  // An item may have been received and also shared on. Here the received side counts, and the
  // first such record is taken.
  const [known] = (await records.forItem(item)).filter(({ side }) => side === 'received');
  if (!known) return { ok: false, error: 'not-found' };
  // The owner may have stopped since the last contact, so the service is asked before anything is
  // packed.
  const record = await refreshStopped(context, known);
  if (record.stopped) return { ok: false, error: 'stopped' };
  if (record.myRole === 'view') return { ok: false, error: 'view-only' };
  const view = await shareView(context, record.shareId);
  if (!view) return { ok: false, error: 'failed', detail: 'share' };
  const packed = await packAgain(context, record, { isSent: true, includeAnswers });
  // The owner has a userId and so lands among the manifest's recipients, not among the invited.
  const owner: ShareRecipient = { ...record.owner, email: '', role: 'edit' };
  // What came with the share and is no longer packed. With a base of a.html and b.png and a
  // package of a.html alone, this is b.png.
  const removed = Object.keys(record.base).filter((path) => !packed.entries.files.has(path));
  // Without the members, sendPackage finds just the owner's devices to seal the key for. The other
  // recipients don't get a reply.
  const sent = await sendPackage(context, { ...view, members: [] }, 'reply', packed, [owner], {
    note,
    base: record.base,
    removed,
  });
  if (!sent.ok) return { ok: false, error: 'failed', detail: sent.detail };
  // Whoever has lost their computer gets it on the next one. What was sent back before is in it.
  const packageKeys = { [sent.packageId]: sent.fileKey };
  const comments = sentStates(packed.entries.comments);
  // The new key replaces the earlier ones, unlike in updateOne. `base` stays as it is, so the next
  // reply is again described against the version that was received.
  await records.change(record.shareId, (now) => ({ ...now, packageKeys, comments }));
  return { ok: true, shareId: record.shareId };
}

/**
 * One item may be in several shares, which are served one after the other. The first failure ends
 * the loop: shares before it have their new version already, those behind it don't. The answer
 * carries the id of the first share and the names from all of them.
 */
export async function update(context: ShareContext, item: string): Promise<ShareAnswer> {
  const live = (await context.records.forItem(item)).filter(({ side, stopped }) => side === 'sent' && !stopped);
  const [first] = live;
  if (!first) return { ok: false, error: 'not-found' };
  const sentTo: unknown[] = [];
  for (const record of live) {
    const answer = await updateOne(context, record);
    if (!answer.ok) return answer;
    sentTo.push(...(answer.sentTo as unknown[]));
  }
  return { ok: true, shareId: first.shareId, sentTo };
}

/**
 * Packs the item again and sends it to the recipients in the record. Until the upload has
 * succeeded the record isn't touched, so after a failure the next try still starts from the
 * version that the others have.
 */
export async function updateOne(context: ShareContext, record: ShareRecord): Promise<ShareAnswer> {
  const { records, time } = context;
  const view = await shareView(context, record.shareId);
  if (!view) return { ok: false, error: 'failed', detail: 'share' };
  const packed = await packAgain(context, record, { isSent: true });
  // `base` is the version sent last, from which the recipients' copies come. `after` keeps the new
  // manifest's time behind that version's even if the clock was set back.
  const sent = await sendPackage(context, view, 'update', packed, record.recipients, {
    base: record.base,
    after: record.versionAt ?? record.updatedAt,
  });
  if (!sent.ok) return { ok: false, error: 'failed', detail: sent.detail };
  await records.locked(record.shareId, async () => {
    // Packing and uploading take a while in which the record may have changed, for instance by a
    // rename. It is read again under the lock, and just the fields of the new version are laid
    // over it.
    const now = (await records.get(record.shareId)) ?? record;
    // Keys of earlier packages are kept beside the new one.
    const packageKeys = { ...now.packageKeys, [sent.packageId]: sent.fileKey };
    const version = {
      base: versionOf(packed),
      comments: sentStates(packed.entries.comments),
      root: packed.root,
      versionAt: sent.createdAt,
      movedPages: stillMoved(now.movedPages, record.movedPages, packed),
    };
    await records.save({ ...now, ...version, packageKeys, updatedAt: time() }, packed.entries.files);
  });
  await keepVersion(context, record.shareId, packed);
  return { ok: true, shareId: record.shareId, sentTo: record.recipients.map(({ name }) => name) };
}

/** A new page may have the name of one that was renamed before it was packed: from now on the others mean that one by it. */
function stillMoved(
  now: Record<string, string> = {},
  before: Record<string, string> = {},
  { places }: PackedItem,
): Record<string, string> {
  // Dropped if the move was there before packing and the package has that path at another place.
  // Say a.html had moved to b.html and a new a.html was packed as itself: the entry a.html →
  // b.html goes. A move made during the upload isn't in `before` and stays, as does one whose path
  // the package doesn't have.
  const isOthersNow = ([path, place]: [string, string]) =>
    before[path] === place && (places.get(path) ?? place) !== place;
  return Object.fromEntries(Object.entries(now).filter((moved) => !isOthersNow(moved)));
}

/**
 * Finds out by packing the item afresh and comparing it with what was sent last, so it costs as
 * much as packing does. Received and stopped shares have nothing to send and answer false at once.
 */
export async function outdated(context: ShareContext, record: ShareRecord): Promise<boolean> {
  if (record.side === 'received' || record.stopped) return false;
  try {
    const packed = await packAgain(context, record, { isSent: true });
    const { files } = packed;
    // The next check walks the files of today and would miss one that is gone. With equal counts
    // and each path of today matching its digest, the two sets are the same.
    if (files.length !== Object.keys(record.base).length) return true;
    if (files.some(({ path, sha256 }) => record.base[path] !== sha256)) return true;
    // A record in which no comments are noted isn't outdated on their account.
    return (
      record.comments !== undefined && !areSameComments(record.comments, sentStates(packed.entries.comments))
    );
  } catch (error) {
    // Whoever then sends it is told why it can't travel any more.
    return codeOf(error) === 'too-large';
  }
}

/** The recipients keep their copies. */
export async function stop(context: ShareContext, item: string): Promise<{ ok: boolean }> {
  const { api, records, time, log } = context;
  const live = (await records.forItem(item)).filter(({ side, stopped }) => side === 'sent' && !stopped);
  for (const { shareId } of live) {
    // The service comes first: if it refuses, the record still says that the share is live and
    // stopping can be tried again. Shares stopped earlier in the loop stay so, and the next try
    // passes over them.
    if ((await api.json('POST', SHARE_ROUTES.stop(shareId), {})).status >= 300) return { ok: false };
    await records.change(shareId, (record) => ({
      ...record,
      stopped: true,
      pendingReplies: [],
      updatedAt: time(),
    }));
    // The list of pending replies has just been emptied, so their files go as well.
    await records.removeFiles(shareId, ['replies']);
    log(`[private-share] stopped share=${short(shareId)}`);
  }
  // With no live share there was nothing to stop, and the answer isn't ok.
  return { ok: live.length > 0 };
}

/** Learns whether the owner has stopped sharing; waits a few seconds at most. */
export async function refreshStopped(context: ShareContext, record: ShareRecord): Promise<ShareRecord> {
  if (record.side !== 'received' || record.stopped) return record;
  // unref keeps this timer from holding up the end of the process.
  const late = new Promise<null>((resolve) => setTimeout(resolve, STOPPED_MS, null).unref());
  // No answer in time and a failed request both give null. The record is then returned unchanged,
  // so being offline doesn't make a share look stopped.
  const view = await Promise.race([shareView(context, record.shareId).catch(() => null), late]);
  if (!view?.stopped) return record;
  return (await context.records.change(record.shareId, (now) => ({ ...now, stopped: true }))) ?? record;
}

/** Makes sure that the devices of a share's members are known by the keys that they have now. */
export async function pinMembers(context: ShareContext, shareId: string, me: string): Promise<void> {
  // If the service can't be asked, the pins stay as they are.
  const view = await shareView(context, shareId).catch(() => null);
  if (!view) return;
  let count = 0;
  for (const { userId, devices } of [view.owner, ...view.members]) {
    if (userId === me) continue;
    for (const device of devices ?? []) {
      // check answers in words, and those for a device not known before begin with “new”. Just
      // these are counted, and without any of them pinsChanged isn't called.
      if ((await context.pins().check(userId, device)).startsWith('new')) count++;
    }
  }
  if (!count) return;
  context.log(`[private-share] pinned ${count} member device(s) share=${short(shareId)}`);
  context.pinsChanged();
}

/** Invited people who have signed up since are named from now on. */
export async function learnInvitees(context: ShareContext): Promise<void> {
  const { records, time } = context;
  for (const { shareId, side, stopped, recipients } of await records.all()) {
    // Passes over shares that have nobody left to learn about, which spares a request to the
    // service.
    if (side !== 'sent' || stopped || recipients.every(({ userId }) => userId)) continue;
    const view = await shareView(context, shareId).catch(() => null);
    // Without a view the map is empty, and then nobody is renamed below.
    const joined = new Map(
      view?.members.flatMap((member) => (member.invitedEmail ? [[member.invitedEmail, member]] : [])),
    );
    // Works on the record as it is at the time of the change, not on the one from the loop, which
    // may have aged during the request.
    await records.change(shareId, (record) => {
      const named = record.recipients.map((one): ShareRecipient => {
        const member = one.userId ? undefined : joined.get(one.email.toLowerCase());
        return member ? { ...one, userId: member.userId, name: member.displayName || one.name } : one;
      });
      // Those who stay as they were are the same objects, so comparing by identity finds out
      // whether somebody was named. If nobody was, null is returned instead of a record with a new
      // updatedAt.
      const isNew = named.some((one, index) => one !== record.recipients[index]);
      return isNew ? { ...record, recipients: named, updatedAt: time() } : null;
    });
  }
}

/**
 * What differs between first sending, update and reply: a first package has just a note, an update
 * gives `base` and `after`, a reply `base` and `removed`.
 */
interface PackageMore {
  note?: string;
  base?: Version;
  removed?: string[];
  /** When the version before was made: whoever has that takes no earlier one. */
  after?: string;
}

/**
 * Describes a package; sendPackage puts this into the archive and signs it. Without a `base` the
 * package's own files are the base, as in a first sending. Times are compared as text, so `after`
 * and time() need the same ISO form. If `after` is 10:00:00.000 and the clock says 09:59,
 * createdAt becomes 10:00:00.001.
 */
export function manifest(
  { person, keys, time }: ShareContext,
  shareId: string,
  kind: PackageKind,
  { title, root, files, dependencies }: PackedItem,
  people: readonly ShareRecipient[],
  { note, base, removed, after }: PackageMore = {},
): PackageManifest {
  const { id: userId, name } = person();
  const { signPublicKey: signKey, boxPublicKey: boxKey } = keys();
  // People without a userId are listed by address, in lower case, and are left out of
  // `recipients`, where a userId is needed.
  const invited = people
    .filter((one) => !one.userId)
    .map(({ email, role }) => ({ email: email.toLowerCase(), role }));
  return {
    v: 1,
    shareId,
    kind,
    title,
    root,
    sender: { userId, name, signKey, boxKey },
    recipients: people.flatMap((one) =>
      one.userId ? [{ userId: one.userId, name: one.name, role: one.role }] : [],
    ),
    ...(invited.length ? { invited } : {}),
    files,
    base: base ?? Object.fromEntries(files.map(({ path, sha256 }) => [path, sha256])),
    dependencies,
    ...(note ? { note: note.slice(0, NOTE_MAX) } : {}),
    ...(removed?.length ? { removed } : {}),
    // The clock may have been set back since.
    createdAt: after && after >= time() ? new Date(Date.parse(after) + 1).toISOString() : time(),
  };
}

/**
 * Takes two requests. The first announces size, digest and sealed keys and gets an id; the second
 * puts the bytes under that id. Both carry the headers of this device.
 */
export async function upload(
  { api, asDevice }: ShareContext,
  shareId: string,
  kind: PackageKind,
  cipher: Uint8Array<ArrayBuffer>,
  keys: DeviceSeals,
): Promise<{ ok: true; packageId: string } | { ok: false; detail: string }> {
  const device = await asDevice();
  const cipherSha256 = createHash('sha256').update(cipher).digest('hex');
  const body: NewPackage = { kind, sizeBytes: cipher.length, cipherSha256, keys };
  const made = await api.json('POST', SHARE_ROUTES.packages(shareId), body, device);
  // Object() turns a null body into an empty object, so that taking packageId out of it doesn't
  // throw.
  const { packageId } = Object(made.body) as { packageId?: unknown };
  if (made.status >= 300 || typeof packageId !== 'string' || !SHARE_ID_RE.test(packageId)) {
    return { ok: false, detail: `package ${made.status}` };
  }
  const type = { 'Content-Type': 'application/octet-stream' };
  const { status } = await api.bytes('PUT', SHARE_ROUTES.blob(packageId), cipher, { ...device, ...type });
  return status < 300 ? { ok: true, packageId } : { ok: false, detail: `upload ${status}` };
}

const NOTE_MAX = 500;
const STOPPED_MS = 3000;

/**
 * If a path came twice, the later digest would win.
 */
export function versionOf({ files }: Pick<PackedItem, 'files'>): Version {
  return Object.fromEntries(files.map(({ path, sha256 }) => [path, sha256]));
}

/**
 * `fileKey` is base64 text, ready for the record. `createdAt` is the manifest's own time.
 */
type Sent = { ok: true; packageId: string; fileKey: string; createdAt: string } | { ok: false; detail: string };

/**
 * Describes the item, signs it into an archive, seals that with a fresh key, seals the key for
 * each device and uploads both. send, reply and updateOne all go through here and save the
 * returned key themselves.
 */
async function sendPackage(
  context: ShareContext,
  view: ShareView,
  kind: PackageKind,
  packed: PackedItem,
  people: readonly ShareRecipient[],
  more: PackageMore,
): Promise<Sent> {
  const { keys, ensureDevice } = context;
  const here = await ensureDevice();
  const { boxSecretKey, signSecretKey } = keys();
  const described = manifest(context, view.id, kind, packed, people, more);
  const archive = await buildArchive(described, packed.entries, (bytes) => signBytes(signSecretKey, bytes));
  const fileKey = newFileKey();
  const cipher = sealPackage(fileKey, archive);
  const devices: ShareDevice[] = [];
  for (const { userId, devices: listed } of [view.owner, ...view.members]) {
    // The sender's other devices are meant too, if the view lists the sender. Members who aren't
    // among `people` get no key.
    const isMeant = userId === described.sender.userId || people.some((one) => one.userId === userId);
    if (isMeant) devices.push(...(await trustedDevices(context, userId, listed)));
  }
  // This device needs no sealed key, as the caller keeps the key in the record.
  const targets = devices.filter(({ id }) => id !== here).map(({ id, boxKey }) => ({ id, publicKey: boxKey }));
  const sent = await upload(context, view.id, kind, cipher, sealFileKey(boxSecretKey, targets, fileKey));
  // The text must be made before the bytes are overwritten in the next line, and the sealing above
  // must be done by then as well.
  const text = bytesToB64(fileKey);
  fileKey.fill(0);
  return sent.ok ? { ...sent, fileKey: text, createdAt: described.createdAt } : sent;
}

/** Nobody can be reached when all the devices that these people have are refused. */
async function canReachSomebody(
  context: ShareContext,
  recipients: readonly ShareRecipient[],
  found: readonly FoundPerson[],
): Promise<boolean> {
  // Somebody invited has no devices yet that could be refused, so the share may be made.
  if (recipients.some(({ userId }) => !userId)) return true;
  for (const { userId, devices } of found) {
    if (!userId) continue;
    // A person with an account but no device counts as reachable. With two devices, both refused,
    // they don't, and the search goes on with the next one.
    if (!devices.length || (await trustedDevices(context, userId, devices)).length) return true;
  }
  return false;
}

/** Every version that somebody may still hold, by the digests of its files: a later reply is compared with it. */
async function keepVersion({ records }: ShareContext, shareId: string, packed: PackedItem): Promise<void> {
  // Files of the same content share one digest and so one entry. A path without bytes in the
  // package is filtered out below, while an empty file stays, since an empty array is still
  // truthy.
  const byDigest = packed.files.map(({ path, sha256 }) => [sha256, packed.entries.files.get(path)] as const);
  await records.addFiles(
    shareId,
    ['versions'],
    new Map(byDigest.filter((one): one is [string, Uint8Array] => Boolean(one[1]))),
  );
}
