// One section of a document as a model gives it: paragraphs, lists and the like, without markup.
import { listIn, objectIn } from '../../values/given.ts';
import { line, prose } from './clean-text.ts';

/**
 * `item` and `text` are lengths, `blocks` and `items` are counts. A heading has its own, shorter
 * length in readBlock.
 */
export const SECTION_LIMITS = { blocks: 12, items: 10, item: 300, text: 1500 } as const;

export type SectionBlock =
  { type: 'ul' | 'ol'; items: string[] } | { type: 'p' | 'h3' | 'quote'; text: string };

export function cleanSectionBlocks(value: unknown): SectionBlock[] {
  const blocks: SectionBlock[] = [];
  for (const entry of listIn(value)) {
    // Counts the blocks kept, not the entries read, so unusable entries don't use up the limit.
    if (blocks.length === SECTION_LIMITS.blocks) break;
    const block = readBlock(objectIn(entry));
    if (block) blocks.push(block);
  }
  return blocks;
}

function readBlock({ type, items, text }: Record<string, unknown>): SectionBlock | undefined {
  if (type === 'ul' || type === 'ol') {
    // Empty items go before the list is cut, so they take no place among the ten.
    const lines = listIn(items)
      .map((item) => line(item, SECTION_LIMITS.item))
      .filter(Boolean);
    return lines.length > 0 ? { type, items: lines.slice(0, SECTION_LIMITS.items) } : undefined;
  }
  if (type !== 'p' && type !== 'h3' && type !== 'quote') return undefined;
  // Line breaks that prose keeps become single blanks: "a\n\nb" ends as "a b".
  const words = prose(text, type === 'h3' ? 120 : SECTION_LIMITS.text).replace(/ ?\n+ ?/g, ' ');
  return words ? { type, text: words } : undefined;
}
