// Which entries of a folder people see, and what the folder weighs.

import { isSystemPath } from '#shared/files/drive-path.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';

/** Files that only serve pages: nobody opens them on their own. Asked for each of tens of thousands of files. */
const SUPPORTING =
  /.\.(?:css|js|mjs|map|woff2?|ttf|otf)$|^(?:manifest\.json|robots\.txt|sitemap\.xml|favicon\.ico)$/is;

/** Sums by node list. A tree is never changed in place, so a sum stays true as long as its list lives. */
const sums = new WeakMap<readonly TreeNode[], number>();
const news = new WeakMap<readonly TreeNode[], PageNews>();

/** What there is to say of pages. */
export interface PageNews {
  responseCount: number;
  responsesThisWeek: number;
  /** A published one was changed since. */
  dirty: boolean;
}

export function isSupportingFile(name: string): boolean {
  return SUPPORTING.test(name);
}

export function isSystemFolder(node: { path?: string; name: string }): boolean {
  return isSystemPath(node.path ?? '', node.name);
}

/** The nodes that people see, in their order. System paths never show; other hidden files do with `showAll`. */
export function visibleChildren(nodes: readonly TreeNode[] | null | undefined, showAll: boolean): TreeNode[] {
  return (nodes ?? []).filter((node) => {
    if (isSystemFolder(node)) return false;
    return showAll || node.type === 'folder' || !(node.name.startsWith('.') || isSupportingFile(node.name));
  });
}

/**
 * All bytes below, hidden files included and system paths left out; undefined for an empty or missing list, and as long as nobody knows
 * what one of the folders holds.
 */
export function subtreeBytes(nodes: readonly TreeNode[] | null | undefined): number | undefined {
  const sum = nodes?.length ? bytesIn(nodes) : Number.NaN;
  return Number.isNaN(sum) ? undefined : sum;
}

function bytesIn(nodes: readonly TreeNode[]): number {
  const known = sums.get(nodes);
  if (known !== undefined) return known;
  let sum = 0;
  for (const node of nodes) {
    if (isSystemFolder(node)) continue;
    if (node.type === 'file') sum += node.size ?? 0;
    else sum += node.children ? bytesIn(node.children) : Number.NaN;
  }
  sums.set(nodes, sum);
  return sum;
}

/** Of all pages below together. */
export function newsBelow(nodes: readonly TreeNode[] | null | undefined): PageNews {
  const sum: PageNews = { responseCount: 0, responsesThisWeek: 0, dirty: false };
  if (!nodes?.length) return sum;
  const known = news.get(nodes);
  if (known) return known;
  for (const node of nodes) {
    if (isSystemFolder(node)) continue;
    const { responseCount, responsesThisWeek, dirty } =
      node.type === 'folder' ? newsBelow(node.children) : newsOf(node);
    sum.responseCount += responseCount;
    sum.responsesThisWeek += responsesThisWeek;
    sum.dirty ||= dirty;
  }
  news.set(nodes, sum);
  return sum;
}

export function newsOf({ responseCount = 0, responsesThisWeek = 0, changedSinceLive }: TreeNode): PageNews {
  return { responseCount, responsesThisWeek, dirty: changedSinceLive === true };
}
