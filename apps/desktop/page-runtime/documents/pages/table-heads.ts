/**
 * The head of a table stands once more above the rows with which a page begins, as it does in print. The runtime draws the
 * copies, as rows of the table between the end of the page and its first row.
 */
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { type EndMark, HEAD_KIND } from './page-gaps.ts';
import { bareCopy, NOTED } from './running-heads.ts';

/** A head as it looks above the rows of other pages. */
export interface DrawnHead {
  rows: readonly HTMLElement[];
  /** Copies that were made of the same need not be made again. */
  key: string;
}

/** Only reads the page: a text may have hundreds of pages, and asking for looks between their copies would style it anew for each. */
export function drawHead(head: HTMLTableSectionElement): DrawnHead {
  const rows = Array.from(head.rows, (row) => copyOf(row, head));
  return { rows, key: rows.map((row) => row.outerHTML.replaceAll(NOTED, '')).join('') };
}

/** Puts the head behind the mark of a page's end; null takes it away. What still looks like that stays. */
export function repeatHead(mark: EndMark, head: DrawnHead | null): void {
  const key = head?.key ?? '';
  if (mark.tableHead === key) return;
  mark.tableHead = key;
  const [end, ...old] = mark.nodes;
  for (const row of old) row.remove();
  const copies = (head?.rows ?? []).map((row) => row.cloneNode(true) as HTMLElement);
  end!.after(...copies);
  mark.nodes = [end!, ...copies];
}

function copyOf(row: HTMLTableRowElement, head: HTMLTableSectionElement): HTMLElement {
  const copy = bareCopy(row);
  // The page's own styles may say something about heads, and the copies stand in none.
  [...row.cells].forEach((cell, at) => {
    const look = getComputedStyle(cell);
    for (const name of LOOK) copy.cells[at]?.style.setProperty(name, look.getPropertyValue(name));
  });
  const grounds = [row, head].map((el) => getComputedStyle(el).backgroundColor);
  copy.style.backgroundColor = grounds.find((color) => color !== CLEAR) ?? CLEAR;
  copy.setAttribute(OVERLAY_ATTR, HEAD_KIND);
  copy.setAttribute('contenteditable', 'false');
  copy.setAttribute('aria-hidden', 'true');
  return copy;
}

const CLEAR = 'rgba(0, 0, 0, 0)';
const LOOK = [
  'background-color',
  'color',
  'font-size',
  'font-weight',
  'letter-spacing',
  'text-align',
  'text-transform',
  'vertical-align',
];
