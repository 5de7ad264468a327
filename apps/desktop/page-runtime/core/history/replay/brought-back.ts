/**
 * Somebody was in the middle of a word in a row that this person deleted, so it came back for both of them. Undo must not put it in
 * once more.
 */
import { elementAt, ID_IN_TAG } from '#shared/page/mend-blocks.ts';
import { cellsOf } from '#shared/page/rows-beside-columns.ts';
import { computeMinimalEdit } from '#shared/text/text-merge.ts';
import { withSplices } from '#shared/text/with-splices.ts';

/**
 * The page as it is `wanted` and as it is `now`, without what `written` lacks and stands in both. Rows that have come back stay where they are
 * now, and get their other words again. Cells whose column had gone return to that, with what was written in them since.
 */
export function withoutBroughtBack(
  wanted: string,
  written: string,
  now: string,
): [wanted: string, now: string] {
  const edit = computeMinimalEdit(written, wanted);
  // It may begin in the middle of the tag: two rows can begin with the same letters.
  const start = edit ? Math.max(0, wanted.lastIndexOf('<', edit.index)) : 0;
  const missing = edit ? idsIn(wanted.slice(start, edit.index + edit.insert.length + LONGEST_TAG)) : [];
  if (!missing.length) return [wanted, now];
  const [known, there] = [written, now].map((html) => new Set(idsIn(html))) as [Set<string>, Set<string>];
  // Nothing had an id then.
  if (!known.size && wordsOf(written).length) return [wanted, now];
  let [text, left] = [wanted, now];
  /** Nothing in them is looked at by itself. */
  const whole: string[] = [];
  for (const mark of missing) {
    if (known.has(mark) || !there.has(mark) || whole.some((html) => html.includes(mark))) continue;
    const deleted = elementWith(text, mark);
    // It was there all along, and has only got its id since.
    if (deleted && (idsIn(deleted).some((id) => known.has(id)) || written.includes(withoutIds(deleted))))
      continue;
    const back = deleted && elementWith(left, mark);
    if (!back) continue;
    const isCell = /^<t[dh]\b/.test(deleted);
    const filled = isCell || holdsWordsOf(back, deleted) ? back : filledFrom(back, deleted);
    if (filled === null) whole.push(deleted);
    else if (isCell) {
      whole.push(deleted);
      left = left.replace(back, () => '');
      if (wordsOf(back).length) text = text.replace(deleted, () => back);
    } else {
      text = text.replace(deleted, () => '');
      left = left.replace(back, () => filled);
    }
  }
  return [text, left];
}

/** The row with the words that it had in those cells that are empty now. Null where it is none, or has merged cells. */
function filledFrom(row: string, deleted: string): string | null {
  const [cells, old] = [cellsOf(row), cellsOf(deleted)];
  if (!row.startsWith('<tr') || !cells.length || !old.length) return null;
  const splices = cells.flatMap(({ id, index, markup }, at) => {
    const was = cells.length === old.length ? old[at] : old.find((one) => id && one.id === id);
    return was && !wordsOf(markup).length ? [{ index, deleteCount: markup.length, insert: was.markup }] : [];
  });
  return withSplices(row, splices.reverse());
}

/** It may end in the middle of one, too. */
const LONGEST_TAG = 500;

function idsIn(html: string): string[] {
  return Array.from(html.matchAll(ID_IN_TAG), ([mark]) => mark);
}

function withoutIds(html: string): string {
  return html.replace(ID_IN_TAG, '');
}

function elementWith(html: string, mark: string): string | null {
  const at = html.indexOf(mark);
  return at < 0 ? null : elementAt(html, html.lastIndexOf('<', at));
}

/** The last of them may have been written to its end since. */
function holdsWordsOf(back: string, deleted: string): boolean {
  const words = wordsOf(back);
  return wordsOf(deleted).every((word) => words.some((one) => one.startsWith(word)));
}

function wordsOf(html: string): string[] {
  return html.replace(/<[^>]*>|&nbsp;/g, ' ').match(/\S+/g) ?? [];
}
