// Where the build writes that is under way, kept in the tab: the window may be loaded anew before the service has heard of it, or before
// its conversation has what it makes.
import { afterMove, isInside } from '#shared/files/drive-path.ts';
import { knownRuns } from '../../create/runs/read-runs.ts';
import { chatBuild } from '../creating/flow/chat-host.ts';
import { onPathMove } from '../files/path-moves.ts';
import type { BuildPlace } from './build-place.ts';
import { readWholePage } from './land-edit.ts';

interface ClaimedPlace extends Omit<BuildPlace, 'others'> {
  /** Where something was to be made, and what. */
  wish: string;
  /** The conversation that asked for it. */
  threadId?: string;
}

const KEY = 'lx_claimed_place';

onPathMove((from, to) => {
  const left = claimed();
  if (!left || !isInside(left.filePath, from)) return;
  const [folderPath, filePath] = [left.folderPath, left.filePath].map((path) => afterMove(path, from, to));
  put({ ...left, folderPath: folderPath!, filePath: filePath! });
});

export function keepClaimed(place: BuildPlace, folderPath: string, request: string): void {
  const { others: _, ...kept } = place;
  put({ ...kept, wish: wishOf(folderPath, request), threadId: chatBuild.get()?.request.threadId });
}

/** The build is over. */
export function endClaim(): void {
  put(null);
}

/** The page that was made for the same request before, when nothing has been written there and nobody is about to. */
export async function unbegunPlace(folderPath: string, request: string): Promise<BuildPlace | null> {
  const left = claimed();
  if (left?.wish !== wishOf(folderPath, request)) return null;
  const [page, runs] = await Promise.all([readWholePage(left.filePath), knownRuns()]);
  const isFree = page?.text === left.written && runs?.every(({ filePath }) => filePath !== left.filePath);
  const { wish: _, threadId: __, ...place } = left;
  return isFree ? place : null;
}

/** Whether a run writes there for this conversation. */
export function isClaimedFor(threadId: string, filePath: string): boolean {
  const left = claimed();
  return left?.threadId === threadId && isInside(filePath, left.folderPath);
}

function wishOf(folderPath: string, request: string): string {
  return `${folderPath}\n${request}`;
}

function claimed(): ClaimedPlace | null {
  try {
    return JSON.parse(sessionStorage.getItem(KEY) ?? 'null');
  } catch {
    return null;
  }
}

function put(place: ClaimedPlace | null): void {
  try {
    if (place) sessionStorage.setItem(KEY, JSON.stringify(place));
    else sessionStorage.removeItem(KEY);
  } catch {
    // After a reload it can be asked for again.
  }
}
