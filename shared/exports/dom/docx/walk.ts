// What the parts of the walk through a page share while a document is read from it.
import type { DocxWalkArgs } from '../../capture-routines.ts';
import type { DocxBlock, DocxParagraph, DocxRun } from '../../docx-model.ts';
import type { GeneratedWords } from './generated-words.ts';

export interface Walk {
  readonly args: DocxWalkArgs;
  /** Where blocks go; a cell's walk has a list of its own. */
  out: DocxBlock[];
  /** The width of the text here, in inches. */
  widthIn: number;
  /** What the file has behind its text here, as `rgb()`. */
  ground: string;
  /** Only the next paragraph gets this. */
  lead: Partial<DocxParagraph>;
  /** Every paragraph gets this, until it is taken back. */
  within: Partial<DocxParagraph>;
  /** Pictures that the next paragraph flows around. */
  floating: DocxRun[];
  readonly rasterRefs: string[];
  /** How many elements have been marked for a picture, also those that weren't needed in the end. */
  marked: number;
  readonly words: GeneratedWords;
  /** The ids that some link of the page leads to. */
  readonly targets: ReadonlySet<string>;
  /** Notes that stand at their marks already. */
  readonly notes: Set<Element>;
  /** Containers whose children turned out to be no cells. */
  readonly notCells: WeakSet<Element>;
  inTable: boolean;
  /** Writes an element as blocks. */
  visit(element: Element): void;
}

/** The blocks that `work` writes, with nothing of what goes on around it. */
export function blocksOf(walk: Walk, work: () => void, own: Partial<Walk> = {}): DocxBlock[] {
  const { out, lead, within, floating, ground, widthIn, inTable } = walk;
  const blocks: DocxBlock[] = [];
  Object.assign(walk, { lead: {}, within: {}, floating: [], ...own, out: blocks });
  try {
    work();
    // No words came that they could stand beside.
    if (walk.floating.length) blocks.push({ kind: 'paragraph', runs: walk.floating });
  } finally {
    Object.assign(walk, { out, lead, within, floating, ground, widthIn, inTable });
  }
  return blocks;
}
