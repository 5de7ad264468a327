/** What a drag on the ruler does: the margins are the page's, the indents those of the selected paragraphs. */
import { PAGE_MARGIN_ATTR } from '#shared/documents/document-markup.ts';
import { documents } from '../../core/neighbours/documents.ts';
import { dropEmptyStyle } from '../../core/operations/clean-markup.ts';
import { runDocumentTool } from '../../editing/paragraphs/document-editor.ts';
import { eachBlock } from '../../editing/paragraphs/first-line.ts';
import { readStartRoom, startSideOf, writeStartRoom } from '../../editing/paragraphs/start-room.ts';
import { applyDocPageSetup } from '../document-look.ts';
import { type Indents, indentsOf, PT_PER_PX, type RulerGeometry, type RulerUnit } from './ruler-measure.ts';

export type RulerHandle = 'margin-left' | 'margin-right' | 'left' | 'right' | 'first';

/** The narrowest a column of text may get. */
const LEAST_PX = 48;

/** Where a handle may stand. */
export function boundsOf(handle: RulerHandle, sheet: RulerGeometry, now: Indents | null): [number, number] {
  const { pageLeft, pageWidth, contentLeft, contentRight } = sheet;
  const middle = pageLeft + pageWidth / 2;
  if (handle === 'margin-left') return [pageLeft, middle - LEAST_PX];
  if (handle === 'margin-right') return [middle + LEAST_PX, pageLeft + pageWidth];
  if (handle === 'right') return [Math.max(now?.left ?? 0, now?.first ?? 0) + LEAST_PX, contentRight];
  return [contentLeft, (now?.right ?? contentRight) - LEAST_PX];
}

/** Both margins of a page are equal. */
export function setPageMargin(px: number, unit: RulerUnit): void {
  const length = Number((px / unit.px).toFixed(4));
  applyDocPageSetup({ [PAGE_MARGIN_ATTR]: `${length}${unit.name}` }, 'Margins');
  documents.schedulePagination();
}

/** Moves one indent of every selected paragraph by so much. */
export function moveIndent(handle: 'left' | 'right' | 'first', to: number): void {
  runDocumentTool((host) =>
    eachBlock(host, 'Indent', (block) => {
      const now = indentsOf(block);
      const wanted = { ...now, [handle]: to };
      // The first line keeps its distance from the others.
      if (handle === startSideOf(block)) wanted.first += to - now[handle];
      writeIndents(block, now, wanted);
      dropEmptyStyle(block);
    }),
  );
}

/**
 * A first line that begins before the others hangs into room that the paragraph keeps for it, as everywhere in the
 * program; one that begins behind them is an indent.
 */
function writeIndents(block: HTMLElement, now: Indents, wanted: Indents): void {
  const side = startSideOf(block);
  const inwards = side === 'left' ? 1 : -1;
  const end = side === 'left' ? 'right' : 'left';
  const { border, hanging } = readStartRoom(block);
  const margins = getComputedStyle(block);
  const marginOf = (edge: 'left' | 'right') =>
    Number.parseFloat(edge === 'left' ? margins.marginLeft : margins.marginRight) || 0;
  const starts = marginOf(side) + (wanted[side] - now[side]) * inwards + hanging / PT_PER_PX;
  const ends = marginOf(end) + (now[end] - wanted[end]) * inwards;
  const indent = (wanted.first - wanted[side]) * inwards;
  const hangs = Math.max(0, -indent);

  writeMargin(block, side, starts - hangs);
  if (wanted[end] !== now[end]) writeMargin(block, end, ends);
  block.style.textIndent = Math.abs(indent) < 0.5 ? '' : `${points(indent)}pt`;
  if (hangs || hanging) writeStartRoom(block, { border, hanging: points(hangs) });
}

function writeMargin(block: HTMLElement, side: 'left' | 'right', px: number): void {
  const value = px < 0.5 ? '' : `${points(px)}pt`;
  if (side === 'left') block.style.marginLeft = value;
  else block.style.marginRight = value;
}

function points(px: number): number {
  return Number((px * PT_PER_PX).toFixed(2));
}
