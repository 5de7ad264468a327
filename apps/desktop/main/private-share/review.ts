// Looking at a copy that came back: what the share began with, what lies here now, and what the other person made of it.
// Taking it in writes only over what was looked at.
import type { ReadPackage } from '#shared/crypto/share/archive.ts';
import { resolvePackageUrls } from '#shared/crypto/share/package-addresses.ts';
import { safePackagePath } from '#shared/crypto/share/package-path.ts';
import { pageReferences, rewriteOutside } from '#shared/crypto/share/page-references.ts';
import { markCarried } from '#shared/crypto/share/signed-comments.ts';
import { isHtmlName } from '#shared/files/drive-path.ts';
import { encodeMediaPath, mediaRawUrl } from '#shared/files/media-address.ts';
import { pageRelativeUrl } from '#shared/page/media-references.ts';
import type { ReviewData, ReviewDecision, ShareAnswer } from '#shared/shell/private-share.ts';
import type { ShareContext } from './context.ts';
import { type PackedItem, packAgain } from './pack-item.ts';
import { copyFolderFor, landPackage, liveComments, quietly, readJson, writtenVersion } from './private-copy.ts';
import type { PendingReply, ShareRecord, Version } from './records.ts';
import { versionOf } from './sending.ts';

export interface ReviewChoice {
  decision: ReviewDecision;
  /** Package path to the page as it is to become. */
  pages: Record<string, string>;
  takeFiles: string[];
}

/** The revisions of the pages that a review has read, by share and package. */
export type SeenRevisions = Map<string, Map<string, string>>;

export async function reviewData(
  context: ShareContext,
  seen: SeenRevisions,
  shareId: string,
  packageId: string,
): Promise<ReviewData | null> {
  const { records, store } = context;
  const record = await records.get(shareId);
  const pending = record?.pendingReplies?.find((one) => one.packageId === packageId);
  if (!record || !pending) return null;
  const revisions = new Map<string, string>();
  const packed = await packAgain(context, record);
  for (const [path, rel] of packed.places) {
    if (isHtmlName(path)) revisions.set(rel, (await store.revision(rel)) ?? '');
  }
  seen.set(`${shareId}/${packageId}`, revisions);
  const base = await baseFilesFor(context, shareId, pending.from.userId);
  const theirs = await records.readFiles(shareId, ['replies', packageId, 'files'], Object.keys(pending.files));
  const mine = packed.entries.files;
  const paths = [...new Set([...theirs.keys(), ...mine.keys(), ...base.keys()])].filter(isHtmlName);
  return {
    role: pending.role,
    from: pending.from.name,
    ...(pending.note ? { note: pending.note } : {}),
    pages: paths.map((path) => ({
      path,
      base: textOr(base.get(path)),
      mine: textOr(mine.get(path)),
      theirs: textOr(theirs.get(path)),
    })),
    base: record.bases?.[pending.from.userId] ?? record.base,
    mine: versionOf(packed),
    theirs: pending.files,
    newComments: await newComments(context, record, pending, (path) => packed.places.get(path) ?? null),
  };
}

export async function applyReview(
  context: ShareContext,
  seen: SeenRevisions,
  shareId: string,
  packageId: string,
  choice: ReviewChoice,
): Promise<ShareAnswer> {
  const { records, time } = context;
  const record = await records.get(shareId);
  const pending = record?.pendingReplies?.find((one) => one.packageId === packageId);
  if (!record || !pending) return { ok: false, error: 'not-found' };
  const tooLong = Object.values(choice.pages).some((html) => html.length >= PAGE_MAX);
  if (tooLong) return { ok: false, error: 'too-large' };
  if (choice.decision === 'accept') {
    const revisions = seen.get(`${shareId}/${packageId}`);
    if (!revisions) return { ok: false, error: 'changed' };
    const packed = await packAgain(context, record);
    for (const [rel, revision] of revisions) {
      if (((await context.store.revision(rel)) ?? '') !== revision) return { ok: false, error: 'changed' };
    }
    if (pending.role === 'edit') {
      await takeFiles(context, record, pending, packed, choice.takeFiles);
      await takePages(context, pending, packed, choice.pages, revisions);
    }
    await takeComments(context, record, pending, packed);
  } else if (choice.decision === 'copy') {
    await keepCopy(context, record, pending);
  }
  await records.change(shareId, async (now) => ({
    ...now,
    ...(record.side === 'received' && choice.decision === 'accept'
      ? await takenVersion(context, now, pending)
      : {}),
    pendingReplies: now.pendingReplies?.filter((one) => one.packageId !== packageId) ?? [],
    updatedAt: time(),
  }));
  await records.removeFiles(shareId, ['replies', packageId]);
  seen.delete(`${shareId}/${packageId}`);
  return { ok: true };
}

/** How many comments came that the page here lacks, or has in an older state. */
export async function newComments(
  context: ShareContext,
  { shareId }: ShareRecord,
  pending: PendingReply,
  placeOf: (path: string) => string | null,
): Promise<number> {
  let count = 0;
  for (const [path, set] of await commentSets(context, shareId, pending)) {
    const rel = placeOf(path);
    const own = rel ? (await context.comments.read(rel)).comments : {};
    count += liveComments(set).filter(({ id, rev }) => {
      const kept = typeof id === 'string' && Object.hasOwn(own, id) ? own[id] : undefined;
      return !kept || Number(rev) > kept.rev;
    }).length;
  }
  return count;
}

