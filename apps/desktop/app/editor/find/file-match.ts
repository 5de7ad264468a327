// Finds a file of the workspace by a few letters of its name: which files there are, how well each fits, and which of
// its letters were meant.

import type { TreeNode } from '#shared/files/tree-node.ts';
import { fold } from '#shared/text/fold.ts';
import { searchedLetters, searchedName } from '#shared/text/searched-name.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { pageNameForPath } from '../../drive/model/page-names.ts';

export interface FileEntry {
  name: string;
  /** Drive path. */
  path: string;
  /** The top-level folder that it lies in. */
  folderName: string;
  /** From below that folder down to the file. */
  relativePath: string;
  thumbnailUrl?: string;
}

/** Every file below these folders, in the order of the trees. */
export function flattenFiles(folders: readonly { name: string; tree: readonly TreeNode[] }[]): FileEntry[] {
  const files: FileEntry[] = [];
  const walk = (nodes: readonly TreeNode[], folderName: string, above: string): void => {
    for (const { type, name, path, children, thumbnailUrl } of nodes) {
      const relativePath = above + name;
      if (type === 'folder') walk(children ?? [], folderName, `${relativePath}/`);
      else if (path)
        files.push({ name, path, folderName, relativePath, thumbnailUrl: thumbnailUrl || undefined });
    }
  };
  for (const { name, tree } of folders) walk(tree, name, '');
  return files;
}

/** Higher fits better; -1 does not fit. A file is known by its own name and by the one that it is shown with. */
export function scoreMatch(file: FileEntry, query: string): number {
  const wanted = searchedName(query) || fold(query);
  const names = [file.name, pageNameForPath(file.path, t)].map(searchedName);
  const relativePath = searchedName(file.relativePath);
  if (names.includes(wanted)) return 100;
  if (names.some((name) => name.startsWith(wanted))) return 80;
  if (names.some((name) => name.includes(wanted))) return 60;
  if (searchedName(file.folderName).includes(wanted)) return 50;
  if (relativePath.includes(wanted)) return 45;
  if (names.some((name) => fuzzyMatch(name, wanted))) return 40;
  return fuzzyMatch(relativePath, wanted) ? 30 : -1;
}

/** The files to offer, the best first. Without a query those that stand first. */
export function bestFiles(files: readonly FileEntry[], query: string, most: number): FileEntry[] {
  const wanted = query.trim();
  if (!wanted) return files.slice(0, most);
  return files
    .map((file) => ({ file, score: scoreMatch(file, wanted) }))
    .filter(({ score }) => score >= 0)
    .sort((a, b) => b.score - a.score || a.file.name.length - b.file.name.length)
    .slice(0, most)
    .map(({ file }) => file);
}

export interface Run {
  text: string;
  /** One letter that the query named. */
  isMatch: boolean;
}

/** The text in runs; each letter of the query marks the next one like it. */
export function highlightMatch(text: string, query: string): Run[] {
  const wanted = [...query];
  const runs: Run[] = [];
  let plain = '';
  let next = 0;
  for (const letter of text) {
    if (next < wanted.length && searchedLetters(letter) === searchedLetters(wanted[next]!)) {
      if (plain) runs.push({ text: plain, isMatch: false });
      runs.push({ text: letter, isMatch: true });
      plain = '';
      next++;
    } else {
      plain += letter;
    }
  }
  if (plain || !runs.length) runs.push({ text: plain, isMatch: false });
  return runs;
}

/** All letters of the query stand in the text, in their order. */
function fuzzyMatch(text: string, query: string): boolean {
  let from = 0;
  for (const letter of query) {
    const at = text.indexOf(letter, from);
    if (at < 0) return false;
    from = at + letter.length;
  }
  return true;
}
