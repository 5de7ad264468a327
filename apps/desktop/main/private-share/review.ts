// Looking at a copy that came back: what the share began with, what lies here now, and what the other person made of it.
// Taking it in writes only over what was looked at.
import type { ReadPackage } from '#shared/crypto/share/archive.ts';
import { markCarried } from '#shared/crypto/share/signed-comments.ts';
import { isHtmlName } from '#shared/files/drive-path.ts';
import { isInTrash } from '#shared/files/trash-wrapper.ts';
import type { ReviewData, ReviewDecision, ShareAnswer } from '#shared/shell/private-share.ts';
import { separateCopiedForms } from '../data/copied-forms.ts';
import { placeAfter } from '../workspace/moved-items.ts';
import { RevisionConflict } from '../workspace/write-fence.ts';
import { countNewAnswers, takeAnswers } from './answers-back.ts';
import { commentStates, hasUnsentComments } from './comment-states.ts';
import type { ShareContext } from './context.ts';
import { type KeptReply, readReply } from './kept-replies.ts';
import { asTheyMeanIt, meantPages } from './meant-pages.ts';
import { type PackedItem, packAgain, packForReview, sha256Of } from './pack-item.ts';
import { isSameFile } from './plain-page.ts';
import { landCopy, liveComments, quietly } from './private-copy.ts';
import { cameWithShare, holderOf, type PendingReply, type ShareRecord, type Version } from './records.ts';
import { renamedPages } from './renamed-pages.ts';
import { versionOf } from './sending.ts';
import { isShared, takeReply } from './take-reply.ts';
import { noteStrangers } from './written-by-others.ts';

export interface ReviewChoice {
  decision: ReviewDecision;
  /** Package path to the page as it is to become. */
  pages: Record<string, string>;
  takeFiles: string[];
}

/** The revisions of the files that a review has read, by share and package. */
export type SeenRevisions = Map<string, Map<string, string>>;

export async function reviewData(
  context: ShareContext,
  seen: SeenRevisions,
  shareId: string,
  packageId: string,
): Promise<ReviewData | null> {
  const { store } = context;
  const reply = await readReply(context, shareId, packageId);
  if (!reply) return null;
  const { record, pending, files: theirs } = reply;
  const revisions = new Map<string, string>();
  const renamed = renamedThere(reply);
  const { packed, meant } = await packAsMeant(context, reply, renamed);
  for (const rel of packed.places.values()) revisions.set(rel, (await store.revision(rel)) ?? '');
  seen.set(`${shareId}/${packageId}`, revisions);
  const nameThere = (path: string) => renamed.get(path) ?? path;
  const base = new Map([...reply.held].map(([path, bytes]) => [nameThere(path), bytes]));
  const mine = packed.entries.files;
  const paths = [...new Set([...theirs.keys(), ...mine.keys(), ...base.keys()])].filter(isHtmlName);
  const isAt = (path: string) => placeOf(record, packed.places, path, meant);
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
    base: Object.fromEntries(
      Object.entries(heldBy(record, pending)).map(([path, digest]) => [nameThere(path), digest]),
    ),
    mine: await comparedVersion(context, record, pending, packed),
    theirs: pending.files,
    newComments: await newComments(context, reply, isAt),
    newAnswers: await countNewAnswers(context, reply.answers, isAt),
  };
}

export async function applyReview(
  context: ShareContext,
  seen: SeenRevisions,
  shareId: string,
  packageId: string,
  choice: ReviewChoice,
): Promise<ShareAnswer> {
  const { records, store, time } = context;
  const movesSince = store.movesFromNow();
  const reply = await readReply(context, shareId, packageId);
  if (!reply) return { ok: false, error: 'changed' };
  const { record, pending } = reply;
  const tooLong = Object.values(choice.pages).some((html) => html.length >= PAGE_MAX);
  if (tooLong) return { ok: false, error: 'too-large' };
  if (choice.decision !== 'discard') {
    const { packed, meant } = await packAsMeant(context, reply, renamedThere(reply));
    let { places } = packed;
    if (choice.decision === 'accept') {
      const itemNow = () => placeAfter(record.itemRel, movesSince());
      const taken = await takePages(context, seen, reply, packed, choice, itemNow);
      if (!taken) return { ok: false, error: 'changed' };
      places = taken;
    }
    // What belongs to a page goes where that is by now.
    await store.followed(record.itemRel);
    const isAt = (path: string) => {
      const place = placeOf(record, places, path, meant);
      return place && placeAfter(place, movesSince());
    };
    if (choice.decision === 'accept') await takeComments(context, reply, isAt);
    await takeAnswers(context, reply.answers, isAt);
    if (choice.decision === 'copy') await keepCopy(context, reply);
  }
  const isOwners = record.side === 'received' && pending.from.userId === record.owner.userId;
  const standing = isOwners ? takenVersion : knownComments;
  await records.lockedAtItem(shareId, async (now) => {
    if (!now) return;
    await records.save({
      ...now,
      ...(choice.decision === 'accept' ? await standing(context, now, reply) : {}),
      pendingReplies: now.pendingReplies?.filter((one) => one.packageId !== packageId) ?? [],
      updatedAt: time(),
    });
  });
  await records.removeFiles(shareId, ['replies', packageId]);
  seen.delete(`${shareId}/${packageId}`);
  return { ok: true };
}

