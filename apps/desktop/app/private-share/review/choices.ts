// What can be taken from a reply, one by one, and what becomes of the pages with what was taken.

import { isHtmlName } from '#shared/files/drive-path.ts';
import { parsePage } from '#shared/page/dom/parsed-html.ts';
import type { ReviewData, ReviewPage } from '#shared/shell/private-share.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { type FileChange, mergeFiles } from './merge-files.ts';
import { mergePage, type PageMerge } from './page-merge.ts';

export interface ReviewEntry {
  path: string;
  /** Null for a page that is only in one of the two. */
  merge: PageMerge | null;
  page: Pick<ReviewPage, 'mine' | 'theirs'>;
  /** Taking it over is not what the person expects: they have changed or deleted it themselves. */
  isConflict: boolean;
}

export interface Review {
  entries: ReviewEntry[];
  files: FileChange[];
}

/** Only pages and files in which there is something to take. */
export function reviewOf({ pages, base, mine, theirs }: ReviewData): Review {
  const entries = pages.flatMap((page): ReviewEntry[] => {
    const { path } = page;
    if (page.theirs === null || theirs[path] === mine[path] || theirs[path] === base[path]) return [];
    if (page.mine === null) return [{ path, merge: null, page, isConflict: page.base !== null }];
    const merge = mergePage(page.base ?? page.mine, page.mine, page.theirs);
    return merge.changes.length ? [{ path, merge, page, isConflict: page.base === null }] : [];
  });
  const files = mergeFiles(base, mine, theirs).filter(
    ({ path }) => !isHtmlName(path) || !Object.hasOwn(theirs, path),
  );
  return { entries, files };
}

export const changeKey = (path: string, id: string): string => `${path}#${id}`;
export const newPageKey = (path: string): string => `${path}#__new`;
export const fileKey = (path: string): string => `${FILE}${path}`;
const FILE = 'file:';

/** Everything but what both have changed. */
export function firstChoices({ entries, files }: Review): Set<string> {
  return new Set([
    ...entries.flatMap(({ path, merge, isConflict }) => {
      if (isConflict) return [];
      if (!merge) return [newPageKey(path)];
      return merge.changes.filter((change) => !change.isConflict).map(({ id }) => changeKey(path, id));
    }),
    ...files.filter(({ kind }) => kind !== 'conflict').map(({ path }) => fileKey(path)),
  ]);
}

/** The page here has changed since these were chosen: what both have changed by now isn't taken unasked. */
export function stillChosen(chosen: ReadonlySet<string>, review: Review): Set<string> {
  return firstChoices(review).intersection(chosen);
}

/** What a page says, to be read before it is taken. */
export function wordsOfPage(html: string): string {
  const { body } = parsePage(html);
  for (const el of body.querySelectorAll('script, style, template')) el.remove();
  return oneLine(body.textContent);
}

/** Page to its new text. A page from which nothing was taken stays as it is, and isn't named. */
export function mergedPages(
  entries: readonly ReviewEntry[],
  taken: ReadonlySet<string>,
): Record<string, string> {
  const pages: Record<string, string> = {};
  for (const { path, merge, page } of entries) {
    if (merge) {
      const ids = merge.changes.map(({ id }) => id).filter((id) => taken.has(changeKey(path, id)));
      if (ids.length) pages[path] = merge.build(new Set(ids));
    } else if (page.mine === null && page.theirs !== null && taken.has(newPageKey(path))) {
      pages[path] = page.theirs;
    }
  }
  return pages;
}

export function takenFiles(taken: ReadonlySet<string>): string[] {
  return [...taken].filter((key) => key.startsWith(FILE)).map((key) => key.slice(FILE.length));
}
