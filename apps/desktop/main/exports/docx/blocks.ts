// Writes blocks as the paragraphs and tables of the package, wherever they stand: in the text, in cells, in notes and in
// running heads.
import { ColumnBreak, LineRuleType, Paragraph, type ParagraphChild, type Table } from 'docx';
import type { DocxBlock, DocxParagraph } from '#shared/exports/docx-model.ts';
import { contentsBegin, contentsEnd } from './fields.ts';
import type { Lists } from './numbering.ts';
import { type Above, type Boxed, NO_SPACE, paragraphLook } from './paragraph-look.ts';
import { marked } from './places.ts';
import { buildRuns } from './runs.ts';
import { besideStyle, type StyleLooks, type Surroundings, styleOf } from './styles.ts';
import { buildTable, type CellPlace } from './tables.ts';

export interface Writing {
  looks: StyleLooks;
  lists: Lists;
  rasters: ReadonlyMap<string, Uint8Array>;
  /** The names of the places that links lead to, by their ids. */
  places: ReadonlyMap<string, string>;
  /** In CSS pixels. */
  sheetWidth: number;
  /** The same, for the highest picture that leaves room for its caption. */
  textHeight: number;
  /** Above the text, in twentieths of a point. */
  topMargin: number;
}

export interface TextPlace extends CellPlace {
  around: Surroundings;
  /** For what may lie on a picture: each paragraph is laid on paper of this colour. */
  ownPaper?: string;
}

export function writeBlocks(
  blocks: readonly DocxBlock[],
  place: TextPlace,
  writing: Writing,
): (Paragraph | Table)[] {
  const written: (Paragraph | Table)[] = [];
  let above: Above = 'nothing';
  for (const [at, block] of blocks.entries()) {
    if (block.kind === 'section') continue;
    if (block.kind === 'paragraph') {
      const paragraph = paragraphOf(block, place, writing, above, blocks[at + 1]);
      if (!paragraph) continue;
      written.push(paragraph);
      above = block;
      continue;
    }
    // Two tables that touch would be one.
    if (above === 'table') written.push(thinLine());
    above = 'table';
    const around = block.layout === 'cards' ? place.around : 'TableText';
    written.push(buildTable(block, place, (held, cell) => writeBlocks(held, { ...cell, around }, writing)));
  }
  return written;
}

/** A paragraph that hardly takes any room. */
export function thinLine(): Paragraph {
  return new Paragraph({ spacing: { ...NO_SPACE, line: 120, lineRule: LineRuleType.EXACT } });
}

/** Undefined when all that it held was a picture that there isn't. */
function paragraphOf(
  block: DocxParagraph,
  place: TextPlace,
  writing: Writing,
  above: Above,
  next: DocxBlock | undefined,
): Paragraph | undefined {
  const { looks, places } = writing;
  const style = styleOf(block, place.around);
  const look = looks.get(style);
  const fill = block.fill && isApart(block.fill, place.behind) ? block.fill : place.ownPaper;
  const boxed: Boxed = { fill, width: place.width };
  const runs = block.runs.map((run) =>
    besideStyle(style === 'Code' ? { ...run, code: false, font: undefined } : run, look),
  );
  const words = wordsOf({ ...block, runs }, { ...place, behind: fill ?? place.behind }, writing, fill);
  const isNeeded = block.pageBreakBefore || block.anchors || block.contents;
  if (!words.length && runs.length && !isNeeded) return undefined;
  if (block.contents) {
    if (!listsHeading(above)) words.unshift(contentsBegin());
    if (!listsHeading(next)) words.push(contentsEnd());
  }
  return new Paragraph({
    ...(style !== 'Normal' && { style }),
    ...paragraphLook(block, look, boxed, above, writing),
    ...(belongsTo(next, block) && { keepNext: true }),
    // Some programs would count the lines of running heads, too.
    ...(place.around === 'Header' && { suppressLineNumbers: true }),
    children: marked([...(block.columnBreakBefore ? [new ColumnBreak()] : []), ...words], block, places),
  });
}

function listsHeading(block: Above | DocxBlock | undefined): boolean {
  return typeof block === 'object' && block.kind === 'paragraph' && block.contents !== undefined;
}

/** A caption stands on the page of its table or picture. */
function belongsTo(next: DocxBlock | undefined, { name, runs }: DocxParagraph): boolean {
  if (name === 'caption') return next?.kind === 'table';
  const isPicture = runs.length > 0 && runs.every(({ imageRef }) => imageRef);
  return isPicture && next?.kind === 'paragraph' && next.name === 'caption';
}

function wordsOf(
  block: DocxParagraph,
  place: TextPlace,
  writing: Writing,
  fill: string | undefined,
): ParagraphChild[] {
  const { rasters, places, sheetWidth, textHeight } = writing;
  const notes: TextPlace = { ...place, around: 'FootnoteText' };
  return buildRuns(block.runs, rasters, place.explicit || fill !== undefined, {
    behind: place.behind,
    width: place.width / 15,
    height: textHeight,
    places,
    sheetWidth,
    plainLinks: block.contents !== undefined,
    note: (blocks) =>
      writeBlocks(withoutTables(blocks), notes, writing).filter((one) => one instanceof Paragraph),
  });
}

/** A tint that nobody would notice on the paper is none. */
function isApart(fill: string, behind: string): boolean {
  const parts = (color: string) => [0, 2, 4].map((at) => Number.parseInt(color.slice(at, at + 2), 16));
  const [one, other] = [parts(fill), parts(behind)];
  return one.some((part, at) => Math.abs(part - other[at]!) > 6);
}

/** Notes can't hold tables: their words follow each other. */
function withoutTables(blocks: readonly DocxBlock[]): DocxBlock[] {
  return blocks.flatMap((block) => {
    if (block.kind !== 'table') return [block];
    return block.rows.flatMap(({ cells }) =>
      cells.flatMap(({ runs, blocks: held = [] }): DocxBlock[] => [
        ...(runs.length ? [{ kind: 'paragraph' as const, runs }] : []),
        ...withoutTables(held),
      ]),
    );
  });
}
