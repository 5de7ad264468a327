// The pages that a person may choose from: to put something into one, or to have some read. Those near what is placed come
// first, then those opened last; a typed query is held against their names and places.

import { isInside, isSystemPath, parentOf, segmentsOf } from '#shared/files/drive-path.ts';
import { isPage } from '#shared/files/file-kind.ts';
import { TRASH_FOLDER } from '#shared/files/trash-wrapper.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { searchedName } from '#shared/text/searched-name.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { toEpochMs } from '../../drive/model/folder-entry.ts';
import { pageNameForPath } from '../../drive/model/page-names.ts';

export interface PickablePage {
  /** The drive path; no two pages have the same. */
  path: string;
  name: string;
  /** The top-level folder that it was found in. */
  folderName: string;
  /** The folders between that one and the page, joined by "/". */
  dir: string;
  thumbnailUrl: string | null;
  updatedAt: number;
  pageKind: string | null;
}

export interface PickableFolder {
  name: string;
  path?: string;
  tree: readonly TreeNode[];
}

export interface PickableOptions {
  /** Pages are to be read, not changed, and these are the files that can be. */
  readable?: { accept(name: string): boolean };
  /** Only pages of the workspace with this slug. */
  workspace?: string;
  exclude?(path: string): boolean;
}

/** In the order of the tree. */
export function pickablePages(
  folders: readonly PickableFolder[],
  { readable, workspace, exclude }: PickableOptions = {},
): PickablePage[] {
  const pages = new Map<string, PickablePage>();
  const accepts = readable ? readable.accept : isPage;

  const walk = (
    nodes: readonly TreeNode[],
    place: { folderName: string; dir: string; path?: string },
  ): void => {
    for (const node of nodes) {
      const { name } = node;
      const path = node.path || (place.path && `${place.path}/${name}`);
      if (name === TRASH_FOLDER || isSystemPath(path ?? '', name)) continue;
      if (node.type === 'folder') {
        const dir = place.dir ? `${place.dir}/${name}` : name;
        walk(node.children ?? [], { ...place, dir, path });
        continue;
      }
      if (!path || !accepts(name) || pages.has(path)) continue;
      if (workspace && segmentsOf(path)[0] !== workspace) continue;
      if (exclude?.(path) || !isAllowed(node, readable !== undefined)) continue;
      pages.set(path, {
        path,
        name,
        folderName: place.folderName,
        dir: place.dir,
        thumbnailUrl: node.thumbnailUrl || null,
        updatedAt: toEpochMs(node.updatedAt) ?? 0,
        pageKind: node.pageKind ?? null,
      });
    }
  };

  for (const { name, path, tree } of folders) walk(tree, { folderName: name, dir: '', path });
  return [...pages.values()];
}

export interface RankedPage {
  section: 'here' | 'recent' | 'all';
  page: PickablePage;
}

export interface RankOptions {
  query?: string;
  limit?: number;
  /** The drive key of what is being placed. */
  imageKey?: string;
  /** The paths of the pages that were used last, the last one first. */
  recent?: readonly string[];
}

const MOST_HERE = 8;
const MOST_RECENT = 6;

export function rankPages(
  pages: readonly PickablePage[],
  { query = '', limit = 200, imageKey, recent = [] }: RankOptions = {},
): RankedPage[] {
  const wanted = searchedName(query.replace(/\.html?\s*$/i, ''));
  if (wanted) {
    return pages
      .map((page) => ({ page, points: score(page, wanted) }))
      .filter(({ points }) => points >= 0)
      .sort((a, b) => b.points - a.points || newestFirst(a.page, b.page))
      .slice(0, limit)
      .map(({ page }) => ({ section: 'all', page }));
  }
  const ranked = new Map<string, RankedPage>();
  const fill = (section: RankedPage['section'], some: readonly PickablePage[]) => {
    for (const page of some) if (!ranked.has(page.path)) ranked.set(page.path, { section, page });
  };
  const sorted = pages.toSorted(newestFirst);
  const here = imageKey ? folderOf(imageKey) : '';
  if (here) fill('here', sorted.filter(({ path }) => isInside(parentOf(path), here)).slice(0, MOST_HERE));
  const byPath = new Map(pages.map((page) => [page.path, page]));
  fill('recent', recent.flatMap((path) => byPath.get(path) ?? []).slice(0, MOST_RECENT));
  fill('all', sorted);
  return [...ranked.values()].slice(0, limit);
}

/** How well a page fits a query as `searchedName` makes it: up to 100, and -1 when it doesn't. */
export function score({ path, name, folderName, dir }: PickablePage, query: string): number {
  const titles = [name.replace(/\.html?$/i, ''), pageNameForPath(path, t)].map(searchedName);
  if (titles.includes(query)) return 100;
  if (titles.some((title) => title.startsWith(query))) return 80;
  if (titles.some((title) => title.includes(query))) return 60;
  if (searchedName(`${folderName}/${dir}/${titles[0]}`).includes(query)) return 45;
  return titles.some((title) => hasInOrder(title, query)) ? 30 : -1;
}

function isAllowed({ permissions = {} }: TreeNode, isRead: boolean): boolean {
  if (isRead) return permissions.read !== false;
  return permissions['element-insert'] ?? permissions.write !== false;
}

/** The folder that an item belongs to: pictures lie in one of their own beside the pages. Nothing is near the top. */
function folderOf(key: string): string {
  const folder = parentOf(key).replace(/\/media$/, '');
  return segmentsOf(folder).length > 1 ? folder : '';
}

function newestFirst(a: PickablePage, b: PickablePage): number {
  return b.updatedAt - a.updatedAt || a.name.localeCompare(b.name);
}

function hasInOrder(text: string, letters: string): boolean {
  let at = 0;
  for (const letter of letters) {
    at = text.indexOf(letter, at) + 1;
    if (at === 0) return false;
  }
  return true;
}
