/** The inside of an element as the blocks that have an id, read from its text without building a page of it. */
import { ELEMENT_ID_ATTRS } from '#shared/page/element-id.ts';
import { TagReader, VOID_ELEMENTS } from '#shared/page/markup-tags.ts';

/** A block with everything up to the next one. What stands before the first has an empty id. */
export interface Block {
  readonly id: string;
  readonly markup: string;
}

export function blocksOf(html: string): Block[] {
  const starts: { id: string; at: number }[] = [{ id: '', at: 0 }];
  const tags = new TagReader(html);
  let depth = 0;
  while (tags.next()) {
    if (tags.kind === 'close') depth--;
    if (tags.kind !== 'open') continue;
    const id = depth ? null : BLOCK_ID.exec(html.slice(tags.nameEnd, tags.end))?.[1];
    if (id) starts.push({ id, at: tags.start });
    if (!VOID_ELEMENTS.has(tags.name)) depth++;
  }
  return starts
    .map(({ id, at }, i) => ({ id, markup: html.slice(at, starts[i + 1]?.at) }))
    .filter(({ markup }) => markup);
}

export function joinBlocks(blocks: readonly Block[]): string {
  return blocks.map(({ markup }) => markup).join('');
}

/** Whether the element with this id is the block or stands in it. */
export function holdsId(block: Block, id: string): boolean {
  return block.id === id || block.markup.includes(`="${id}"`);
}

/** The id of the element that the markup begins with. */
export function idOfMarkup(html: string): string | null {
  return BLOCK_ID.exec(html.slice(0, html.indexOf('>')))?.[1] ?? null;
}

const BLOCK_ID = new RegExp(`\\s(?:${ELEMENT_ID_ATTRS.join('|')})="([^"]+)"`);
