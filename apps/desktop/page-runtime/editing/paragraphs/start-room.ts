/**
 * The room in front of a paragraph's lines. A hanging indent and a border both ask for padding there, so each is told
 * from the other. In text that runs from right to left it lies on the right. Lengths are in points.
 */

export interface StartRoom {
  /** Between the border and the words. */
  border: number;
  /** How far the lines after the first stand in. */
  hanging: number;
}

export type StartSide = 'left' | 'right';

export function startSideOf(block: Element): StartSide {
  return getComputedStyle(block).direction === 'rtl' ? 'right' : 'left';
}

export function readStartRoom(block: HTMLElement): StartRoom {
  const { style } = block;
  const side = startSideOf(block);
  const indent = style.textIndent.startsWith('-') ? -pointsOf(getComputedStyle(block).textIndent) : 0;
  const sides = block.getAttribute('data-lx-border');
  if (sides === 'box') return { border: pointsOf(style.paddingTop, POINTS), hanging: indent };
  const padding = pointsOf(style[PADDING[side]], POINTS);
  return { border: sides === side ? Math.max(0, padding - indent) : 0, hanging: indent };
}

/** Writes the padding for both. The text's indent is the caller's. */
export function writeStartRoom(block: HTMLElement, { border, hanging }: StartRoom): void {
  const room = border + hanging;
  block.style[PADDING[startSideOf(block)]] = room ? `${room}pt` : '';
}

const PADDING = { left: 'paddingLeft', right: 'paddingRight' } as const;
const POINTS = 1;
const PIXELS = 0.75;

function pointsOf(css: string, factor = PIXELS): number {
  return (Number.parseFloat(css) || 0) * factor;
}
