// The owner's later versions. A copy that nobody has changed here takes a new version; one that was changed keeps what it
// is, and the new version waits to be looked at.
import type { ReadPackage } from '#shared/crypto/share/archive.ts';
import { safePackagePath } from '#shared/crypto/share/package-path.ts';
import { isHtmlName } from '#shared/files/drive-path.ts';
import type { LandedPackage } from '#shared/shell/private-share.ts';
import type { LocalStore } from '../workspace/local-store.ts';
import { replaceSeen } from '../workspace/replace-seen.ts';
import { hasUnsentComments, sentStates } from './comment-states.ts';
import { type ShareContext, short } from './context.ts';
import { keepForReview, replyId } from './kept-replies.ts';
import { packAgain, packForReview, sha256Of } from './pack-item.ts';
import { isSameFile } from './plain-page.ts';
import { baseOf, landAround, landFile, quietly } from './private-copy.ts';
import { cameWithShare, firstPageOf, type ShareRecord, type Version } from './records.ts';
import { renamedPages, replacedPages } from './renamed-pages.ts';
import { walkFiles } from './walk-files.ts';

export function landUpdate(
  context: ShareContext,
  received: ReadPackage,
  sender: { displayName: string },
): Promise<LandedPackage | null> {
  const { manifest, entries } = received;
  const { shareId, title } = manifest;
  const { records, store, time, log } = context;
  /** What of it lies here already, when it has to be begun anew. */
  const written: Version = {};
  return records.lockedAtItem(shareId, async (kept, stays) => {
    const isOwners = kept?.side === 'received' && kept.owner.userId === manifest.sender.userId;
    const isNewer = Date.parse(manifest.createdAt) > Date.parse(lastVersionAt(kept));
    if (!kept || !isOwners || !isNewer) {
      log(`[private-share] update ignored share=${short(shareId)}`);
      return null;
    }
    const record = { ...kept, written: { ...kept.written, ...written }, earlier: cameWithShare(kept) };
    const from = manifest.sender.name || sender.displayName;
    const landed = {
      shareId,
      kind: 'update' as const,
      from,
      title,
      copyRel: record.itemRel,
      page: firstPageOf(record.itemRel, manifest.root),
      files: entries.files.size,
    };
    const placeOf = (path: string) => `${record.itemRel}/${path}`;
    const gone = Object.keys(record.written).filter(
      (path) => !entries.files.has(path) && safePackagePath(path),
    );
    const paths = [...entries.files.keys()].filter(safePackagePath);
    const base = await records.baseFiles(shareId);
    // A new page may have the name of one that its owner has renamed.
    const replaced = replacedPages(base, entries.files);
    const renamed = renamedPages([...gone, ...replaced], base, entries.files);
    const thrownAway = gone.filter((path) => !renamed.has(path));
    let seen = await revisionsOf(store, [...paths, ...gone].map(placeOf));
    const isFree =
      ((await isUntouched(store, record, entries.files, renamed)) ||
        (await isThere(context, record, entries.files, renamed))) &&
      !(await hasLastWord(context, record, thrownAway));
    stays();
    if (!isFree) {
      const packageId = replyId(context, manifest);
      const person = { userId: manifest.sender.userId, name: from };
      const { comments } = await keepForReview(context, record, received, packageId, person, 'edit');
      // What comes first in the new version may not lie here yet, and what came first may have another name here.
      const { places, root } = await packForReview(context, record, {}, new Map());
      const page = places.get(manifest.root) ?? places.get(record.root) ?? places.get(root) ?? record.itemRel;
      return { ...landed, comments, page };
    }
    const { comments: said, datasets } = context;
    const swapped = replaced.filter((one) => renamed.has(one));
    for (const path of swapped) {
      await quietly(() => store.relocate(placeOf(path), placeOf(renamed.get(path)!)));
      renamed.delete(path);
    }
    // Whatever led to them leads to their new names by now.
    if (swapped.length) seen = await revisionsOf(store, [...seen.keys()]);
    for (const path of paths) {
      written[path] = await landFile(store, received, path, record.itemRel, async (place, content) => {
        stays();
        return replaceSeen(store, place, content, seen.get(place) ?? '');
      });
      // The one before has just been kept, and an edit keeps no second one so soon: this one shows what has come, and what the person adds.
      if (isHtmlName(path)) await quietly(() => keepAsItCame(store, placeOf(path)));
    }
    // What its forms have collected here is still the page's, and its form that comes now goes on with it.
    for (const [path, next] of renamed) await quietly(() => datasets.pageMoved(placeOf(path), placeOf(next)));
    const { comments } = await landAround(context, received, () => record.itemRel);
    for (const [path, next] of renamed) await quietly(() => said.copiedTo(said, placeOf(path), placeOf(next)));
    stays();
    for (const path of gone) {
      // Its person may just have gone on with it.
      if ((await store.revision(placeOf(path))) === seen.get(placeOf(path)))
        await quietly(() => store.trash(placeOf(path)));
    }
    const changed: ShareRecord = {
      ...record,
      root: manifest.root,
      base: baseOf(manifest),
      written: { ...written },
      versionAt: manifest.createdAt,
      comments: { ...record.comments, ...sentStates(entries.comments) },
      // Its owner's other computers hold what people have sent back, too.
      pendingReplies: record.pendingReplies?.filter(({ from }) => from.userId !== record.owner.userId) ?? [],
      updatedAt: time(),
    };
    await records.save(changed, entries.files);
    return { ...landed, comments };
  });
}

