// The shapes that a listing is about to take, drawn while it loads, and the side that a new listing arrives from.

import { isInside } from '#shared/files/drive-path.ts';

export interface SkeletonShape {
  folder: boolean;
  /** The folder shows pictures of its pages. */
  pics?: boolean;
  /** The line under the name. */
  who?: 'shared' | 'owner';
}

export interface SkeletonPlan {
  rows: SkeletonShape[];
  folders: SkeletonShape[];
  pages: SkeletonShape[];
  sectioned: boolean;
  trash: boolean;
  restoreLabel?: string;
}

export interface ListingView {
  dest: string;
  folderPath?: string | null;
}

/** Guesses them from the destination alone. */
export function guessPlan(dest: string, options: { atRoot: boolean; restoreLabel?: string }): SkeletonPlan {
  const who = dest === 'shared' ? 'shared' : 'owner';
  const shapes = (count: number, folder: boolean): SkeletonShape[] =>
    Array.from({ length: count }, () => ({ folder, pics: folder ? false : undefined, who }));
  const folders = shapes(dest === 'recent' || dest === 'trash' ? 0 : 4, true);
  const pages = shapes(dest === 'shared' && options.atRoot ? 0 : 10, false);
  const folderRows = pages.length === 0 ? 9 : folders.length;
  return {
    rows: [...shapes(folderRows, true), ...shapes(9 - folderRows, false)],
    folders,
    pages,
    sectioned: folders.length > 0 && pages.length > 0,
    trash: dest === 'trash',
    restoreLabel: options.restoreLabel,
  };
}

/** Going into a folder, its listing arrives from the end; going back up, from the start; anything else doesn't slide. */
export function arrivalFrom(before: ListingView | null, now: ListingView): 'start' | 'end' | null {
  if (!before || before.dest !== now.dest) return null;
  const [from, to] = [before.folderPath || '', now.folderPath || ''];
  if (from === to) return null;
  if (!from || (to && isInside(to, from))) return 'end';
  return !to || isInside(from, to) ? 'start' : null;
}
