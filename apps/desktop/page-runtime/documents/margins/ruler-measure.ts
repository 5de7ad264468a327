/** Where things stand on the ruler of a document, in pixels of the window and in inches or centimetres. */
import { DOC_MODE_ATTR, PAGE_SIZE_ATTR } from '#shared/documents/document-markup.ts';
import { startSideOf } from '../../editing/paragraphs/start-room.ts';

export const PX_PER_IN = 96;
export const PT_PER_PX = 0.75;

export interface RulerUnit {
  name: 'cm' | 'in';
  px: number;
  /** Between two ticks, and what a dragged mark keeps to; in units. */
  minor: number;
  snap: number;
}

export function unit(root: Element | null): RulerUnit {
  const size = root?.getAttribute(PAGE_SIZE_ATTR) ?? 'letter';
  return /^(?:a3|a4|a5|b5)$/.test(size)
    ? { name: 'cm', px: PX_PER_IN / 2.54, minor: 0.25, snap: 0.25 }
    : { name: 'in', px: PX_PER_IN, minor: 0.125, snap: 0.0625 };
}

export interface RulerGeometry {
  pageLeft: number;
  pageWidth: number;
  /** Between the margins. */
  contentLeft: number;
  contentRight: number;
  paged: boolean;
}

export function geometry(tab: HTMLElement): RulerGeometry {
  const { left, right, width } = tab.getBoundingClientRect();
  const { paddingLeft, paddingRight } = getComputedStyle(tab);
  return {
    pageLeft: left,
    pageWidth: width,
    contentLeft: left + Number.parseFloat(paddingLeft),
    contentRight: right - Number.parseFloat(paddingRight),
    paged: tab.closest('[data-lx-doc]')?.getAttribute(DOC_MODE_ATTR) === 'paged',
  };
}

/** Where a paragraph's lines begin and end. `first` is the beginning of its first line. */
export interface Indents {
  left: number;
  right: number;
  first: number;
}

export function indentsOf(block: HTMLElement): Indents {
  const { left, right } = block.getBoundingClientRect();
  const style = getComputedStyle(block);
  const px = (value: string) => Number.parseFloat(value) || 0;
  const edges = {
    left: left + px(style.borderLeftWidth) + px(style.paddingLeft),
    right: right - px(style.borderRightWidth) - px(style.paddingRight),
  };
  const indent = px(style.textIndent);
  const first = startSideOf(block) === 'left' ? edges.left + indent : edges.right - indent;
  return { ...edges, first };
}

/** The nearest place at a whole number of steps from the origin. */
export function snapped(x: number, origin: number, { px, snap }: RulerUnit): number {
  return origin + Math.round((x - origin) / (px * snap)) * px * snap;
}

/** A length as the ruler tells it: "1.25 in". */
export function lengthText(px: number, { px: perUnit, name }: RulerUnit): string {
  return `${Number((px / perUnit).toFixed(2))} ${name}`;
}
