// What a listing can be narrowed down to: one type of item, and what was edited lately.

import { fileKind } from '#shared/files/file-kind.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';
import type { DriveItem } from '../model/drive-item.ts';
import type { DriveTreeInput } from '../model/listings.ts';

export const TYPE_FILTERS = ['folder', 'doc', 'slides', 'sheet', 'page', 'image', 'other'] as const;
export type TypeFilter = (typeof TYPE_FILTERS)[number];

export const TIME_FILTERS = ['today', 'week', 'month'] as const;
export type TimeFilter = (typeof TIME_FILTERS)[number];

export interface Filters {
  type: TypeFilter | null;
  time: TimeFilter | null;
}

export const NO_FILTERS: Filters = { type: null, time: null };

const DAY_MS = 24 * 60 * 60 * 1000;
const DAYS: Record<TimeFilter, number> = { today: 0, week: 6, month: 29 };

/** Without a filter, the given list itself. */
export function filtered(items: DriveItem[], { type, time }: Filters, input: DriveTreeInput): DriveItem[] {
  if (!type && !time) return items;
  const kinds = type ? pageKindsIn(input) : null;
  const since = time ? startOfToday() - DAYS[time] * DAY_MS : 0;
  return items.filter(
    (item) => (!kinds || typeOf(item, kinds) === type) && (!time || (item.updatedAt ?? 0) >= since),
  );
}

function typeOf(item: DriveItem, kinds: ReadonlyMap<string, string>): TypeFilter {
  if (item.type === 'folder') return 'folder';
  if (item.kind === 'page') return (kinds.get(item.path) as TypeFilter | undefined) ?? 'page';
  if (item.kind === 'data') return 'sheet';
  return item.kind === 'image' ? 'image' : (OF_OFFICE[fileKind(item.name)] ?? 'other');
}

/** Whichever program has written them, also those that can't be shown here. */
const OF_OFFICE: Readonly<Partial<Record<string, TypeFilter>>> = {
  document: 'doc',
  presentation: 'slides',
  spreadsheet: 'sheet',
  picture: 'image',
};

/** Whether a page is a document, a deck or a sheet stands in the tree, by its path. */
function pageKindsIn({ folders, rootFiles, sharedTrees }: DriveTreeInput): ReadonlyMap<string, string> {
  const kinds = new Map<string, string>();
  const walk = (nodes: readonly TreeNode[]): void => {
    for (const { path, pageKind, children } of nodes) {
      if (path && pageKind) kinds.set(path, pageKind);
      if (children) walk(children);
    }
  };
  for (const { tree } of folders) walk(tree);
  for (const tree of sharedTrees.values()) walk(tree);
  walk(rootFiles);
  return kinds;
}

function startOfToday(): number {
  return new Date().setHours(0, 0, 0, 0);
}
