// The places of a document that its links lead to.
import { Bookmark, type ParagraphChild } from 'docx';
import type { DocxBlock, DocxParagraph } from '#shared/exports/docx-model.ts';

/** Names that the file format allows, for the ids in the page. */
export function placesOf(blocks: readonly DocxBlock[]): Map<string, string> {
  const ids = new Set<string>();
  const collect = (inner: readonly DocxBlock[]) => {
    for (const block of inner) {
      if (block.kind === 'paragraph') for (const id of block.anchors ?? []) ids.add(id);
      else if (block.kind === 'table')
        for (const { cells } of block.rows) for (const cell of cells) collect(cell.blocks ?? []);
    }
  };
  collect(blocks);
  return new Map([...ids].map((id, at) => [id, `place_${at + 1}`]));
}

/** A paragraph's content, marked as the place of its anchors. */
export function marked(
  children: ParagraphChild[],
  { anchors = [] }: DocxParagraph,
  places: ReadonlyMap<string, string>,
): ParagraphChild[] {
  return anchors.reduce<ParagraphChild[]>((inner, id) => {
    const name = places.get(id);
    return name ? [new Bookmark({ id: name, children: inner })] : inner;
  }, children);
}
