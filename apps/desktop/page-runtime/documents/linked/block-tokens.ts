/** A block with linked values as the text that is sent to be translated, and back. */

import { CHIP } from '#shared/documents/dom/chips.ts';
import { holdsSuggestions, PENDING } from '#shared/documents/dom/held-text.ts';
import { chipToken, readChipTokens } from '#shared/documents/linked/chip-tokens.ts';
import { LINKED_VALUE_ATTR, PAIR_ATTR } from '#shared/documents/linked/markup.ts';
import { findPlaces } from '#shared/documents/linked/places.ts';
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { setWords, wordsOf } from './chip-words.ts';

export function withChipTokens(block: Element): { text: string; chips: HTMLElement[] } {
  const chips: HTMLElement[] = [];
  return { text: writtenText(block, (chip) => chipToken(chips.push(chip), wordsOf(chip))), chips };
}

/**
 * As a reader sees it: with line breaks, and without what the runtime has drawn between the words. The lists below a translated
 * row's words are texts of their own.
 */
export function writtenText(node: Node, ofChip: (chip: HTMLElement) => string = wordsOf): string {
  if (node instanceof Text) return node.data;
  if (!(node instanceof HTMLElement) || isOverlayElement(node)) return '';
  if (node.localName === 'br') return '\n';
  if (node.matches(`${PENDING}, ${BELOW_ROW}`)) return '';
  if (node.hasAttribute(LINKED_VALUE_ATTR)) return ofChip(node);
  return [...node.childNodes].map((child) => writtenText(child, ofChip)).join('');
}

const BELOW_ROW = `li[${PAIR_ATTR}] > ul, li[${PAIR_ATTR}] > ol`;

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

/**
 * Whether the block holds something besides words, such as a picture, a formula, the mark of a footnote, rows of a list or a suggestion,
 * that a text can't carry.
 */
export function holdsMoreThanWords(block: Element): boolean {
  if (holdsSuggestions(block) || block.querySelector('math, [data-lx-equation], ul, ol, table')) return true;
  return [...block.querySelectorAll('*')].some(
    (el) => el.localName !== 'br' && !el.textContent.trim() && !isOverlayElement(el) && !el.matches(CHIP),
  );
}

/** Words that are bold, a link or the like in the block keep that where the new text still says them. */
export function withFormats(nodes: readonly Node[], block: Element): Node[] {
  const formatted = [...block.children].filter(
    (el) => !isOverlayElement(el) && !el.matches(CHIP) && !el.querySelector(CHIP) && el.textContent.trim(),
  );
  return nodes.flatMap((node) => {
    if (!(node instanceof Text)) return node;
    const pieces: Node[] = [];
    let rest = node.data;
    for (const el of [...formatted]) {
      const place = findPlaces(rest, el.textContent)[0];
      if (!place) continue;
      formatted.splice(0, formatted.indexOf(el) + 1);
      if (place.at) pieces.push(new Text(rest.slice(0, place.at)));
      pieces.push(el);
      rest = rest.slice(place.at + place.len);
    }
    return rest ? [...pieces, new Text(rest)] : pieces;
  });
}
