// The paper of a tab: how much text fits on a page, and what lies around it.
import { DESK_PX } from './page-gaps.ts';

export interface Sheet {
  /** How much text fits on a page. */
  room: number;
  top: number;
  foot: number;
  left: number;
  right: number;
  width: number;
}

/** However wide somebody makes the margins, every page takes a few lines. */
const LOWEST_ROOM_PX = 48;

export function sheetOf(tab: HTMLElement): Sheet {
  const style = getComputedStyle(tab);
  const pixels = (length: string) => Number.parseFloat(length) || 0;
  const top = pixels(style.paddingTop);
  const foot = pixels(style.paddingBottom);
  const height = pixels(style.minHeight);
  // Without the style of documents there is no paper, and so one long page.
  const room = height ? Math.max(LOWEST_ROOM_PX, wholePixels(height - top - foot)) : Number.POSITIVE_INFINITY;
  return {
    room,
    top,
    foot,
    left: pixels(style.paddingLeft),
    right: pixels(style.paddingRight),
    width: tab.offsetWidth,
  };
}

/** A print has room for as many, also where the last of them reaches into the margin. */
function wholePixels(height: number): number {
  return Math.ceil(height - ROUNDING);
}

const ROUNDING = 0.01;

/** From the text of one page to that of the next. */
export function betweenPages({ top, foot }: Sheet): number {
  return foot + DESK_PX + top;
}
