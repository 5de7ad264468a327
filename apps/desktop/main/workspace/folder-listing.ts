// The entries of a folder, in the service's listing shape. What begins with a dot, is a link or has a name that
// the workspace refuses is not shown.
import { lstatSync, type Stats } from 'node:fs';
import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { setImmediate } from 'node:timers/promises';
import { baseName, type KeyRules, keyFromRel, nameProblem } from '#shared/files/local-key.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { codeOf } from '../files/atomic-write.ts';
import { withoutTwins } from '../files/inside-folder.ts';
import { isOpenFolder, rightsTo } from './item-rights.ts';

/** Entries in one listing, counted across all its levels. */
export const MAX_LIST_ENTRIES = 20_000;

/**
 * `folder` is the relative path of what lies at `path`. A missing folder has no entries, and a folder below it that
 * can't be read shows none. Times are numbers.
 *
 * There is room for `most` entries over all levels, the upper ones first. Each folder below is listed whole, or has no `children`:
 * nobody takes a part of it for all that it holds. Only the folder that was asked for may end at the limit, unless it is wanted whole.
 */
export async function listFolder(
  path: string,
  folder: string,
  depth: number,
  most: number,
  rules: KeyRules,
  { isWhole = false } = {},
): Promise<TreeNode[]> {
  let left = isWhole ? Number.POSITIVE_INFINITY : most;
  let turnEnds = performance.now() + TURN_MS;

  async function entriesIn(place: string, above: string, names: readonly string[]): Promise<Entry[]> {
    const entries: Entry[] = [];
    const isOpen = isOpenFolder(place);
    // Sorted by their letters, they are nearly in the order in which they are shown, which takes longer to find.
    for (const stored of withoutTwins(names).toSorted()) {
      if (left <= 0) break;
      // A look is too quick to be worth a trip to another thread, but thousands add up: after a few milliseconds, others have their turn.
      if (performance.now() > turnEnds) {
        await setImmediate();
        turnEnds = performance.now() + TURN_MS;
      }
      if (nameProblem(stored, rules)) continue;
      const at = join(place, stored);
      const facts = factsOf(at);
      if (!facts?.isFile() && !facts?.isDirectory()) continue;
      left--;
      const name = stored.normalize('NFC');
      const rel = above ? `${above}/${name}` : name;
      entries.push({ node: nodeOf(rel, at, facts, rules, isOpen), path: at, rel });
    }
    return entries.sort((a, b) => foldersFirst(a.node, b.node));
  }

  const top = await entriesIn(path, folder, await namesIn(path));
  left = most - top.length;
  let level = top;
  for (let below = depth - 1; below > 0 && level.length > 0; below--) {
    const next: Entry[] = [];
    for (const { node, path: place, rel } of level) {
      if (node.type !== 'folder') continue;
      const names = await namesIn(place).catch(noneIfClosed);
      if (names.length > left) continue;
      const entries = await entriesIn(place, rel, names);
      node.children = entries.map((entry) => entry.node);
      for (const entry of entries) next.push(entry);
    }
    level = next;
  }
  return top.map(({ node }) => node);
}

interface Entry {
  node: TreeNode;
  path: string;
  rel: string;
}

export interface Unshown {
  /** Other programs give them names that the workspace refuses. */
  unshown: number;
  /** There was no more room in the list. */
  beyond: number;
}

/** How many entries a listing of this folder lacks, though they aren't hidden. */
export async function countUnshown(path: string, rules: KeyRules): Promise<Unshown> {
  const names = await namesIn(path).catch(noneIfClosed);
  const visible = names.filter((name) => !name.startsWith('.'));
  const unshown = visible.filter((name) => nameProblem(name, rules) !== null).length;
  return { unshown, beyond: Math.max(0, visible.length - unshown - MAX_LIST_ENTRIES) };
}

const TURN_MS = 5;

/** Passes over what this person may not look into. */
export function noneIfClosed(error: unknown): [] {
  if (isRefusal(error)) return [];
  throw error;
}

/** The system has refused, and would refuse again. */
export function isRefusal(error: unknown): boolean {
  return ['EACCES', 'EPERM', 'EROFS'].includes(codeOf(error) ?? '');
}

export function nodeOf(
  rel: string,
  path: string,
  facts: Stats,
  rules: KeyRules,
  isFolderOpen: boolean,
): TreeNode {
  const isFolder = facts.isDirectory();
  const { mtimeMs, birthtimeMs } = facts;
  return {
    name: baseName(rel),
    type: isFolder ? 'folder' : 'file',
    path: keyFromRel(rel, rules),
    size: isFolder ? undefined : facts.size,
    updatedAt: Math.trunc(mtimeMs),
    createdAt: Math.trunc(birthtimeMs || mtimeMs),
    ...rightsTo(path, facts, isFolderOpen),
  };
}

/** The same entry with its times as date texts; for thousands of them that takes as long as the look at the disk. */
export function withTimeTexts(node: TreeNode): TreeNode {
  const { updatedAt, createdAt, children } = node;
  return {
    ...node,
    updatedAt: new Date(updatedAt!).toISOString(),
    createdAt: new Date(createdAt!).toISOString(),
    ...(children && { children: children.map(withTimeTexts) }),
  };
}

const byName = new Intl.Collator().compare;

function foldersFirst(a: TreeNode, b: TreeNode): number {
  return a.type === b.type ? byName(a.name, b.name) : a.type === 'folder' ? -1 : 1;
}

async function namesIn(path: string): Promise<string[]> {
  try {
    return await readdir(path);
  } catch (error) {
    if (codeOf(error) === 'ENOENT') return [];
    throw error;
  }
}

/** An entry that can't be looked at is left out. */
function factsOf(path: string): Stats | null {
  try {
    return lstatSync(path);
  } catch {
    return null;
  }
}
