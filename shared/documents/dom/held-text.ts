// What the words of a page say while changes of them are only suggested: until somebody accepts those, the old words hold.
import { oneLine } from '../../text/one-line.ts';
import { SUGGESTION_ATTRS } from '../suggestion-marks.ts';

/** Words that somebody suggests to add. */
export const PENDING = `ins[${SUGGESTION_ATTRS.id}]`;
const SUGGESTED = `${PENDING}, del[${SUGGESTION_ATTRS.id}]`;

/** The text of an element without the words that somebody suggests to add. `lineEnd` stands for its line breaks. */
export function heldText(el: Element, lineEnd = ''): string {
  const isPlain = !el.firstElementChild || (!lineEnd && !el.querySelector(PENDING));
  return isPlain ? (el.textContent ?? '') : readHeld(el, lineEnd);
}

/** The same on one line. */
export function heldLine(el: Element): string {
  return oneLine(heldText(el, ' '));
}

export function holdsSuggestions(el: Element): boolean {
  return el.firstElementChild !== null && el.querySelector(SUGGESTED) !== null;
}

function readHeld(el: Element, lineEnd: string): string {
  let text = '';
  for (const node of el.childNodes) {
    if (node.nodeType === TEXT) text += node.textContent;
    if (node.nodeType !== ELEMENT) continue;
    const child = node as Element;
    if (child.localName === 'br') text += lineEnd;
    else if (!child.matches(PENDING)) text += readHeld(child, lineEnd);
  }
  return text;
}

const ELEMENT = 1;
const TEXT = 3;
