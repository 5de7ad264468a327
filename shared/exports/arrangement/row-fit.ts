// Whether things that stand side by side can be the cells of a table row on paper, and how they share its width.
import { type Band, rectRight } from './bands.ts';
import type { Box } from './box.ts';

export interface RowFitLimits {
  /** The narrowest column, in inches. */
  minCellIn: number;
  maxColumns: number;
  /** The least share of its container's width that a row takes up. */
  minSpanFraction: number;
  /** Of the document's text, in inches. */
  contentWidthIn: number;
}

export const DEFAULT_ROW_FIT: Readonly<Omit<RowFitLimits, 'contentWidthIn'>> = {
  minCellIn: 1,
  maxColumns: 6,
  minSpanFraction: 0.5,
};

/** The band's members may be listed from either side. */
export function rowFitsAsTable(
  boxes: readonly Box[],
  band: Band,
  containerWidth: number,
  limits: Pick<RowFitLimits, 'contentWidthIn'> & Partial<RowFitLimits>,
): boolean {
  const { minCellIn, maxColumns, minSpanFraction, contentWidthIn } = { ...DEFAULT_ROW_FIT, ...limits };
  if (band.length < 2 || band.length > maxColumns) return false;
  if (contentWidthIn / band.length < minCellIn) return false;
  if (containerWidth <= 0) return true;
  const members = band.map((index) => boxes[index]!);
  const span = Math.max(...members.map(rectRight)) - Math.min(...members.map(({ x }) => x));
  return span >= containerWidth * minSpanFraction;
}

const LEAST_SHARE = 5;

/** One width for each member, in percent with one decimal; together 100. */
export function columnWidthPercents(boxes: readonly Box[], band: Band): number[] {
  const widths = band.map((index) => Math.max(1, boxes[index]!.w));
  const total = widths.reduce((sum, width) => sum + width, 0);
  const shares = widths.map((width) => Math.max(LEAST_SHARE, tenths((width / total) * 100)));
  const drift = tenths(100 - shares.reduce((sum, share) => sum + share, 0));
  const last = shares.length - 1;
  const takes = shares[last]! + drift < LEAST_SHARE ? shares.indexOf(Math.max(...shares)) : last;
  return shares.map((share, at) => (at === takes ? tenths(share + drift) : share));
}

export function tenths(number: number): number {
  return Math.round(number * 10) / 10;
}
