// Whether a page holds what somebody else has written. Its scripts are then strangers', and what it says may be meant for them. That is
// noted when the page comes, or when somebody else first writes in it, and so are the files that belong to it: those that came along, or that
// it has shown until then. The notes go wherever the page goes, and into all that is made of it. Nothing that stands in a page makes a file
// its own.
import { hash, randomUUID } from 'node:crypto';
import { afterMove, isInside } from '#shared/files/drive-path.ts';
import { parentRel } from '#shared/files/local-key.ts';
import { pagesIn } from '../workspace/carried-references.ts';
import type { LocalStore } from '../workspace/local-store.ts';
import { digestsOf } from './digests.ts';
import { firstSight, whatCame } from './first-sight.ts';
import { shownIn } from './named-files.ts';
import { type ShareRecord, ShareRecords } from './records.ts';

/** The folder in which copies land. It stays a stranger's, also when nothing is known of its share any more. */
export const COPIES = 'Private copies';

/** Of a page that has come as a file, such as out of a mail: anybody may have written its scripts. */
export const AS_A_FILE = 'file';
/** Of a page that somebody else has written, with a word that those have which came together. All other notes are digests of its files. */
const STRANGERS = 'from others ';

/** It came from somebody, or others may change it and send it back. `known`: the shares, where somebody has read them already. */
export async function isWrittenByOthers(
  store: LocalStore,
  rel: string,
  known?: readonly ShareRecord[],
): Promise<boolean> {
  const shares = known ?? (await new ShareRecords(store).all());
  const isOthersAt = async (place: string): Promise<boolean> => {
    const isOthers = ({ itemRel, side, recipients, movedPages = {} }: ShareRecord) =>
      [itemRel, ...Object.values(movedPages)].some((item) => isInside(place, item)) &&
      (side === 'received' || recipients.some(({ role }) => role === 'edit'));
    return isInside(place, COPIES) || shares.some(isOthers) || hasCome(store, place, shares);
  };
  // What tells so may still be on its way to where the page is now.
  const move = store.begunMoves.around(rel);
  const isLate = move && isInside(rel, move.to) && (await isOthersAt(afterMove(rel, move.to, move.from)));
  return isLate || isOthersAt(rel);
}

/** The item that a page of somebody else came with; null for the person's own. */
export function itemReceivedAt(shares: readonly ShareRecord[], rel: string): string | null {
  const received = shares.find(({ side, itemRel }) => side === 'received' && isInside(rel, itemRel));
  return received?.itemRel ?? (isInside(rel, COPIES) ? parentRel(rel) : null);
}

/** Whether somebody has sent the page, or the one that it was made of. */
export async function hasCome(
  store: LocalStore,
  page: string,
  shares?: readonly ShareRecord[],
): Promise<boolean> {
  return isStrangers(await originOf(store, page, shares));
}

/** What is noted of where the page came from. What has come as a file like any other is looked at here for the first time. */
export async function originOf(
  store: LocalStore,
  page: string,
  shares?: readonly ShareRecord[],
): Promise<string[]> {
  const noted = await store.versions.origin(page);
  if (isStrangers(noted)) return noted;
  const came = await firstSight(store, page, shares ?? (await new ShareRecords(store).all()));
  if (!came.length) return noted;
  await store.versions.noteOrigin(page, [newNote(), ...came]);
  return store.versions.origin(page);
}

/** These pages have come together from somebody else, with all that lies in `item`. */
export async function noteStrangers(store: LocalStore, pages: readonly string[], item?: string): Promise<void> {
  const note = newNote();
  // All of them first: a film takes long to be read.
  for (const page of pages) await store.versions.noteOrigin(page, [note]);
  if (item !== undefined) for (const page of pages) await noteShown(store, page, item);
}

/**
 * Somebody else is about to write in a page that stands here, or has it written by what they send: its scripts are theirs from then on. What
 * it has shown until now goes on showing. Of a file that they have just made, `isNew`, nobody has chosen what it shows.
 */
export async function noteOtherWriter(store: LocalStore, file: string, isNew = false): Promise<void> {
  // A script runs in each page that loads it, also in those that have only begun to since somebody else first wrote it.
  for (const page of SCRIPT.test(file) ? await pagesIn({ store, rel: '' }) : [])
    if ((await shownIn(store, page)).includes(file)) await noteOtherWriter(store, page);
  if (isStrangers(await originOf(store, file))) return;
  const shown = isNew ? [] : await digestsOf(store, await shownIn(store, file));
  await store.versions.noteOrigin(file, [newNote(), ...shown]);
}

const SCRIPT = /\.m?js$/i;

/** A page was written anew on its way here: whose it is, is known from what it said `before`. */
export async function noteIfCame(store: LocalStore, page: string, before: Uint8Array): Promise<void> {
  const digest = hash('sha256', before);
  const cameWith = await whatCame(store, await new ShareRecords(store).all());
  if (cameWith(digest)) await store.versions.noteOrigin(page, [newNote(), digest]);
}

const newNote = () => STRANGERS + randomUUID();
const isStrangers = (origin: readonly string[]) => origin.some((note) => note.startsWith(STRANGERS));

/** What the page shows of an item belongs to it. */
export async function noteShown(store: LocalStore, page: string, item: string): Promise<void> {
  const shown = await shownIn(store, page);
  await noteFiles(
    store,
    page,
    shown.filter((file) => isInside(file, item)),
  );
}

/** From now on these files belong to the page, wherever they are. Where it is the person's own, every file does. */
export async function noteFiles(store: LocalStore, page: string, files: readonly string[]): Promise<void> {
  await store.versions.noteOrigin(page, await digestsOf(store, files));
}

/** Whether two pages have come together. */
export async function cameTogether(store: LocalStore, page: string, other: string): Promise<boolean> {
  const origin = await originOf(store, page);
  return (await originOf(store, other)).some((note) => note.startsWith(STRANGERS) && origin.includes(note));
}

/**
 * Whether a page could be the one that lay elsewhere, and is gone there. What somebody has sent is none of the person's own, and within a
 * private copy none of another one.
 */
export async function mayHaveComeFrom(store: LocalStore, page: string, before: string): Promise<boolean> {
  const shares = await new ShareRecords(store).all();
  const received = itemReceivedAt(shares, page);
  if (received !== null) return isInside(before, received);
  if (!(await hasCome(store, page, shares))) return true;
  return itemReceivedAt(shares, before) !== null || hasCome(store, before, shares);
}