/** Answers where the pages of the package lie by then; null where something has changed since it was looked at. */
async function takePages(
  { store }: ShareContext,
  seen: SeenRevisions,
  { record, pending, files: came }: KeptReply,
  packed: PackedItem,
  { pages, takeFiles }: ReviewChoice,
  itemNow: () => string,
): Promise<PackedItem['places'] | null> {
  const revisions = seen.get(`${record.shareId}/${pending.packageId}`);
  if (!revisions) return null;
  const chosen = takeFiles.flatMap((path) => packed.places.get(path) ?? []);
  for (const rel of new Set([...[...revisions.keys()].filter(isHtmlName), ...chosen])) {
    const revision = (await store.revision(rel)) ?? '';
    if (revision !== (revisions.get(rel) ?? '')) return null;
  }
  if (pending.role !== 'edit') return packed.places;
  const files = new Map([...came].filter(([path]) => takeFiles.includes(path)));
  const base = sharedWith(record, pending);
  const reply = { packed, itemRel: record.itemRel, itemNow, base, theirs: pending.files, files, revisions };
  try {
    return await takeReply(store, reply, pages, takeFiles);
  } catch (error) {
    if (error instanceof RevisionConflict) return null;
    throw error;
  }
}

/** The version that the other person has worked on. */
function heldBy({ base, bases }: ShareRecord, { from }: PendingReply): Version {
  return bases?.[holderOf(from)] ?? base;
}

/** Of that version, what was really sent: which one it was, the reply itself has said. */
function sharedWith(record: ShareRecord, pending: PendingReply): Version {
  const held = Object.entries(heldBy(record, pending));
  return Object.fromEntries(held.filter(([path]) => Object.hasOwn(record.base, path)));
}

/** What is here, as files are compared: without what the reply can't replace or throw away. */
async function comparedVersion(
  context: ShareContext,
  record: ShareRecord,
  pending: PendingReply,
  packed: PackedItem,
): Promise<Version> {
  const { itemRel } = record;
  const base = sharedWith(record, pending);
  const { files: theirs } = pending;
  const entries = Object.entries(versionOf(packed)).filter(([path, digest]) => {
    if (!Object.hasOwn(theirs, path)) return isShared({ packed, itemRel, base }, path);
    return isHtmlName(path) || Object.hasOwn(base, path) || theirs[path] === digest;
  });
  const compared: Version = Object.fromEntries(entries);
  // What was said about a page here would be thrown away with it.
  for (const path of Object.keys(compared).filter((path) => isHtmlName(path) && !Object.hasOwn(theirs, path)))
    if (await hasUnsentComments(context, record, packed.places.get(path)!)) compared[path] = '';
  return compared;
}

/** How many comments came that the page here lacks, or has in an older state. */
export async function newComments(
  context: ShareContext,
  { record, pending, comments }: KeptReply,
  placeOf: (path: string) => string | null,
): Promise<number> {
  let count = 0;
  for (const [path, set] of comments) {
    const rel = placeOf(path);
    // The page was thrown away here, and doesn't come again.
    if ((!rel || isInTrash(rel)) && heldBy(record, pending)[path] === pending.files[path]) continue;
    const own = rel ? (await context.comments.read(rel)).comments : {};
    count += liveComments(set).filter(({ id, rev }) => {
      const kept = typeof id === 'string' && Object.hasOwn(own, id) ? own[id] : undefined;
      return !kept || (typeof rev === 'number' && rev > kept.rev);
    }).length;
  }
  return count;
}

/** Pages of a shared folder that whoever has sent it has renamed. Here they keep their names: one of them may be open. */
function renamedThere({ record, pending, files, held }: KeptReply): ReadonlyMap<string, string> {
  const gone = Object.keys(heldBy(record, pending)).filter((path) => !Object.hasOwn(pending.files, path));
  if (isHtmlName(record.itemRel) || !gone.some(isHtmlName)) return new Map();
  return renamedPages(gone, held, files);
}

/** Longer pages can't be opened either. */
export const PAGE_MAX = 8_000_000;