export async function baseFilesFor(
  { records }: ShareContext,
  shareId: string,
  userId: string,
): Promise<Map<string, Uint8Array>> {
  const held = (await records.get(shareId))?.bases?.[userId];
  return held ? records.readFiles(shareId, ['bases', userId], Object.keys(held)) : records.baseFiles(shareId);
}

/** Longer pages can't be opened either. */
export const PAGE_MAX = 8_000_000;

/** Where a file of the package lies in this workspace, or will. */
function placeIn({ places, folder }: PackedItem, path: string): string {
  return places.get(path) ?? (folder ? `${folder}/${path}` : path);
}

async function takePages(
  context: ShareContext,
  pending: PendingReply,
  packed: PackedItem,
  pages: Record<string, string>,
  revisions: ReadonlyMap<string, string>,
): Promise<void> {
  const { store } = context;
  for (const [path, merged] of Object.entries(pages)) {
    if (!safePackagePath(path) || !isHtmlName(path)) continue;
    const rel = placeIn(packed, path);
    const current = packed.places.has(path) ? await store.read(rel) : '';
    const addressOf = (file: string): string | null => {
      if (!safePackagePath(file)) return null;
      const key = store.keyOf(placeIn(packed, file));
      const relative = pageRelativeUrl(store.keyOf(rel), key);
      return relative === null ? mediaRawUrl(key) : encodeMediaPath(relative);
    };
    const isThere = (file: string) => packed.places.has(file) || Object.hasOwn(pending.files, file);
    const html = resolvePackageUrls(merged, addressOf, isThere);
    await store.write(rel, withoutStrangers(html, current, rel, packed.folder), revisions.get(rel) ?? '');
  }
}

/** A page that comes back may name no file of this computer that it didn't name before. */
function withoutStrangers(html: string, current: string, rel: string, folder: string): string {
  const known = new Set(pageReferences(current, rel).map((reference) => reference.rel));
  return rewriteOutside(html, rel, folder, (reference) => (known.has(reference.rel) ? null : ''));
}

async function takeFiles(
  context: ShareContext,
  record: ShareRecord,
  pending: PendingReply,
  packed: PackedItem,
  paths: readonly string[],
): Promise<void> {
  const { records, store } = context;
  const files = await records.readFiles(record.shareId, ['replies', pending.packageId, 'files'], paths);
  for (const path of paths.filter(safePackagePath)) {
    const rel = placeIn(packed, path);
    const bytes = files.get(path);
    if (bytes && !isHtmlName(path)) await store.write(rel, bytes);
    else if (!Object.hasOwn(pending.files, path) && packed.places.has(path)) await store.trash(rel);
  }
}

async function takeComments(
  context: ShareContext,
  record: ShareRecord,
  pending: PendingReply,
  packed: PackedItem,
): Promise<void> {
  const carrier = { id: pending.from.userId, name: pending.from.name };
  for (const [path, set] of await commentSets(context, record.shareId, pending)) {
    const rel = packed.places.get(path);
    const comments = Object(set) as Parameters<typeof markCarried>[0];
    if (rel && comments.v === 1)
      await quietly(() => context.comments.mergeIn(rel, markCarried(comments, carrier)));
  }
}

async function keepCopy(context: ShareContext, record: ShareRecord, pending: PendingReply): Promise<void> {
  const { records, store } = context;
  const place = ['replies', pending.packageId];
  const files = await records.readFiles(record.shareId, [...place, 'files'], Object.keys(pending.files));
  const comments = new Map(
    [...(await commentSets(context, record.shareId, pending))].map(([path, set]) => [
      path,
      new TextEncoder().encode(JSON.stringify(set)),
    ]),
  );
  const { userId, name } = pending.from;
  const kept = {
    manifest: { sender: { userId, name } },
    entries: { files, comments, forms: new Map(), answers: new Map() },
  } as unknown as ReadPackage;
  await landPackage(context, kept, await copyFolderFor(store, name, record.title));
}

/** A received copy that has taken the owner's version in stands on that version from now on. */
async function takenVersion(
  { records, store }: ShareContext,
  record: ShareRecord,
  pending: PendingReply,
): Promise<Partial<ShareRecord>> {
  const files = await records.readFiles(
    record.shareId,
    ['replies', pending.packageId, 'files'],
    Object.keys(pending.files),
  );
  await records.replaceFiles(record.shareId, ['base'], files);
  const there = [];
  const elsewhere: Version = {};
  for (const path of Object.keys(pending.files)) {
    if (await store.exists(`${record.itemRel}/${path}`)) there.push({ path, size: 0, sha256: '' });
    // Under another name by now, it is no place for the next version: that is looked at again.
    else if (isHtmlName(path)) elsewhere[path] = '';
  }
  return {
    base: pending.files,
    written: { ...elsewhere, ...(await writtenVersion(store, record.itemRel, { files: there })) },
    versionAt: new Date(Number.parseInt(pending.packageId, 10)).toISOString(),
  };
}

/** Page to the comments that came with it. */
async function commentSets(
  { records }: ShareContext,
  shareId: string,
  { packageId, files }: PendingReply,
): Promise<Map<string, unknown>> {
  const pages = Object.keys(files).filter(isHtmlName);
  const sets = await records.readFiles(
    shareId,
    ['replies', packageId, 'comments'],
    pages.map((path) => `${path}.json`),
  );
  return new Map([...sets].map(([path, bytes]) => [path.slice(0, -'.json'.length), readJson(bytes)]));
}

function textOr(bytes: Uint8Array | undefined): string | null {
  return bytes ? new TextDecoder().decode(bytes) : null;
}
