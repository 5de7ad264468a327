// What a page shows side by side (cards, columns, a row of figures) as tables. It is all or nothing: where one of the
// children can't be a cell, the container is written from top to bottom.
import { type Band, classifyArrangement } from '../../arrangement/bands.ts';
import type { Box } from '../../arrangement/box.ts';
import { planGrid } from '../../arrangement/grid-plan.ts';
import { rowFitsAsTable } from '../../arrangement/row-fit.ts';
import type { DocxBlock, DocxCell } from '../../docx-model.ts';
import { backdropOf, seenColor } from './colors.ts';
import { isLineOfBoxes, type LaidOut, laidOutChildren } from './laid-out.ts';
import { blocksOf, type Walk } from './walk.ts';

/** Whether the element's children stood side by side and were written so. */
export function emitArrangement(walk: Walk, element: Element): boolean {
  // An element whose attempt failed before is written from top to bottom at once. It can be
  // visited again when a container around it fails and its children are walked a second time.
  if (!walk.args.cardRows || element.childElementCount < 2 || walk.notCells.has(element)) return false;
  const style = getComputedStyle(element);
  // Cells are made from child elements alone, so words that stand directly in the container would
  // be lost.
  if (style.columnCount !== 'auto' || style.columnWidth !== 'auto' || hasLooseWords(element)) return false;
  const children = laidOutChildren(element);
  if (children.length < 2 || children.some(({ element: child }) => isWordsInLine(child))) return false;
  const arrangement = classifyArrangement(children);
  if (arrangement.kind !== 'row' && arrangement.kind !== 'grid') return false;
  // A single row is passed on as one band, so rows and grids take the same path.
  const bands = arrangement.kind === 'row' ? [arrangement.order] : arrangement.rows;
  const { left, top, width, height } = element.getBoundingClientRect();
  const around = element.parentElement?.getBoundingClientRect().width ?? 0;
  // Within a parent 600 wide, a line of boxes 299 wide is refused and one 300 wide goes on.
  if (isLineOfBoxes(element) && width < around / 2) return false;
  const isDone = emitBands(
    ...([walk, children, bands] as const),
    { x: left, y: top, w: width, h: height },
    style.direction === 'rtl',
  );
  if (!isDone) walk.notCells.add(element);
  return isDone;
}

/**
 * Blocks are gathered aside and reach `walk.out` at the very end, so after false the caller can
 * write the same children in another way.
 */
export function emitBands(
  walk: Walk,
  children: readonly LaidOut[],
  written: readonly Band[],
  container: Box,
  isRtl: boolean,
): boolean {
  // Right to left, a band [0, 1] becomes [1, 0]. `toReversed` copies, so the caller's bands stay
  // as they are.
  const bands = isRtl ? written.map((band) => band.toReversed()) : written;
  const isRow = (band: Band) => band.length > 1;
  if (!bands.some(isRow)) return false;
  const limits = { contentWidthIn: walk.widthIn || 6.5 };
  // The widths of the rows are tested before a child is visited, because a visit changes the walk.
  if (!bands.filter(isRow).every((band) => rowFitsAsTable(children, band, container.w, limits))) return false;

  // This is what a visit may change besides the blocks. The notes are copied because the set
  // itself goes on changing.
  const before = { refs: walk.rasterRefs.length, notes: new Set(walk.notes), lead: walk.lead };
  const blocks: DocxBlock[] = [];
  for (const segment of segmentsOf(bands)) {
    const made = isRow(segment[0]!)
      ? cardsTable(walk, children, segment, container, isRtl)
      : blocksIn(walk, children[segment[0]![0]!]!.element);
    if (!made) {
      // With 3 references before and 5 now, the last 2 are dropped, as the children will be
      // visited once more.
      walk.rasterRefs.length = before.refs;
      for (const note of walk.notes) if (!before.notes.has(note)) walk.notes.delete(note);
      walk.lead = before.lead;
      return false;
    }
    blocks.push(...made);
  }
  if (!blocks.length) return false;
  walk.out.push(...blocks);
  return true;
}

/** Rows that follow each other are one table; what stands alone is none. */
function segmentsOf(bands: readonly Band[]): Band[][] {
  // Bands [0,1], [2], [3,4], [5,6] give three segments: a table of one row, a lone child, and a
  // table of two rows.
  const segments: Band[][] = [];
  for (const band of bands) {
    const last = segments.at(-1);
    if (band.length > 1 && last && last[0]!.length > 1) last.push(band);
    else segments.push([band]);
  }
  return segments;
}

function blocksIn(walk: Walk, element: Element): DocxBlock[] {
  const { lead, within } = walk;
  const blocks = blocksOf(walk, () => walk.visit(element), { lead, within });
  // The lead is used up once something was written. A child without blocks leaves it for the next
  // segment.
  if (blocks.length) walk.lead = {};
  return blocks;
}

function cardsTable(
  walk: Walk,
  children: readonly LaidOut[],
  bands: readonly Band[],
  container: Box,
  isRtl: boolean,
): DocxBlock[] | null {
  const rows: { cells: DocxCell[] }[] = [];
  for (const planned of planGrid(children, bands, container).rows) {
    const cells: DocxCell[] = [];
    for (const { index, colSpan, widthPct } of planned) {
      // A gap in the grid keeps its span and width as an empty cell, so the cells after it stay in
      // their columns.
      if (index === undefined) {
        cells.push({ runs: [], colSpan, widthPct, spacer: true });
        continue;
      }
      const { element } = children[index]!;
      const fill = backdropOf(element);
      // The cell's own fill is the ground for what is in it, and its width is a share: 50 percent
      // of 6.5 inches is 3.25.
      const blocks = blocksOf(walk, () => walk.visit(element), {
        ground: fill,
        inTable: walk.inTable,
        widthIn: (walk.widthIn * widthPct) / 100,
      });
      // One child without content gives up the whole table, and `emitBands` then undoes what the
      // cells before it left in the walk.
      if (!blocks.length) return null;
      const line = frameOf(element);
      cells.push({
        runs: [],
        blocks,
        colSpan,
        widthPct,
        ...(fill !== walk.ground && { fill }),
        ...(line && { line }),
      });
    }
    if (cells.length) rows.push({ cells });
  }
  if (!rows.length) return null;
  const anchors = walk.lead;
  walk.lead = {};
  const table: DocxBlock = { kind: 'table', layout: 'cards', rows, ...(isRtl && { rtl: true }) };
  // A page that begins here, or a link that leads here, needs a paragraph.
  return Object.keys(anchors).length ? [{ kind: 'paragraph', runs: [], ...anchors }, table] : [table];
}

/** The colour of a card's edge. */
function frameOf(element: Element): string | undefined {
  const style = getComputedStyle(element);
  // Top and left must both have a width, so a card with a mere stripe on one side has no frame.
  const isFramed = [style.borderTopWidth, style.borderLeftWidth].every((width) => Number.parseFloat(width) > 0);
  return isFramed ? seenColor(style.borderTopColor, element) : undefined;
}

function hasLooseWords(element: Element): boolean {
  // Line breaks and spaces between the tags don't count as words.
  return [...element.childNodes].some((node) => node.nodeType === Node.TEXT_NODE && node.nodeValue?.trim());
}

function isWordsInLine(element: Element): boolean {
  const { display, float } = getComputedStyle(element);
  return display === 'inline' && float === 'none';
}
