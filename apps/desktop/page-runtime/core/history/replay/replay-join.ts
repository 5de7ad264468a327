// Joins two paragraphs again, or parts them, as they are now: others may have written in either since the person did so.
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { oneElement } from '#shared/page/dom/one-element.ts';
import type { ElementDeleteEntry, TextEditEntry } from '#shared/page/edit-operation.ts';
import { liveElementsByIds } from '../../identity/live-elements.ts';
import { stripTransientEditorChrome } from '../../operations/clean-markup.ts';
import { emitOperation } from '../../operations/emit-operation.ts';
import { innerPieces, joinPieces } from '../../operations/inner-markup.ts';
import { opOuterHTML } from '../../operations/outer-markup.ts';
import { putInner } from '../../operations/put-inner.ts';
import { recountEntry } from '../undo-budget.ts';
import type { Halves } from './moved-words.ts';
import { showOuter } from './replay-change.ts';
import { type ChildEntry, putChild, takeChild } from './replay-child.ts';
import { elementOf } from './wanted-side.ts';

/** Others have gone on writing in the second of two paragraphs that the person has joined: it is theirs as it is now. */
export function splitAgain(join: TextEditEntry, paragraph: ElementDeleteEntry): boolean {
  const first = elementOf(join);
  const second = oneElement(document, stripTransientEditorChrome(paragraph.deletedOuterHTML));
  const id = second && elementIdOf(second);
  if (!first || !id || liveElementsByIds([id]).length) return false;
  const pieces = innerPieces(first);
  const now = joinPieces(pieces);
  const known = second.innerHTML;
  const [beginning, at] = beginningsOf(known)
    .map((beginning) => [beginning, now.indexOf(beginning)] as const)
    .find(([beginning, at]) => at > 0 && now.lastIndexOf(beginning) === at) ?? ['', -1];
  second.innerHTML = now.slice(at);
  if (!beginning || now.slice(at) === known || second.innerHTML !== now.slice(at)) return false;
  const previousOuterHTML = stripTransientEditorChrome(opOuterHTML(first));
  putInner(first, now.slice(0, at), pieces);
  const newOuterHTML = stripTransientEditorChrome(opOuterHTML(first));
  emitOperation({ ...join, timestamp: Date.now(), previousOuterHTML, newOuterHTML });
  paragraph.deletedOuterHTML = second.outerHTML;
  recountEntry(paragraph);
  return putChild(paragraph, true);
}

/** What tells where a paragraph begins among other words: so many letters, or else its first word. */
function beginningsOf(html: string): string[] {
  const [word = ''] = /^(?:\s|&nbsp;|<[^<>]*>)*[^\s<>&]{2,}/.exec(html) ?? [];
  return [html.slice(0, ENOUGH), word].filter(Boolean);
}

const ENOUGH = 12;

/** Nobody has changed the words of the second of two paragraphs since the person has joined them. */
export function standsWhole(join: TextEditEntry, paragraph: ElementDeleteEntry): boolean {
  const first = elementOf(join);
  const second = oneElement(document, stripTransientEditorChrome(paragraph.deletedOuterHTML));
  return !first || !second || joinPieces(innerPieces(first)).includes(second.innerHTML);
}

/**
 * The person joins two paragraphs once more, and others have written in the second since. False when the step has done more than join
 * them.
 */
export function joinAsTheyAre(join: TextEditEntry, paragraph: ElementDeleteEntry): boolean {
  const [before, after, deleted] = [join.previousOuterHTML, join.newOuterHTML, paragraph.deletedOuterHTML].map(
    (html) => oneElement(document, stripTransientEditorChrome(html)),
  );
  const id = deleted && elementIdOf(deleted);
  const [first, second] = [elementOf(join), id ? liveElementsByIds([id])[0] : undefined];
  if (!first || !second || after?.innerHTML !== `${before?.innerHTML}${deleted?.innerHTML}`) return false;
  const previousOuterHTML = stripTransientEditorChrome(opOuterHTML(first));
  if (!joinNow(first, second, paragraph, join)) return false;
  // The next undo parts them there.
  Object.assign(join, { previousOuterHTML, newOuterHTML: stripTransientEditorChrome(opOuterHTML(first)) });
  recountEntry(join);
  return true;
}

function joinNow(first: Element, second: Element, taking: ChildEntry, step: TextEditEntry): boolean {
  const previousOuterHTML = stripTransientEditorChrome(opOuterHTML(first));
  const pieces = innerPieces(first);
  const html = joinPieces(pieces) + joinPieces(innerPieces(second));
  if (!takeChild(taking)) return false;
  putInner(first, html, pieces);
  const newOuterHTML = stripTransientEditorChrome(opOuterHTML(first));
  emitOperation({ ...step, timestamp: Date.now(), previousOuterHTML, newOuterHTML });
  return true;
}

/** All that stands in them now becomes one paragraph again. */
export function joinAgain({ operations: [split, insertion], first, second }: Halves): boolean {
  const moved = oneElement(document, insertion.insertedOuterHTML)?.innerHTML ?? '';
  if (!joinNow(first, second, insertion, split)) return false;
  // What was typed in the first half along with it.
  const unsplit = split.newOuterHTML.replace(/(?=<\/[^<>]*>$)/, () => moved);
  if (unsplit !== split.previousOuterHTML) showOuter({ ...split, newOuterHTML: unsplit }, 'before', true);
  return true;
}
