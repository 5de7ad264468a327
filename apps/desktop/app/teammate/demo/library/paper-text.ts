// What whoever reads a sample paper reads: its words, without the signs of `blocksOf`.
import { PLAN_WORDS } from './files/pdf/floor-plan.ts';
import { type Block, blocksOf } from './paper-blocks.ts';

export function paperText(source: string): string {
  return blocksOf(source).map(wordsOf).join('\n').trim();
}

/**
 * Empty cells are dropped, so “VAT 19 % | | €210.90” reads “VAT 19 % €210.90”. A gap and a page
 * break each leave an empty line, and so does a drawing other than the floor plan, as only that
 * one has words.
 */
function wordsOf(block: Block): string {
  switch (block.kind) {
    case 'head':
      return [block.name, block.about].filter(Boolean).join('\n');
    case 'item':
      return `• ${block.text}`;
    case 'drawing':
      return block.text === 'floor-plan' ? PLAN_WORDS.join(' ') : '';
    case 'table':
      return block.rows.map(({ cells }) => cells.filter(Boolean).join(' ')).join('\n');
    case 'signatures':
      return block.names.join(' ');
    case 'gap':
    case 'page':
      return '';
    default:
      return block.text;
  }
}
