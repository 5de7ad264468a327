// Where the items of a workspace have gone. Whoever comes with an old address, after a while without a connection for
// example, is led to where its item is now.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { isInside } from '#shared/files/drive-path.ts';
import { APP_DIR } from '../../desktop/main/workspace/local-store.ts';
import type { Workspace } from './sample-workspaces.ts';

/** So many moves are remembered. */
const MOST = 2000;

/** To be called when an item has moved; what lies in a folder moves with it. */
export function rememberMove(workspace: Workspace, from: string, to: string): void {
  const moves = movesIn(workspace);
  moves.push([from, to]);
  moves.splice(0, moves.length - MOST);
  mkdirSync(join(workspace.store.root, APP_DIR), { recursive: true });
  writeFileSync(fileOf(workspace), JSON.stringify(moves));
}

/** The place of what was at this one when somebody last saw it. Whatever is there now counts first. */
export async function placeNow(workspace: Workspace, rel: string): Promise<string> {
  const { store } = workspace;
  if (await store.exists(rel)) return rel;
  const moves = movesIn(workspace);
  // Items that had the place before the last one are somebody else's.
  for (let last = moves.length - 1; last >= 0; last--) {
    if (!isInside(rel, moves[last]![0])) continue;
    const now = moves.slice(last).reduce(follow, rel);
    if (await store.exists(now)) return now;
  }
  return rel;
}

function follow(place: string, [from, to]: Move): string {
  return isInside(place, from) ? to + place.slice(from.length) : place;
}

type Move = [from: string, to: string];

const opened = new WeakMap<Workspace, Move[]>();

function movesIn(workspace: Workspace): Move[] {
  const known = opened.get(workspace) ?? read(fileOf(workspace));
  opened.set(workspace, known);
  return known;
}

function fileOf({ store }: Workspace): string {
  return join(store.root, APP_DIR, 'renamed-items.json');
}

function read(file: string): Move[] {
  try {
    return JSON.parse(readFileSync(file, 'utf8'));
  } catch {
    return [];
  }
}
