// The sections of a Word file: some begin a page, and some stand in columns.
import type { Element } from 'domhandler';
import { DOC_COLUMN_GAPS, DOC_DEFAULTS } from '../../page/format/document-values.ts';
import { BREAK_ATTR, COLUMN_GAP_ATTR, COLUMN_RULE_ATTR, COLUMNS_ATTR } from '../document-markup.ts';
import { attr, first, isSet } from './archive.ts';

export const PAGE_END = `<hr ${BREAK_ATTR}="page">`;
export const COLUMN_END = `<hr ${BREAK_ATTR}="column">`;

const MOST_COLUMNS = 3;

/**
 * Ends the section that began with the block at `from`, and answers where the next one begins. The last paragraph of the section before may have
 * ended its page by itself, as some programs write it: that is one new page, not two.
 */
export function endSection(blocks: string[], from: number, properties: Element, hasEndedPage: boolean): number {
  const inside = blocks.splice(from);
  const goesOn = /^(?:continuous|nextColumn)$/.test(attr(first(properties, 'type'), 'val') ?? '');
  if (from > 0 && !goesOn && !hasEndedPage && inside[0]?.startsWith(PAGE_END) === false) blocks.push(PAGE_END);
  const count = Math.min(MOST_COLUMNS, Number(attr(first(properties, 'cols'), 'num')) || 1);
  // Without columns, what would end one ends the page.
  if (count < 2) blocks.push(...inside.map((block) => block.replaceAll(COLUMN_END, PAGE_END)));
  else blocks.push(...inColumns(inside, columnAttrs(count, first(properties, 'cols'))));
  return blocks.length;
}

function columnAttrs(count: number, columns: Element | undefined): string {
  const gap = Number(attr(columns, 'space') ?? Number.NaN) / 1440;
  const [nearest] = DOC_COLUMN_GAPS.toSorted(
    (one, other) => Math.abs(Number.parseFloat(one) - gap) - Math.abs(Number.parseFloat(other) - gap),
  );
  const hasOwnGap = gap >= 0 && nearest !== DOC_DEFAULTS.columnGap;
  return `${COLUMNS_ATTR}="${count}"${hasOwnGap ? ` ${COLUMN_GAP_ATTR}="${nearest}"` : ''}${isSet(columns, 'sep') ? ` ${COLUMN_RULE_ATTR}` : ''}`;
}

/** Columns begin anew on the next page when a page is ended by hand. */
function inColumns(blocks: readonly string[], attrs: string): string[] {
  const pages: string[][] = [[]];
  for (const block of blocks) {
    const [before = '', ...behind] = block.startsWith('<table') ? [block] : block.split(PAGE_END);
    if (before) pages.at(-1)!.push(before);
    for (const part of behind) pages.push(part ? [part] : []);
  }
  return pages.flatMap((page, at) => {
    const columns = page.length > 0 ? [`<div ${attrs}>${page.join('')}</div>`] : [];
    return at > 0 ? [PAGE_END, ...columns] : columns;
  });
}
