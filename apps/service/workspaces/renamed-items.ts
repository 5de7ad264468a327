// Where the items of a workspace have gone. Whoever comes with an old address, after a while without a connection for
// example, is led to where its item is now.
import { afterMove, isInside } from '#shared/files/drive-path.ts';
import { isInTrash } from '#shared/files/trash-wrapper.ts';
import { seeingAll } from '../sharing/seen-store.ts';
import { keptRecord } from './kept-record.ts';
import { lastingIdOf, pathOfPageId, sinceOfPageId } from './page-id.ts';
import type { Workspace } from './sample-workspaces.ts';

/** So many moves are remembered. */
const MOST = 2000;
/** So often may the folders around an item have moved since somebody saw it. Each time takes a look at all moves since. */
const MOST_TRIES = 50;

/**
 * To be called when an item has moved, also into the trash and out of it: whatever gets its name then is another one. What lies in a
 * folder moves with it.
 */
export function rememberMove(workspace: Workspace, from: string, to: string): void {
  const moves = renamed.of(workspace);
  moves.push([from, to, Date.now()]);
  moves.splice(0, moves.length - MOST);
  renamed.keep(workspace);
}

/** The place of what was at this one when somebody last saw it. Whatever is there now counts first. */
export async function placeNow(workspace: Workspace, rel: string): Promise<string> {
  const { store } = workspace;
  if (await store.exists(rel)) return rel;
  const moves = renamed.of(workspace);
  let tries = 0;
  for (let last = moves.length - 1; last >= 0 && tries < MOST_TRIES; last--) {
    const [from] = moves[last]!;
    if (!isInside(rel, from)) continue;
    tries++;
    const now = moves.slice(last).reduce(follow, rel);
    if (await store.exists(now)) return isInTrash(now) ? rel : now;
    // Items that had the place before the last one are somebody else's. That of a folder's item may have left it before the folder went.
    if (from === rel) return rel;
  }
  return rel;
}

/** Where what was at this path last has gone, in the trash for what was deleted; null when nothing has left it. */
export function whereLastGone(workspace: Workspace, rel: string): string | null {
  const moves = renamed.of(workspace);
  const last = moves.findLastIndex(([from]) => from === rel);
  return last === -1 ? null : moves.slice(last).reduce(follow, rel);
}

/** Where in the trash the item lies that was at this path last, whichever folder around it was deleted or renamed; null elsewhere. */
export async function whereInTrash(workspace: Workspace, rel: string): Promise<string | null> {
  const { store } = workspace;
  const moves = renamed.of(workspace);
  let before = rel;
  for (let at = moves.length - 1; at >= 0; at--) {
    const [from, to] = moves[at]!;
    const now = (path: string) => moves.slice(at).reduce(follow, path);
    if (isInside(before, from)) {
      const place = now(before);
      if (await store.exists(place)) return isInTrash(place) ? place : null;
      // It may have left its folder before that went. Whatever had its own path earlier is another one.
      if (before === from || !(await store.exists(now(from)))) return null;
    } else before = follow(before, [to, from]);
  }
  return null;
}

/** The path by now of what was at this one at that time, whether or not it is there still; in the trash for what was deleted. */
export function placeSince(workspace: Workspace, rel: string, then: number): string {
  const since = renamed.of(workspace).filter(([, , time = 0]) => time >= then);
  return since.reduce(follow, rel);
}

/** A folder in the trash that wasn't deleted itself: it only says where the items in it come from. */
export function isOnlyAWay(workspace: Workspace, trashed: string): boolean {
  const inside = renamed.of(workspace).filter(([, to]) => isInside(to, trashed));
  return inside.length > 0 && inside.every(([, to]) => to !== trashed);
}

/** The id of the page that is at this place now. It leads to the page also when another one has its place. */
export function lastingIdAt(workspace: Workspace, rel: string): string {
  const left = renamed.of(workspace).findLast(([from]) => isInside(rel, from));
  return lastingIdOf(workspace.store.keyOf(rel), (left?.[2] ?? -1) + 1);
}

/** Where the page of an id is now; in the trash when it was deleted. Whether somebody may see it there is for the caller to ask. */
export async function placeOfPage(workspace: Workspace, id: unknown): Promise<string> {
  // Its old place may be somebody's private folder by now.
  const rel = seeingAll(() => workspace.store.relOf(pathOfPageId(id)));
  const since = sinceOfPageId(id);
  return since === null ? placeNow(workspace, rel) : placeSince(workspace, rel, since);
}

function follow(place: string, [from, to]: Move): string {
  return afterMove(place, from, to);
}

type Move = [from: string, to: string, time?: number];

const renamed = keptRecord<Move[]>('renamed-items.json', () => []);
