// The pages of a run as their watcher knows them, and the order in which they stand.

export interface StreamPage {
  /** Below the run's folder. */
  path: string;
  /** Whether the run makes the page or changes it. */
  kind?: 'create' | 'edit';
  /** In characters, as far as it has come. */
  length: number;
  /** When its last piece came, in milliseconds; 0 before the first. */
  lastAt: number;
  done?: boolean;
  failed?: boolean;
  saved?: boolean;
}

/**
 * The indices of the paths in an order that never changes while a page is there: moving an element in the document would
 * load its frame again. `seen` is the caller's own list and grows.
 */
export function stableDomOrder(seen: string[], paths: readonly string[]): number[] {
  for (const path of paths) if (!seen.includes(path)) seen.push(path);
  return seen.map((path) => paths.indexOf(path)).filter((at) => at !== -1);
}

/** The same list when its order holds. */
export function newPagesFirst(pages: readonly StreamPage[]): readonly StreamPage[] {
  if (!pages.some(({ kind }) => kind)) return pages;
  const rank = ({ kind, path }: StreamPage) =>
    kind === 'create' ? 0 : kind === 'edit' ? 1 : path === 'index.html' ? 2 : 3;
  const sorted = pages.toSorted((a, b) => rank(a) - rank(b));
  return sorted.every((page, at) => page === pages[at]) ? pages : sorted;
}
