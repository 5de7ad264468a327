// Which items have got another name or place, and when. The pages of now follow them; an earlier version of a page still names
// its pictures as they were called then, and is shown, and comes back, with where they are.
import { isUtf8 } from 'node:buffer';
import { readFile, stat } from 'node:fs/promises';
import { type PageReference, rewriteOutside } from '#shared/crypto/share/page-references.ts';
import { afterMove } from '#shared/files/drive-path.ts';
import { encodeMediaPath, mediaRawUrl } from '#shared/files/media-address.ts';
import { isInTrash } from '#shared/files/trash-wrapper.ts';
import { MEDIA_API_PATH, pageRelativeUrl, resolvePageRef } from '#shared/page/media-references.ts';
import { atomicWrite } from '../files/atomic-write.ts';
import { findInside } from '../files/inside-folder.ts';
import type { LocalStore } from './local-store.ts';

type PastMove = [time: number, from: string, to: string];

const FILE = 'past-moves.json';
/** The last ones. */
const MOST = 5000;

/** To be called when the pages of now follow the item: the versions that are kept until then don't. */
export function notePastMove(store: LocalStore, from: string, to: string): Promise<void> {
  return store.locked(`.${FILE}`, async () => {
    const moves = [...(await pastMoves(store)), [store.now(), from, to]];
    await atomicWrite(await store.appPath(FILE), JSON.stringify(moves.slice(-MOST)));
  });
}

/** The page at `rel` as it was kept at `time`. An address that leads nowhere any more gets the one that its file has now. */
export async function withPresentAddresses(
  store: LocalStore,
  rel: string,
  page: Uint8Array<ArrayBuffer>,
  time: number,
): Promise<Uint8Array<ArrayBuffer>> {
  const moves = [...(await pastMoves(store)).filter(([movedAt]) => movedAt >= time), ...openMoves(store)];
  // Others are old pages, which are left byte for byte as they are.
  if (!moves.length || !isUtf8(page)) return page;
  const relThen = moves.reduceRight((place, [, from, to]) => afterMove(place, to, from), rel);
  const newAddress = ({ url, rel: target }: PageReference): string | null => {
    const isWhole = url.includes(MEDIA_API_PATH);
    const here = isWhole ? store.keyOf(target) : resolvePageRef(store.keyOf(rel), url);
    const now = moves.reduce((place, [, from, to]) => afterMove(place, from, to), target);
    if ((here !== null && isThere(store, here)) || !isThere(store, store.keyOf(now))) return null;
    const address = isWhole
      ? mediaRawUrl(store.keyOf(now))
      : encodeMediaPath(pageRelativeUrl(store.keyOf(rel), store.keyOf(now)) ?? '');
    return address ? address + (/[?#].*$/s.exec(url)?.[0] ?? '') : null;
  };
  const html = Buffer.from(page).toString('utf8');
  const changed = rewriteOutside(html, relThen, '\0', newAddress, store.rules.slug);
  return changed === html ? page : Buffer.from(changed);
}

/** Those that the pages of now are still to follow, and whatever has moved since. They are noted afterwards. */
function openMoves({ movedItems }: LocalStore): PastMove[] {
  const first = movedItems.firstOpen;
  const moves = first === null ? [] : movedItems.from(first);
  // What is deleted leaves its address to whatever comes back.
  return moves.filter((move) => !move.some(isInTrash)).map(([from, to]) => [Infinity, from, to]);
}

/** As they were last read, with the time of their file: a folder's history asks once for each of its pages. */
const read = new WeakMap<LocalStore, { time: number; moves: PastMove[] }>();

async function pastMoves(store: LocalStore): Promise<PastMove[]> {
  try {
    const path = await store.appPath(FILE);
    const { mtimeMs: time } = await stat(path);
    const known = read.get(store);
    if (known?.time === time) return known.moves;
    const moves: unknown = JSON.parse(await readFile(path, 'utf8'));
    if (!Array.isArray(moves)) return [];
    read.set(store, { time, moves });
    return moves;
  } catch {
    return [];
  }
}

function isThere(store: LocalStore, key: string): boolean {
  try {
    return findInside(store.root, store.relOf(key)).facts !== null;
  } catch {
    return false;
  }
}
