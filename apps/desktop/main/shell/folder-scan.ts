// The tree of a folder of this computer, for the person who picked it.
import type { Dirent } from 'node:fs';
import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import type { FolderScanNode } from '#shared/shell/desktop-bridge.ts';

/** What an import takes: plain files and folders, without what programs build or fetch. Fails when one can't be read. */
export async function scanFolder(folder: string): Promise<FolderScanNode[]> {
  const nodes: FolderScanNode[] = [];
  for (const entry of await sortedEntries(folder)) {
    const { name } = entry;
    const path = join(folder, name);
    if (name.startsWith('.')) continue;
    if (entry.isFile()) nodes.push({ name, type: 'file', path });
    else if (entry.isDirectory() && name !== 'node_modules' && name !== 'dist')
      nodes.push({ name, type: 'folder', path, children: await scanFolder(path) });
  }
  return nodes;
}

/** A project as its owner sees it: everything but hidden names and fetched packages. Links stand as files. */
export async function scanLocalFolder(folder: string): Promise<FolderScanNode[]> {
  const nodes: FolderScanNode[] = [];
  for (const entry of await sortedEntries(folder)) {
    const { name } = entry;
    const path = join(folder, name);
    if (name.startsWith('.') || name === 'node_modules') continue;
    nodes.push(
      entry.isDirectory()
        ? { name, type: 'folder', path, children: await scanLocalFolder(path) }
        : { name, type: 'file', path },
    );
  }
  return nodes;
}

/** Folders first, then by name. */
async function sortedEntries(folder: string): Promise<Dirent[]> {
  const entries = await readdir(folder, { withFileTypes: true });
  return entries.sort(
    (a, b) => Number(b.isDirectory()) - Number(a.isDirectory()) || a.name.localeCompare(b.name),
  );
}
