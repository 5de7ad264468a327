// The ids that a page's elements get or lose, as splices of its text: others may be giving them theirs at the same moment.
import { ELEMENT_ID_ATTR } from '../page/element-id.ts';
import { ID_IN_TAG } from '../page/mend-blocks.ts';
import type { TextSplice } from './text-merge.ts';

export function idsIn(text: string): ReadonlySet<string> {
  return new Set(Array.from(text.matchAll(ID_IN_TAG), ([, id]) => id!));
}

export function withOnlyIds(known: ReadonlySet<string>, text: string): string {
  return text.replace(ID_IN_TAG, (mark, id) => (known.has(id) ? mark : ''));
}

/**
 * The texts as they would be if their elements had no other ids than `page` has. Beside a page that has none yet, every tag
 * would count as another one.
 */
export function markedLike(page: string, texts: readonly string[]): readonly string[] {
  if (!marksPage(page, texts[0]!)) return texts;
  const known = idsIn(page);
  return texts.map((text) => withOnlyIds(known, text));
}

/**
 * What gives the elements of a page their ids, as `named` has them, from its end to its start. None when the page has them, or when
 * the texts differ in something else.
 */
export function idsMissing(page: string, named: string): TextSplice[] {
  const known = idsIn(page);
  return withOnlyIds(known, named) === page ? newIdsOf(named, known) : [];
}

/**
 * The cells of a sheet that has grown long lose their ids. Takes those out of the page that `next` lacks, from its end to its start; none
 * where only a few are missing, which have other reasons.
 */
export function cellIdsGone(page: string, next: string): TextSplice[] {
  // Cheap to ask of every letter.
  if (page.length - next.length < FEWEST_LOST * ELEMENT_ID_ATTR.length) return [];
  const known = idsIn(next);
  let isRowThere = false;
  const gone = [...page.matchAll(ID_IN_TAG)].filter(({ 1: id, index }) => {
    const start = page.lastIndexOf('<', index);
    const tag = page.slice(start, start + 4).toLowerCase();
    if (tag === '<tr ') isRowThere = known.has(id!);
    return isRowThere && (tag === '<td ' || tag === '<th ') && !known.has(id!);
  });
  if (gone.length < FEWEST_LOST) return [];
  return gone.map(({ 0: { length }, index }) => ({ index, deleteCount: length, insert: '' })).reverse();
}

const FEWEST_LOST = 1000;

/**
 * The first change of a page also gives all its elements their ids, and others may be doing the same. The shapes of a
 * drawing have theirs before.
 */
export function marksPage(prev: string, next: string): boolean {
  if (!next.includes(ELEMENT_ID_ATTR)) return false;
  if (!prev.includes(ELEMENT_ID_ATTR)) return true;
  // Cheap to ask of every letter in a long page.
  if (next.length < prev.length * 1.02) return false;
  const [known, now] = [countOf(ID_IN_TAG, prev), countOf(ID_IN_TAG, next)];
  // A table that comes into a short page brings its own.
  return 2 * known < now && now - known > countOf(START_TAG, next) - countOf(START_TAG, prev);
}

const START_TAG = /<[a-z]/gi;

function countOf(pattern: RegExp, text: string): number {
  return text.match(pattern)?.length ?? 0;
}

/** The ids in a text that are new, as they are put into the text without them. */
export function newIdsOf(text: string, known: ReadonlySet<string>): TextSplice[] {
  let before = 0;
  return [...text.matchAll(ID_IN_TAG)]
    .filter(({ 1: id }) => !known.has(id!))
    .map(({ 0: insert, index }) => {
      const splice = { index: index - before, deleteCount: 0, insert };
      before += insert.length;
      return splice;
    })
    .reverse();
}
