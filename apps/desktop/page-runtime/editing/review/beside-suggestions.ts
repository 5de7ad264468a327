/**
 * Whoever writes without suggesting writes the text itself. At the edge of a suggestion the browser puts their words into it,
 * and they would go with it once it is decided on: they are moved beside it.
 *
 *   a<ins>b^</ins>   "c"   a<ins>b</ins>c^
 */
import { SUGGESTED } from '#shared/documents/suggestion-marks.ts';
import { elementOf } from '../../core/frame/runtime-chrome.ts';
import { typing } from '../session/live-typing.ts';
import { suggestingAs } from './suggestions.ts';

export function installWritingBesideSuggestions(): void {
  // Some keys are written by the runtime, and nothing announces their letters but the key.
  for (const type of ['keydown', 'beforeinput', 'compositionstart'])
    document.addEventListener(type, note, true);
  for (const type of ['input', 'compositionend']) document.addEventListener(type, moveOut, true);
}

/** Moves a caret that stands at the edge of a suggestion, or in struck words, beside them. */
export function leaveSuggestion(caret: Range): void {
  for (let mark = markAt(caret.startContainer); mark; mark = markAt(mark.parentNode)) {
    const side = sideOf(mark, caret);
    if (side === 'before') caret.setStartBefore(mark);
    else if (side === 'after') caret.setStartAfter(mark);
    caret.collapse(true);
  }
}

/** The marks that the next letter may come into without belonging there. */
let reached: readonly Reached[] = [];

interface Reached {
  mark: Element;
  side: 'before' | 'after';
  length: number;
  breaks: readonly Element[];
}

function note(event: Event): void {
  if ('isComposing' in event && event.isComposing) return;
  reached = [];
  const selection = getSelection();
  if (suggestingAs !== null || !selection?.isCollapsed || !selection.rangeCount) return;
  const caret = selection.getRangeAt(0);
  const { startContainer, startOffset } = caret;
  for (let mark = markAt(startContainer); mark; mark = markAt(mark.parentNode)) {
    const side = sideOf(mark, caret);
    if (side) reached = [reachedFrom(mark, side)];
  }
  if (reached.length) return;
  // Right beside a mark, the browser writes in it all the same. From the end of a text it doesn't.
  const [before, behind] =
    startContainer instanceof Text
      ? [startOffset === 0 ? startContainer.previousSibling : null]
      : [startOffset - 1, startOffset].map((at) => startContainer.childNodes[at]);
  if (isMark(behind)) reached = [reachedFrom(behind, 'before')];
  if (isMark(before)) reached = [...reached, reachedFrom(before, 'after')];
}

function reachedFrom(mark: Element, side: Reached['side']): Reached {
  return { mark, side, length: mark.textContent!.length, breaks: [...mark.querySelectorAll('br')] };
}

function isMark(node: Node | null | undefined): node is Element {
  return node instanceof Element && node.matches(SUGGESTED);
}

function moveOut(event: Event): void {
  if (suggestingAs !== null || ('isComposing' in event && event.isComposing)) return;
  const selection = getSelection();
  const text = selection?.anchorNode;
  if (!selection || !text) return;
  const { inputType = '' } = event as Partial<InputEvent>;
  if (inputType === 'insertParagraph') dropFromNewLine(selection);
  const place = reached.find(({ mark }) => mark.contains(text)) ?? reached[0];
  reached = [];
  if (place && inputType === 'insertLineBreak') moveBreakOut(place, selection);
  if (!place?.mark.contains(text) || !(text instanceof Text)) return;
  const length = place.mark.textContent!.length - place.length;
  const end = selection.anchorOffset;
  if (length <= 0 || end < length) return;
  const typed = text.data.slice(end - length, end);
  text.deleteData(end - length, length);
  const beside = place.side === 'after' ? place.mark.nextSibling : place.mark.previousSibling;
  const words = beside instanceof Text ? beside : new Text();
  const at = place.side === 'after' ? 0 : words.length;
  words.insertData(at, typed);
  if (words !== beside) place.mark[place.side](words);
  selection.collapse(words, at + length);
  // Nothing else tells that this belongs to the word of an input method.
  if (event.type === 'compositionend') typing?.take();
}

/** At the end of a block, a second one holds the caret. */
function moveBreakOut({ mark, side, breaks }: Reached, selection: Selection): void {
  const [first, ...more] = [...mark.querySelectorAll('br')].filter((br) => !breaks.includes(br));
  if (!first) return;
  mark[side](first, ...more);
  if (!first.nextSibling) first.after(document.createElement('br'));
  const line = first.parentNode!;
  if (side === 'after') selection.collapse(line, [...line.childNodes].indexOf(first) + 1);
}

/** The line that begins behind a suggestion is no part of it. */
function dropFromNewLine(selection: Selection): void {
  const mark = markAt(selection.anchorNode);
  if (!mark || mark.textContent) return;
  const line = mark.parentElement!;
  const at = [...line.childNodes].indexOf(mark);
  mark.replaceWith(...mark.childNodes);
  selection.collapse(line, at);
}

function markAt(node: Node | null): Element | null {
  return elementOf(node)?.closest(SUGGESTED) ?? null;
}

/** Words that are to go take in none, wherever the caret is. */
function sideOf(mark: Element, caret: Range): 'before' | 'after' | null {
  const part = document.createRange();
  part.selectNodeContents(mark);
  part.setEnd(caret.startContainer, caret.startOffset);
  if (!part.toString()) return 'before';
  part.selectNodeContents(mark);
  part.setStart(caret.startContainer, caret.startOffset);
  return mark.localName === 'del' || !part.toString() ? 'after' : null;
}
