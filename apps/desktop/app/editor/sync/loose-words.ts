// Somebody deletes a row or a column in which another is writing. Until the writer has given the words a cell again, they stand in the
// table outside of all cells, and browsers would put them in front of the table: no window shows them there.
import { isOfSheet } from '#shared/page/cell-values.ts';
import { outsideScripts } from '#shared/page/outside-scripts.ts';
import type { TextSplice } from '#shared/text/text-merge.ts';
import type { TextStep } from './homeless-words.ts';

/** What takes them out of the text, from its end to its start. What an author has written there is `left`. */
export function looseWords(text: string, left: ReadonlySet<string> = new Set()): TextSplice[] {
  const found = text
    .matchAll(isOfSheet(text) ? BETWEEN_ROWS : OUTSIDE_CELLS)
    .filter(([words]) => !left.has(words))
    .map(({ 0: { length }, index }) => ({ index, deleteCount: length, insert: '' }));
  return outsideScripts(text, [...found]).reverse();
}

/** Whether the steps, which have led to this text, have put or left any there. */
export function leaveLooseWords(now: string, steps: readonly TextStep[]): boolean {
  const isSheet = isOfSheet(now);
  let is = 0;
  return steps.some(({ retain = 0, insert, delete: gone }) => {
    const at = is;
    is += retain + (typeof insert === 'string' ? insert.length : 0);
    if (isSheet) return typeof insert === 'string' && /<\/tr>\s*$/.test(now.slice(Math.max(0, at - 9), at));
    if (gone === undefined && typeof insert !== 'string') return false;
    const before = now.lastIndexOf('>', at - 1);
    const end = now.indexOf('<', before);
    if (end < at || !/\S/.test(now.slice(before + 1, end))) return false;
    return now.slice(now.lastIndexOf('<', before), end + LONGEST_NAME).match(OUTSIDE_CELLS) !== null;
  });
}

const LONGEST_NAME = 10;
const BETWEEN_ROWS = /(?<=<\/tr>\s*)[^<\s](?:[^<]*[^<\s])?(?=\s*<(?:tr|\/t(?:body|able))\b)/g;
const OUTSIDE_CELLS =
  /(?<=<(?:\/t[dhr]|t(?:able|body|foot|head|r)\b[^<>]*)>\s*)[^<\s](?:[^<]*[^<\s])?(?=\s*<(?:t[dhr]|\/t(?:able|body|foot|head|r))\b)/g;
