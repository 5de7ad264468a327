/** A block with linked values as the text that is sent to be translated, and back. */

import { chipToken, readChipTokens } from '#shared/documents/linked/chip-tokens.ts';
import { LINKED_VALUE_ATTR } from '#shared/documents/linked/markup.ts';
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { setWords, wordsOf } from './chip-words.ts';

export function withChipTokens(block: Element): { text: string; chips: HTMLElement[] } {
  const chips: HTMLElement[] = [];
  return { text: writtenText(block, (chip) => chipToken(chips.push(chip), wordsOf(chip))), chips };
}

/** As a reader sees it: with line breaks, and without what the runtime has drawn between the words. */
export function writtenText(node: Node, ofChip: (chip: HTMLElement) => string = wordsOf): string {
  if (node instanceof Text) return node.data;
  if (!(node instanceof HTMLElement) || isOverlayElement(node)) return '';
  if (node.localName === 'br') return '\n';
  if (node.hasAttribute(LINKED_VALUE_ATTR)) return ofChip(node);
  return [...node.childNodes].map((child) => writtenText(child, ofChip)).join('');
}

/** The same chips with their new words, and the text between them; null when a chip is missing or named twice. */
export function fromChipTokens(text: string, chips: readonly HTMLElement[]): Node[] | null {
  const parts = readChipTokens(text, chips.length);
  return (
    parts?.flatMap((part): Node | Node[] => {
      if (typeof part === 'string') return withLineBreaks(part);
      const chip = chips[part.chip - 1]!;
      if (part.words) setWords(chip, part.words);
      return chip;
    }) ?? null
  );
}

function withLineBreaks(text: string): Node[] {
  return text
    .split('\n')
    .flatMap((line, index) => [
      ...(index ? [document.createElement('br')] : []),
      ...(line ? [new Text(line)] : []),
    ]);
}
