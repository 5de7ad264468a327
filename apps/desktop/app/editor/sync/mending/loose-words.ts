// Somebody deletes a row or a column in which another is writing. Until the writer has given the words a cell again, they stand in the
// table outside of all cells, and browsers would put them in front of the table: no window shows them there. So it is with an empty cell that
// somebody had just put into a row: browsers would make another row of it.
import { isOfSheet } from '#shared/page/format/page-kind.ts';
import { dropLooseCells } from '#shared/page/loose-cells.ts';
import { outsideScripts, SCRIPT_OR_COMMENT } from '#shared/page/outside-scripts.ts';
import type { TextSplice } from '#shared/text/text-merge.ts';
import { fromEnd } from '../shared-text.ts';
import type { Changes } from './changed-places.ts';

/** What takes them out of the text, from its end to its start. What an author has written there is `left`. */
export function looseWords(text: string, left: ReadonlySet<string> = new Set()): TextSplice[] {
  const found = text
    .matchAll(isOfSheet(text) ? BETWEEN_ROWS : OUTSIDE_CELLS)
    .flatMap(({ 1: tag, 2: words, index }) =>
      words ? [{ index: index + tag!.length, deleteCount: words.length, insert: '' }] : [],
    );
  // Most texts have none, and looking through all cells of a long sheet takes its time.
  const cells = LOOSE_CELL.test(text) ? outsideScripts(text, dropLooseCells(text)) : [];
  const isNew = ({ index, deleteCount }: TextSplice) => !left.has(text.slice(index, index + deleteCount));
  return fromEnd([...found, ...cells].filter(isNew));
}

/** Whether the changes, which have led to this text, have put or left any words there, or left a cell. */
export function leaveLooseWords(now: string, changes: Changes, isSheet: boolean): boolean {
  /** Up to there, none stand: somebody may have joined thousands of lines. */
  let looked = -1;
  return changes.some(({ is: at, removed, arrived }) => {
    if (removed && LOOSE_CELL.test(now.slice(Math.max(0, at - LONGEST_TAG), at + LONGEST_NAME))) return true;
    if (isSheet) return arrived !== '' && /<\/tr>\s*$/.test(now.slice(Math.max(0, at - 9), at));
    if (at <= looked) return false;
    const before = now.lastIndexOf('>', at - 1);
    const end = now.indexOf('<', before);
    looked = end;
    if (end < at || !/\S/.test(now.slice(before + 1, end))) return false;
    return now.slice(now.lastIndexOf('<', before), end + LONGEST_NAME).match(OUTSIDE_CELLS) !== null;
  });
}

const LONGEST_NAME = 10;
const LONGEST_TAG = 200;
const LOOSE_CELL = /<(?:\/tr|t(?:able|body|foot|head)\b[^<>]*)>\s*<t[dh]\b/i;
/** A tag with the space behind it, words, and what must follow them. All begins with a tag, which is quickly found in a long text. */
function wordsBetween(tag: string, next: string): RegExp {
  const words = `(<${tag}>\\s*)([^<\\s](?:[^<]*[^<\\s])?)(?=\\s*<(?:${next})\\b)`;
  return new RegExp(`${SCRIPT_OR_COMMENT.source}|${words}`, 'gis');
}

const BETWEEN_ROWS = wordsBetween('/tr', 'tr|/t(?:body|able)');
const OUTSIDE_CELLS = wordsBetween(
  '(?:/t[dhr]|t(?:able|body|foot|head|r)\\b[^<>]*)',
  't[dhr]|/t(?:able|body|foot|head|r)',
);
