/**
 * A new line in a chip. The browser goes on with a copy of the chip there, and everything that is typed next would be part
 * of the value:
 *
 *   [120^]       Enter    [120]  and a plain new line
 *   [120^ USD]   Enter    120  and  USD, which are no values any more
 */
import { CHIP, chipsOf } from '#shared/documents/dom/chips.ts';
import { LINKED_VALUE_ATTR } from '#shared/documents/linked/markup.ts';
import { chipBeforeCaret } from './chip-edges.ts';
import { chipAround, chipAtCaret, wordsOf } from './chip-words.ts';

/** Behind an input that made a new paragraph. */
export function settleNewParagraph(blockOf: (node: Node) => Element | null): void {
  const second = chipAtCaret();
  if (!second) return;
  const chips = chipsOf(document, second.getAttribute(LINKED_VALUE_ATTR) ?? '');
  const first = chips[chips.indexOf(second) - 1];
  const above = blockOf(second)?.previousElementSibling;
  const isParted = first && above?.contains(first) && !hasWordsBeside(first, 'after', above);
  if (!isParted || hasWordsBeside(second, 'before', blockOf(second)!)) return;
  const isWhole = !wordsOf(first).trim() || !wordsOf(second).trim();
  for (const chip of [first, second]) if (!isWhole || !wordsOf(chip).trim()) unwrap(chip);
}

/** Behind an input that broke the line: what follows the break is put behind the chip. */
export function settleLineBreak(): void {
  const selection = getSelection();
  const chip = chipAtCaret() ?? chipAround(selection?.anchorNode) ?? chipBeforeCaret();
  const lineBreak = chip?.querySelector('br');
  if (!chip || !lineBreak || !selection) return;
  const rest = document.createRange();
  rest.setStartBefore(lineBreak);
  rest.setEnd(chip, chip.childNodes.length);
  const behind = rest.extractContents();
  const isWhole = !behind.textContent?.trim() || !wordsOf(chip).trim();
  const moved = behind.querySelector('br')!;
  chip.after(behind);
  if (!isWhole || !wordsOf(chip).trim()) unwrap(chip);
  const next = moved.nextSibling;
  // Between the two, the browser would write before the break.
  if (next instanceof Text) selection.collapse(next, 0);
  else selection.collapse(moved.parentNode, [...moved.parentNode!.childNodes].indexOf(moved) + 1);
}

function hasWordsBeside(chip: Element, side: 'before' | 'after', block: Element): boolean {
  const beside = document.createRange();
  beside.selectNodeContents(block);
  if (side === 'before') beside.setEndBefore(chip);
  else beside.setStartAfter(chip);
  return /\S/.test(beside.toString()) || beside.cloneContents().querySelector(CHIP) !== null;
}

function unwrap(chip: Element): void {
  const selection = getSelection();
  const { anchorNode: node, anchorOffset: offset } = selection ?? {};
  const parent = chip.parentNode!;
  const index = [...parent.childNodes].indexOf(chip as ChildNode);
  const held = node && chip.contains(node);
  chip.replaceWith(...chip.childNodes);
  if (!held) return;
  if (node === chip) selection!.collapse(parent, index + offset!);
  else selection!.collapse(node, offset);
}
