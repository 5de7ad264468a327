// The entries of a folder, in the service's listing shape. What begins with a dot, is a link or has a name that
// the workspace refuses is not shown.
import { type Dirent, lstat, type Stats } from 'node:fs';
import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { baseName, type KeyRules, keyFromRel, nameProblem } from '#shared/files/local-key.ts';
import type { ItemPermissions, TreeNode } from '#shared/files/tree-node.ts';
import { codeOf } from '../files/atomic-write.ts';

/** Entries in one listing, counted across all its levels. */
export const MAX_LIST_ENTRIES = 20_000;

export const LOCAL_FILE_PERMISSIONS: Readonly<ItemPermissions> = Object.freeze({
  read: true,
  write: true,
  create: true,
  move: true,
  delete: true,
  'element-edit': true,
});

/** How many more entries a listing may take. All its levels draw on the same one. */
export interface EntryBudget {
  left: number;
}

/** `folder` is the relative path of what lies at `path`. A missing folder has no entries. */
export async function listFolder(
  path: string,
  folder: string,
  depth: number,
  budget: EntryBudget,
  rules: KeyRules,
): Promise<TreeNode[]> {
  const shown = (await entriesOf(path)).filter(
    (entry) => (entry.isFile() || entry.isDirectory()) && !nameProblem(entry.name, rules),
  );
  const nodes: TreeNode[] = [];
  for (let next = 0; next < shown.length && budget.left > 0; ) {
    const batch = shown.slice(next, next + Math.min(budget.left, BATCH));
    next += batch.length;
    const facts = await Promise.all(batch.map((entry) => factsOf(join(path, entry.name))));
    for (const [index, entry] of batch.entries()) {
      const entryFacts = facts[index];
      if (!entryFacts || budget.left <= 0) continue;
      budget.left--;
      const name = entry.name.normalize('NFC');
      const rel = folder ? `${folder}/${name}` : name;
      const node = nodeOf(rel, entryFacts, rules);
      if (entryFacts.isDirectory() && depth > 1) {
        node.children = await listFolder(join(path, entry.name), rel, depth - 1, budget, rules);
      }
      nodes.push(node);
    }
  }
  return nodes.sort(foldersFirst);
}

export function nodeOf(rel: string, facts: Stats, rules: KeyRules): TreeNode {
  const isFolder = facts.isDirectory();
  return {
    name: baseName(rel),
    type: isFolder ? 'folder' : 'file',
    path: keyFromRel(rel, rules),
    ...(isFolder ? {} : { size: facts.size }),
    updatedAt: facts.mtime.toISOString(),
    createdAt: (facts.birthtimeMs ? facts.birthtime : facts.mtime).toISOString(),
    permissions: { ...LOCAL_FILE_PERMISSIONS },
    effectiveRole: 'OWNER',
  };
}

/** Enough to keep the disk busy, few enough to leave room for others. */
const BATCH = 1000;

const byName = new Intl.Collator().compare;

function foldersFirst(a: TreeNode, b: TreeNode): number {
  return a.type === b.type ? byName(a.name, b.name) : a.type === 'folder' ? -1 : 1;
}

async function entriesOf(path: string): Promise<Dirent[]> {
  try {
    return await readdir(path, { withFileTypes: true });
  } catch (error) {
    if (codeOf(error) === 'ENOENT') return [];
    throw error;
  }
}

/** The callback form: for thousands of entries it takes half the time of the promise form. */
function factsOf(path: string): Promise<Stats | null> {
  return new Promise((done) => {
    lstat(path, (error, facts) => done(error || facts.isSymbolicLink() ? null : facts));
  });
}