/** Where a page lies that has come back: also one that has left the item since it was shared. */
function placeOf(
  { movedPages }: ShareRecord,
  places: PackedItem['places'],
  path: string,
  meant: ReadonlyMap<string, string>,
): string | null {
  return meant.get(path) ?? places.get(path) ?? movedPages?.[path] ?? null;
}

/** The item as it is here, to be compared with what came, and where the pages lie whose names others have by now. */
async function packAsMeant(
  context: ShareContext,
  { record, pending, held: files }: KeptReply,
  renamed: ReadonlyMap<string, string>,
): Promise<{ packed: PackedItem; meant: ReadonlyMap<string, string> }> {
  const packed = await packForReview(context, record, pending.files, renamed);
  const version = heldBy(record, pending);
  const meant = await meantPages(context, record, { version, files }, packed);
  return { packed: meant.size ? asTheyMeanIt(packed, meant, [version, pending.files]) : packed, meant };
}

/** `placeOf` tells where each page lies by now, also one that has just come. */
async function takeComments(
  { comments }: ShareContext,
  { pending, comments: sets }: KeptReply,
  placeOf: (path: string) => string | null,
): Promise<void> {
  const carrier = { id: pending.from.userId, name: pending.from.name };
  for (const [path, sent] of sets) {
    const rel = placeOf(path);
    const set = Object(sent) as Parameters<typeof markCarried>[0];
    if (rel && set.v === 1) await quietly(() => comments.mergeIn(rel, markCarried(set, carrier)));
  }
}

async function keepCopy(
  context: ShareContext,
  { record, pending, files, comments: sets }: KeptReply,
): Promise<void> {
  const comments = new Map(
    [...sets].map(([path, set]) => [path, new TextEncoder().encode(JSON.stringify(set))]),
  );
  const { userId, name } = pending.from;
  const kept = {
    manifest: { sender: { userId, name } },
    entries: { files, comments, forms: new Map(), answers: new Map() },
  } as unknown as ReadPackage;
  const { copyRel } = await landCopy(context, kept, name, record.title);
  // It still has the keys of the page that it was made of.
  await quietly(() => separateCopiedForms(context.store, context.datasets, copyRel));
  const sent = record.side === 'sent' ? [record.base, ...Object.values(record.bases ?? {})] : [];
  const own = new Set(sent.flatMap((version) => Object.values(version)));
  const theirs = [...files.keys()].filter((path) => isHtmlName(path) && !own.has(pending.files[path]!));
  const pages = theirs.map((path) => `${copyRel}/${path}`);
  await quietly(() => noteStrangers(context.store, pages, copyRel));
}

/**
 * A received copy that has taken the owner's version in stands on that version from now on. Where the person's own work
 * remained, or they have thrown something away, the next version is looked at again.
 */
async function takenVersion(
  context: ShareContext,
  record: ShareRecord,
  { pending, files, comments }: KeptReply,
): Promise<Partial<ShareRecord>> {
  const { records, store } = context;
  const { shareId, itemRel } = record;
  await records.replaceFiles(shareId, ['base'], files);
  // Before they are compared: whoever goes on with one meanwhile has changed it.
  const digests = new Map<string, string>();
  for (const path of files.keys()) {
    const here = await store.readBytes(`${itemRel}/${path}`).catch(() => null);
    if (here) digests.set(path, sha256Of(here));
  }
  const packed = await packAgain(context, { ...record, base: pending.files });
  const written: Version = {};
  for (const [path, bytes] of files) {
    const here = packed.entries.files.get(path);
    const isAtPlace = here !== undefined && packed.places.get(path) === `${itemRel}/${path}`;
    const isTheirs = isAtPlace && isSameFile(path, here, bytes);
    written[path] = (isTheirs && digests.get(path)) || '';
  }
  const base = { ...pending.files };
  // Nobody is asked about a file that they have thrown away: they don't know its new version.
  for (const path of Object.keys(base)) {
    if (isHtmlName(path) || packed.entries.files.has(path)) continue;
    base[path] = record.base[path] ?? base[path]!;
  }
  const said = commentStates(comments.values());
  return {
    base,
    written,
    earlier: cameWithShare(record),
    comments: { ...record.comments, ...said },
    versionAt: new Date(Number.parseInt(pending.packageId, 10)).toISOString(),
  };
}

/** What somebody has sent back is no news for them. Others haven't got it yet. */
function knownComments(_: ShareContext, record: ShareRecord, { comments }: KeptReply): Partial<ShareRecord> {
  if (!record.comments || record.recipients.length > 1) return {};
  return { comments: commentStates(comments.values()) };
}

function textOr(bytes: Uint8Array | undefined): string | null {
  return bytes ? new TextDecoder().decode(bytes) : null;
}
