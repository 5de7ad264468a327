// Whether a page of this computer holds what somebody else has written. Its scripts are then strangers', and what it says may be
// meant for them.
import { afterMove, isInside } from '#shared/files/drive-path.ts';
import { parentRel } from '#shared/files/local-key.ts';
import { type CameWith, type LocalStore, NOTHING_CAME } from '../workspace/local-store.ts';
import { keptCopies, statesOf } from './kept-copies.ts';
import { cameWithShare, type ShareRecord, ShareRecords } from './records.ts';

/** The folder in which copies land. It stays a stranger's, also when nothing is known of its share any more. */
export const COPIES = 'Private copies';

/** The item that a page of somebody else came with; null for the person's own. */
export async function itemReceivedAt(
  store: LocalStore,
  rel: string,
  known?: readonly ShareRecord[],
): Promise<string | null> {
  const shares = known ?? (await new ShareRecords(store).all());
  const received = shares.find(({ side, itemRel }) => side === 'received' && isInside(rel, itemRel));
  return received?.itemRel ?? (isInside(rel, COPIES) ? parentRel(rel) : null);
}

/**
 * It came from somebody, or others may change it and send it back. So did a copy of such a page, and one that was moved elsewhere, also
 * once the person has changed it.
 */
export async function isWrittenByOthers(store: LocalStore, rel: string): Promise<boolean> {
  // What tells so may still be on its way to where the page is now.
  const move = store.begunMoves.around(rel);
  const before = move && isInside(rel, move.to) ? [afterMove(rel, move.to, move.from)] : [];
  for (const place of [rel, ...before]) if (await isOthersAt(store, place)) return true;
  return false;
}

async function isOthersAt(store: LocalStore, rel: string): Promise<boolean> {
  if (isInside(rel, COPIES)) return true;
  const shares = await new ShareRecords(store).all();
  const isOthers = ({ itemRel, side, recipients, movedPages = {} }: ShareRecord) =>
    [itemRel, ...Object.values(movedPages)].some((place) => isInside(rel, place)) &&
    (side === 'received' || recipients.some(({ role }) => role === 'edit'));
  return shares.some(isOthers) || (await hasCome(store, rel));
}

/** Whether somebody has sent what the page says, or what it once said. */
async function hasCome(store: LocalStore, rel: string): Promise<boolean> {
  const cameWith = await cameByAnyRoad(store);
  if (cameWith === NOTHING_CAME) return false;
  return (await statesOf(store, rel, (digest) => cameWith(digest) !== null)).length > 0;
}

/**
 * Whether a page could be the one that lay elsewhere, and is gone there. What somebody has sent is none of the person's own, and within a
 * private copy none of another one.
 */
export async function mayHaveComeFrom(store: LocalStore, page: string, before: string): Promise<boolean> {
  const [received, item] = [await itemReceivedAt(store, page), await itemReceivedAt(store, before)];
  if (received !== null) return isInside(before, received);
  return !(await hasCome(store, page)) || item !== null || hasCome(store, before);
}

/** Tells, by its digest, whether a file came together with a page. That is for the page's scripts, too. */
export async function cameWithPage(store: LocalStore, page: string): Promise<(sha256: string) => boolean> {
  const cameWith = await cameByAnyRoad(store);
  if (cameWith === NOTHING_CAME) return () => false;
  const states = await statesOf(store, page, (digest) => cameWith(digest) !== null);
  return (sha256) => states.some((state) => cameWith(state)?.(sha256) === true);
}

/** A page may have been moved out of the private copy that it came in. */
export async function cameByAnyRoad(store: LocalStore): Promise<CameWith> {
  const cameWith = await store.cameWith();
  const shares = (await new ShareRecords(store).all()).filter(({ side }) => side === 'received');
  const copies = [...shares.map(cameWithShare), ...(await keptCopies(store))].map(
    (digests) => new Set(digests),
  );
  if (copies.length === 0) return cameWith;
  return (sha256) => {
    const copy = copies.find((digests) => digests.has(sha256));
    return cameWith(sha256) ?? (copy ? (file) => copy.has(file) : null);
  };
}
