/** Tells whether a suggestion says anew what is written already, and what its words would change. */

import { lineText, plainOf, type SuggestionLine, straightQuotes } from '#shared/page/suggestion/lines.ts';
import { parseSuggestion } from '#shared/page/suggestion/parse-suggestion.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { plainText, splitAtCaret } from '../reading/caret-text.ts';

/** What would be lost if the words around it were written anew. */
export const REWRITE_UNSAFE =
  'img, picture, svg, video, audio, canvas, iframe, input, select, textarea, button, table, ul, ol, sup, ins, del, ' +
  '[contenteditable="false"], [data-lx-equation], [data-lx-object], [data-lx-var], [data-lx-field], [data-lx-pending]';

/** The written line that the suggestion restates, with its text. */
export function restated(
  text: string,
  block: HTMLElement,
  caret: Range,
  host: HTMLElement,
): { el: HTMLElement; old: string } | null {
  const { before, after } = splitAtCaret(block, caret);
  if (after.trim()) return null;
  const isFresh = !before.trim();
  const lines = parseSuggestion(text, isFresh);
  if (!isFresh && lines[0] && lineText(lines[0]).trim()) return null;
  const says = lines[isFresh ? 0 : 1];
  const el = isFresh ? authoredBefore(block) : block;
  if (!says || says.kind === 'special' || !el || el === host || !host.contains(el)) return null;
  if (!el.matches('p, h1, h2, h3, h4, h5, h6') || el.querySelector(REWRITE_UNSAFE)) return null;
  const old = plainText(el.textContent);
  return restatesLine(old, lineText(says)) ? { el, old } : null;
}

/** Most of the old words come again, in their order: the same thing is said in other words. */
export function restatesLine(old: string, now: string): boolean {
  const [was, is] = [wordsOf(old), wordsOf(now)];
  if (!was.length || !is.length) return false;
  if (was.join(' ') === is.join(' ')) return true;
  if (was.length < FEWEST || is.length < FEWEST) return false;
  return commonWords(was, is) >= MOST * Math.max(was.length, is.length);
}

/** Whether a rewritten line would read differently. */
export function rewriteChanges(lines: readonly SuggestionLine[], old: string): boolean {
  const text = folded(plainOf(lines));
  return text !== '' && text !== folded(old);
}

/** The words alone: however a page breaks and keeps its spaces, and whichever form its quotation marks have. */
export function folded(text: string): string {
  return straightQuotes(oneLine(plainText(text)));
}

export function authoredBefore(el: Element): HTMLElement | null {
  let before = el.previousElementSibling;
  while (before && isOverlayElement(before)) before = before.previousElementSibling;
  return before as HTMLElement | null;
}

const FEWEST = 4;
const MOST = 0.7;
const LONGEST = 200;

function wordsOf(text: string): string[] {
  return (text.toLowerCase().match(/[\p{L}\p{N}\p{M}]+/gu) ?? []).slice(0, LONGEST);
}

/** The length of the longest row of words that both have in the same order. */
function commonWords(one: readonly string[], other: readonly string[]): number {
  let row = new Array<number>(other.length + 1).fill(0);
  for (const word of one) {
    const next = [0];
    for (let at = 0; at < other.length; at++)
      next.push(word === other[at] ? row[at]! + 1 : Math.max(row[at + 1]!, next[at]!));
    row = next;
  }
  return row.at(-1)!;
}