/** Each file with its revision, which is empty where there is none. */
async function revisionsOf(store: LocalStore, places: readonly string[]): Promise<Map<string, string>> {
  const revisions = new Map<string, string>();
  for (const place of places) revisions.set(place, (await store.revision(place).catch(() => null)) ?? '');
  return revisions;
}

/** A page that the new version leaves as it was is among its versions already. One that is new begins now. */
async function keepAsItCame(store: LocalStore, page: string): Promise<void> {
  const { versions } = store;
  const bytes = await store.readBytes(page);
  const last = (await versions.times(page)).at(-1);
  if (last !== undefined && (await versions.digest(page, last)) === sha256Of(bytes)) return;
  const now = store.now();
  await versions.keepAlways(page, bytes, now, now);
}

/** Whether the owner hasn't got yet what was said here about one of these pages. */
async function hasLastWord(
  context: ShareContext,
  record: ShareRecord,
  paths: readonly string[],
): Promise<boolean> {
  for (const path of paths.filter(isHtmlName))
    if (await hasUnsentComments(context, record, `${record.itemRel}/${path}`)) return true;
  return false;
}

/** The newest version of the owner's that has come, whether it lies here or waits. */
function lastVersionAt(record: ShareRecord | null): string {
  const waiting = (record?.pendingReplies ?? [])
    .filter(({ from }) => from.userId === record?.owner.userId)
    .map(({ packageId }) => Number.parseInt(packageId, 10));
  const at = Math.max(Date.parse(record?.versionAt ?? '') || 0, ...waiting);
  return new Date(at).toISOString();
}

/**
 * The owner has taken in what was changed here, and sends it back: all that the copy holds stands in the new version, and
 * nothing that was thrown away here.
 */
async function isThere(
  context: ShareContext,
  record: ShareRecord,
  files: ReadonlyMap<string, Uint8Array>,
  renamed: ReadonlyMap<string, string>,
): Promise<boolean> {
  const { entries, places } = await packAgain(context, record);
  const isBack = (path: string) => files.has(renamed.get(path) ?? path) && !entries.files.has(path);
  if (Object.keys(record.written ?? {}).some(isBack)) return false;
  return [...entries.files].every(([path, bytes]) => {
    const next = files.get(renamed.get(path) ?? path);
    return next && places.get(path) === `${record.itemRel}/${path}` && isSameFile(path, bytes, next);
  });
}

/**
 * Nothing here would be lost: the copy is as it was written, and no file of the person's own lies where the new version
 * goes. A copy that was thrown away holds nothing; so does one without a page, over which a version could wait.
 */
async function isUntouched(
  store: LocalStore,
  { itemRel, written = {} }: ShareRecord,
  files: ReadonlyMap<string, Uint8Array>,
  renamed: ReadonlyMap<string, string>,
): Promise<boolean> {
  if (!(await store.exists(itemRel))) return true;
  const hasPage = (await walkFiles(store, itemRel)).some(isHtmlName);
  for (const [path, digest] of Object.entries(written)) {
    const bytes = await store.readBytes(`${itemRel}/${path}`).catch(() => null);
    // Its owner has thrown it away, too.
    const isGone = !bytes && !files.has(renamed.get(path) ?? path);
    if (!isGone && (bytes ? sha256Of(bytes) !== digest : hasPage)) return false;
  }
  for (const [path, bytes] of files) {
    const place = `${itemRel}/${path}`;
    if (Object.hasOwn(written, path) || !safePackagePath(path) || !(await store.exists(place))) continue;
    const own = await store.readBytes(place).catch(() => null);
    if (!own || sha256Of(own) !== sha256Of(bytes)) return false;
  }
  return true;
}
