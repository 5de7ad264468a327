// The chips of linked values in a page: each wraps one mention, and those of one value share its id.
import { LINKED_VALUE_ATTR, PAIR_ATTR } from '../linked/markup.ts';
import { heldText } from './held-text.ts';

/** Bubbles from a chip that was rewritten by something else than typing; `detail.was` is its text before. */
export const LINKED_VALUE_CHANGED = 'lx:linked-value-changed';

/** Bubbles from a block of a translation pair in which a tool has changed the words; nobody has changed those of the other. */
export const PAIR_CHANGED = 'lx:pair-changed';

export const CHIP = `[${LINKED_VALUE_ATTR}]`;

/** The chips of one value, in document order. */
export function chipsOf(page: ParentNode, id: string): HTMLElement[] {
  return [...page.querySelectorAll<HTMLElement>(CHIP)].filter(
    (chip) => chip.getAttribute(LINKED_VALUE_ATTR) === id,
  );
}

/** The block of a translation pair around an element. Rows below a row are texts of their own. */
export function pairBlockAround(el: Element | null): HTMLElement | null {
  const block = el?.closest<HTMLElement>(`[${PAIR_ATTR}]`) ?? null;
  return block?.localName === 'li' && el!.closest('li') !== block ? null : block;
}

/**
 * Runs a change of words at these places. The linked values that say something else then hand it on to their other places, and texts in two
 * languages to their translation.
 */
export function handingOn<T>(places: Iterable<Element | null>, change: () => T): T {
  const around = [...places];
  const withWords = (els: Iterable<Element>) => [...new Set(els)].map((el) => ({ el, was: heldText(el) }));
  const chips = withWords(around.flatMap((place) => place?.closest(CHIP) ?? []));
  const blocks = withWords(around.flatMap((place) => pairBlockAround(place) ?? []));
  const result = change();
  const saysOther = ({ el, was }: { el: Element; was: string }) => el.isConnected && heldText(el) !== was;
  for (const { el, was } of chips.filter(saysOther))
    el.dispatchEvent(new CustomEvent(LINKED_VALUE_CHANGED, { bubbles: true, detail: { was } }));
  const pairs = Map.groupBy(blocks.filter(saysOther), ({ el }) => el.getAttribute(PAIR_ATTR));
  for (const [changed, other] of pairs.values())
    if (!other) changed!.el.dispatchEvent(new CustomEvent(PAIR_CHANGED, { bubbles: true }));
  return result;
}

/** The chip that a cell holds and nothing besides; formats may lie around it. */
export function wholeCellChip(cell: Element): HTMLElement | null {
  const [chip, ...others] = cell.querySelectorAll<HTMLElement>(CHIP);
  const isWhole = chip && !others.length && chip.textContent.trim() === cell.textContent.trim();
  return isWhole && !cell.querySelector('img, svg, video, input, button') ? chip : null;
}
