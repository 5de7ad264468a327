// The chips of linked values in a page: each wraps one mention, and those of one value share its id.
import { LINKED_VALUE_ATTR } from '../linked/markup.ts';
import { heldText } from './held-text.ts';

/** Bubbles from a chip that was rewritten by something else than typing; `detail.was` is its text before. */
export const LINKED_VALUE_CHANGED = 'lx:linked-value-changed';

export const CHIP = `[${LINKED_VALUE_ATTR}]`;

/** The chips of one value, in document order. */
export function chipsOf(page: ParentNode, id: string): HTMLElement[] {
  return [...page.querySelectorAll<HTMLElement>(CHIP)].filter(
    (chip) => chip.getAttribute(LINKED_VALUE_ATTR) === id,
  );
}

/** Runs a change of words at these places. The linked values that say something else then hand it on to their other places. */
export function handingOn<T>(places: Iterable<Element | null>, change: () => T): T {
  const chips = new Set([...places].flatMap((place) => place?.closest(CHIP) ?? []));
  const before = [...chips].map((chip) => [chip, heldText(chip)] as const);
  const result = change();
  for (const [chip, was] of before) {
    if (chip.isConnected && heldText(chip) !== was)
      chip.dispatchEvent(new CustomEvent(LINKED_VALUE_CHANGED, { bubbles: true, detail: { was } }));
  }
  return result;
}

/** The chip that a cell holds and nothing besides; formats may lie around it. */
export function wholeCellChip(cell: Element): HTMLElement | null {
  const [chip, ...others] = cell.querySelectorAll<HTMLElement>(CHIP);
  const isWhole = chip && !others.length && chip.textContent.trim() === cell.textContent.trim();
  return isWhole && !cell.querySelector('img, svg, video, input, button') ? chip : null;
}
