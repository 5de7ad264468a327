/**
 * What stands in a text where a page ends: an empty fill for the rest of the page, and the gap, which holds the margin of
 * the ending sheet, the desk between the two, and the margin of the next one.
 *
 * Both are drawn by the runtime. Before a block they are blocks, between rows a row. Where a text is cut between its lines
 * the gap lies over the cut (`line-cuts`). In a text that can't be cut so they float before it: the fill, without a width,
 * reaches down to the cut, and the gap leaves no room for a line beside it.
 */
import { PAGE_FILL_ATTR, PAGE_GAP_ATTR } from '#shared/documents/document-markup.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { chromeElement, chromeStyle } from '../../core/frame/runtime-chrome.ts';

export type EndKind = 'block' | 'row' | 'cut' | 'float';

export interface EndMark {
  kind: EndKind;
  /** The margins that the blocks above and below turned out to have. */
  above: number;
  below: number;
  /** The text right above. */
  behind: Element | undefined;
  /** How large it was drawn last, what its running copies are made of, and the numbers in them. */
  size: string;
  heads: string;
  numbers: string;
  /** What the copy of the table's head below it is made of. */
  tableHead: string;
  readonly fill: HTMLElement;
  readonly gap: HTMLElement;
  /** What is put into the text: the two, or the row that holds them and the table's head once more. */
  nodes: readonly HTMLElement[];
}

export const PAGE_GAP = `[${PAGE_GAP_ATTR}]`;
export const PAGE_FILL = `[${PAGE_FILL_ATTR}]`;
/** What makes room for a gap in a text that can't be cut otherwise. */
export const FLOWN_AROUND = `[${PAGE_FILL_ATTR}="float"], [${PAGE_GAP_ATTR}="float"]`;

/** The desk that is seen between two sheets. */
export const DESK_PX = 24;

/** A row spans so many columns. */
export function makeEndMark(kind: EndKind, columns = 1): EndMark {
  const fill = makeFill();
  const gap = chromeElement('div', GAP_KIND);
  shutOut(gap);
  const drawn = { size: '', heads: '', numbers: '', tableHead: '' };
  const known = { kind, above: 0, below: 0, behind: undefined, ...drawn, fill, gap };
  if (kind !== 'row') return { ...known, nodes: [fill, gap] };
  const row = chromeElement('tr', ROW_KIND);
  shutOut(row);
  const cell = row.insertCell();
  cell.colSpan = columns;
  cell.append(fill, gap);
  return { ...known, nodes: [row] };
}

/** Also a mark that stood elsewhere: one that ended a page before a block can cut a text, and the other way round. */
export function putBefore(place: Element, { kind, fill, gap, nodes }: EndMark): void {
  gap.setAttribute(PAGE_GAP_ATTR, kind);
  fill.setAttribute(PAGE_FILL_ATTR, kind === 'block' ? '' : kind);
  place.before(...nodes);
}

export function makeFill(): HTMLElement {
  const fill = chromeElement('div', FILL_KIND);
  fill.setAttribute(PAGE_FILL_ATTR, '');
  shutOut(fill);
  return fill;
}

/** A height below nothing draws what follows nearer, over the margin of the block above. */
export function setFillHeight(fill: HTMLElement, height: number): void {
  fill.style.height = `${Math.max(0, height)}px`;
  fill.style.marginTop = height < 0 ? `${height}px` : '';
}

/** Takes out every gap and fill of a tab. */
export function removeMarks(tab: Element): void {
  for (const el of tab.querySelectorAll(ENDS)) {
    try {
      el.remove();
    } catch {
      // The others go all the same.
    }
  }
}

/** Stretches a gap that stands inside a block to the edges of the sheet. */
export function alignGapToSheet(gap: HTMLElement, tab: HTMLElement): void {
  if (gap.parentElement === tab) return;
  const inner = gap.getBoundingClientRect();
  const sheet = tab.getBoundingClientRect();
  const { marginLeft, marginRight } = getComputedStyle(gap);
  const left = sheet.left - inner.left;
  const right = inner.right - sheet.right;
  if (Math.abs(left) > 0.5) gap.style.marginLeft = `${Number.parseFloat(marginLeft) + left}px`;
  if (Math.abs(right) > 0.5) gap.style.marginRight = `${Number.parseFloat(marginRight) + right}px`;
}

/** Runs a measurement of a tab as if it had no page ends. */
export function withoutMarks<T>(tab: Element, measure: () => T): T {
  tab.setAttribute(MEASURED_ATTR, '');
  try {
    return measure();
  } finally {
    tab.removeAttribute(MEASURED_ATTR);
  }
}

export function installGapLook(): void {
  chromeStyle('lx-page-gaps-css', 'doc-page-gaps-css', LOOK);
}

const GAP_KIND = 'doc-page-gap';
const FILL_KIND = 'doc-page-fill';
const ROW_KIND = 'doc-page-row';
export const HEAD_KIND = 'doc-table-head';
const MEASURED_ATTR = 'data-lxp-measured';

function shutOut(el: HTMLElement): void {
  el.setAttribute('contenteditable', 'false');
  el.setAttribute('aria-hidden', 'true');
}

const DRAWN_ROWS = `:is([${OVERLAY_ATTR}="${ROW_KIND}"], [${OVERLAY_ATTR}="${HEAD_KIND}"])`;
const ENDS = `:is(${PAGE_GAP}, ${PAGE_FILL}, ${DRAWN_ROWS})`;

/** Each sets what a page's own styles may say about every division, row or cell. */
const LOOK = `
[${MEASURED_ATTR}] ${ENDS} { display: none !important; }
${PAGE_GAP}, ${PAGE_FILL} {
  all: unset;
  display: block;
  box-sizing: border-box;
  clear: both;
  user-select: none;
  -webkit-user-select: none;
}
${PAGE_GAP} { position: relative; cursor: default; }
[${PAGE_FILL_ATTR}="cut"] { display: none; }
[${PAGE_GAP_ATTR}="cut"] { position: absolute; }
[${PAGE_FILL_ATTR}="float"] { float: left; width: 0; }
[${PAGE_GAP_ATTR}="float"] { float: left; width: -webkit-fill-available; width: stretch; }
${PAGE_GAP}::before {
  content: "";
  position: absolute;
  inset: auto -1px var(--lxp-sheet-top, 0);
  height: ${DESK_PX}px;
  background: var(--lx-doc-mat, #f5f4f0);
  box-shadow: inset 0 1px 0 #1c232114, inset 0 5px 6px -5px #1c232124, inset 0 -1px 0 #1c23210a;
}
[${OVERLAY_ATTR}="${ROW_KIND}"] { all: unset; display: table-row; }
[${OVERLAY_ATTR}="${ROW_KIND}"] > td { all: unset; display: table-cell; }
[${OVERLAY_ATTR}="${HEAD_KIND}"] { pointer-events: none; user-select: none; -webkit-user-select: none; }
${PAGE_GAP} > [data-lxp-running] { inset-block: auto 0 !important; height: var(--lxp-sheet-top) !important; }
${PAGE_GAP} > [data-lxp-running="footer"] {
  inset-block-end: calc(var(--lxp-sheet-top) + ${DESK_PX}px) !important;
  height: var(--lxp-sheet-foot) !important;
}
@media print { ${ENDS} { display: none !important; } }`;
