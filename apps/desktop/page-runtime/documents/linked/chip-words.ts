/** The words of a chip, and the chip around the caret. */
import { CHIP } from '#shared/documents/dom/chips.ts';
import { elementOf } from '../../core/frame/runtime-chrome.ts';

/** Stands in a chip that was emptied, so that it is there for what is typed next. */
export const EMPTIED = '\u200B';

export function wordsOf(chip: Element): string {
  return chip.textContent.replaceAll(EMPTIED, '');
}

/** Formats around the words stay. */
export function setWords(chip: Element, words: string): void {
  const texts = document.createTreeWalker(chip, NodeFilter.SHOW_TEXT);
  const text = texts.nextNode() as Text | null;
  if (text && !texts.nextNode()) text.data = words;
  else chip.textContent = words;
}

export function chipAround(node: Node | null | undefined): HTMLElement | null {
  return elementOf(node)?.closest<HTMLElement>(CHIP) ?? null;
}

/** The chip that holds the caret, or the whole selection. */
export function chipAtCaret(): HTMLElement | null {
  const selection = getSelection();
  const chip = chipAround(selection?.anchorNode);
  return chip?.contains(selection!.focusNode) ? chip : null;
}
