// What the words of a page say while changes of them are only suggested: until somebody accepts those, the old words hold.
import { SUGGESTION_ATTRS } from '../suggestion-marks.ts';

/** Words that somebody suggests to add. */
export const PENDING = `ins[${SUGGESTION_ATTRS.id}]`;
const SUGGESTED = `${PENDING}, del[${SUGGESTION_ATTRS.id}]`;

/** The text of an element without the words that somebody suggests to add. */
export function heldText(el: Element): string {
  if (!el.firstElementChild || !el.querySelector(PENDING)) return el.textContent ?? '';
  return [...el.childNodes]
    .map((node) => {
      if (!(node instanceof Element)) return node.textContent ?? '';
      return node.matches(PENDING) ? '' : heldText(node);
    })
    .join('');
}

export function holdsSuggestions(el: Element): boolean {
  return el.firstElementChild !== null && el.querySelector(SUGGESTED) !== null;
}
