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

/** How many more entries a listing may take. All its levels draw on the same one. */
export interface EntryBudget {
  left: number;
}

/**
 * `folder` is the relative path of what lies at `path`. A missing folder has no entries, and a folder below it that
 * can't be read shows none. Times are numbers.
 */
export async function listFolder(
  path: string,
  folder: string,
  depth: number,
  budget: EntryBudget,
  rules: KeyRules,
): Promise<TreeNode[]> {
  const nodes: TreeNode[] = [];
  const isOpen = isOpenFolder(path);
  let turnEnds = performance.now() + TURN_MS;
  // Sorted by their letters, they are nearly in the order in which they are shown, which takes longer to find.
  for (const stored of withoutTwins(await namesIn(path)).toSorted()) {
    if (budget.left <= 0) break;
    // A look is too quick to be worth a trip to another thread, but thousands add up: after a few milliseconds, others have their turn.
    if (performance.now() > turnEnds) {
      await setImmediate();
      turnEnds = performance.now() + TURN_MS;
    }
    if (nameProblem(stored, rules)) continue;
    const place = join(path, stored);
    const facts = factsOf(place);
    if (!facts?.isFile() && !facts?.isDirectory()) continue;
    budget.left--;
    const name = stored.normalize('NFC');
    const rel = folder ? `${folder}/${name}` : name;
    const node = nodeOf(rel, place, facts, rules, isOpen);
    if (facts.isDirectory() && depth > 1) {
      node.children = await listFolder(place, rel, depth - 1, budget, rules).catch(noneIfClosed);
    }
    nodes.push(node);
  }
  return nodes.sort(foldersFirst);
}

/** How many entries no listing shows, though they aren't hidden: other programs give them names that the workspace refuses. */
export async function countUnshown(path: string, rules: KeyRules): Promise<number> {
  const names = await namesIn(path).catch(noneIfClosed);
  return names.filter((name) => !name.startsWith('.') && nameProblem(name, rules) !== null).length;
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
