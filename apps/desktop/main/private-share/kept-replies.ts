// A version that somebody has sent and that waits to be looked at, kept beside its share.
import type { ReadPackage } from '#shared/crypto/share/archive.ts';
import type { PackageManifest, ShareRole } from '#shared/crypto/share/manifest.ts';
import { isHtmlName } from '#shared/files/drive-path.ts';
import { type ShareContext, short } from './context.ts';
import { baseOf, liveComments, readJson } from './private-copy.ts';
import {
  holderOf,
  type PendingReply,
  type Sender,
  type ShareRecord,
  type ShareRecords,
  type Version,
} from './records.ts';

/** What somebody has sent back, and the version that they have worked on. */
export interface KeptReply {
  record: ShareRecord;
  pending: PendingReply;
  files: ReadonlyMap<string, Uint8Array>;
  held: ReadonlyMap<string, Uint8Array>;
  /** Page to the comments that came with it, or from a phone for one that has another name by now. */
  comments: ReadonlyMap<string, unknown>;
  answers: ReadonlyMap<string, Uint8Array>;
}

/** All of it at once: their next one takes its place at any time. Null when that has happened. */
export function readReply(
  { records }: ShareContext,
  shareId: string,
  packageId: string,
): Promise<KeptReply | null> {
  return records.lockedAtItem(shareId, async (record) => {
    const pending = record?.pendingReplies?.find((one) => one.packageId === packageId);
    if (!record || !pending) return null;
    const read = (what: string, paths: readonly string[]) =>
      records.readFiles(shareId, ['replies', packageId, what], paths);
    const paths = Object.keys(pending.files);
    const pages = [...new Set([...paths, ...Object.keys(record.movedPages ?? {})])].filter(isHtmlName);
    const sets = await read(
      'comments',
      pages.map((path) => `${path}.json`),
    );
    return {
      record,
      pending,
      files: await read('files', paths),
      held: await baseFilesFor(records, record, holderOf(pending.from)),
      comments: new Map([...sets].map(([path, bytes]) => [path.slice(0, -'.json'.length), readJson(bytes)])),
      answers: await read(
        'answers',
        paths.map((path) => `${path}.json`),
      ),
    };
  });
}

function baseFilesFor(
  records: ShareRecords,
  { shareId, bases }: ShareRecord,
  holder: string,
): Promise<Map<string, Uint8Array>> {
  const held = bases?.[holder];
  return held ? records.readFiles(shareId, ['bases', holder], Object.keys(held)) : records.baseFiles(shareId);
}

/** The record's lock is held. */
export async function keepForReview(
  { records, time }: ShareContext,
  record: ShareRecord,
  { manifest, entries }: ReadPackage,
  packageId: string,
  from: Sender,
  role: ShareRole,
): Promise<PendingReply> {
  const { shareId } = record;
  await records.replaceFiles(shareId, ['replies', packageId, 'files'], entries.files);
  for (const what of ['comments', 'answers'] as const) {
    const kept = new Map([...entries[what]].map(([path, bytes]) => [`${path}.json`, bytes]));
    await records.replaceFiles(shareId, ['replies', packageId, what], kept);
  }
  const comments = [...entries.comments.values()].flatMap((bytes) => liveComments(readJson(bytes))).length;
  const at = time();
  const pending: PendingReply = {
    packageId,
    from,
    role,
    at,
    files: baseOf(manifest),
    removed: manifest.removed ?? [],
    comments,
    ...(manifest.note ? { note: manifest.note } : {}),
  };
  const earlier = record.pendingReplies ?? [];
  // What somebody did on their computer isn't in what they send from their phone.
  const isSameCopy = ({ from: before }: PendingReply) =>
    before.userId === from.userId && (!before.device || !from.device || before.device === from.device);
  const others = earlier.filter((one) => !isSameCopy(one));
  await records.save({ ...record, pendingReplies: [...others, pending], updatedAt: at });
  for (const gone of earlier.filter((one) => !others.includes(one) && one.packageId !== packageId)) {
    await records.removeFiles(shareId, ['replies', gone.packageId]);
  }
  return pending;
}

export function replyId({ now }: ShareContext, { createdAt, sender }: PackageManifest): string {
  const at = Date.parse(createdAt);
  return `${Number.isNaN(at) ? now() : at}-${short(sender.userId)}`;
}

/** Which of the versions that were sent the person has worked on: their word for it, as far as it was sent. */
export async function heldVersion(
  { records }: ShareContext,
  { shareId, side, base: last }: ShareRecord,
  from: Sender,
  { base }: PackageManifest,
): Promise<Version> {
  const kept = await records.readFiles(shareId, ['versions'], Object.values(base));
  // Only the computer that has sent them keeps them all.
  const here = side === 'received' ? await records.baseFiles(shareId) : null;
  const files = Object.entries(base).flatMap(([path, digest]) => {
    const bytes = kept.get(digest) ?? (last[path] === digest ? here?.get(path) : undefined);
    return bytes ? [[path, bytes] as const] : [];
  });
  await records.replaceFiles(shareId, ['bases', holderOf(from)], new Map(files));
  return Object.fromEntries(files.map(([path]) => [path, base[path]!]));
}
