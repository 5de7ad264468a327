/**
 * Draws the selected cells: a ring around the block, a wash over all of it but the cell where it began, a handle at its
 * corner, and a wash over its letters and numbers.
 */
import { PARKED_ATTR } from '#shared/sheets/grid-attrs.ts';
import { chromeElement } from '../../core/frame/runtime-chrome.ts';
import { addressMapOf } from '../cells/table-views.ts';
import { cornerOf, headsOf } from '../view/heads.ts';
import { gridSelAnchor, gridSelDragging, gridSelFocus } from './selection-state.ts';

export const FILL_HANDLE_ATTR = 'data-lxp-fill-handle';

interface OverlayParts {
  root: HTMLElement;
  /** Over the letters and numbers, which lie over the rest. */
  heads: HTMLElement;
  frame: HTMLElement;
  /** Above, below, left and right of the anchor cell. */
  bands: HTMLElement[];
  rowStrip: HTMLElement;
  colStrip: HTMLElement;
  handle: HTMLElement;
}

interface Box {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

/** The letters and numbers stay while the sheet is scrolled, and so does what is drawn over them. */
export function followSheetScroll(): void {
  document.addEventListener('scroll', () => gridSelAnchor && placeSoon(), {
    capture: true,
    passive: true,
  });
}

/** Runs when another block, or what it holds, was painted; not while it is still being drawn, nor when it only moves. */
export function afterSelectionPainted(follow: () => void): void {
  followers.push(follow);
}

/** Paints on the next frame, however often it is asked for. */
export function paintGridSelection(): void {
  isOutdated = true;
  placeSoon();
}

export function paintGridSelectionNow(): void {
  cancelAnimationFrame(frame);
  frame = 0;
  const [anchor, focus] = [gridSelAnchor, gridSelFocus];
  const table = anchor?.isConnected ? anchor.closest('table') : null;
  const surface = table && gridSurfaceOf(table);
  watchGridTable(table ? gridGeometryTargets(table, [anchor!, focus ?? anchor!]) : []);
  for (const [at, parts] of overlays) if (at !== surface) hideAll(at, parts);
  if (surface && anchor && focus) paintSelection(overlayFor(surface), table, anchor, focus);
  if (!isOutdated || gridSelDragging) return;
  isOutdated = false;
  for (const follow of followers) follow();
}

/** What the selection of a table is drawn over. */
export function gridSurfaceOf(table: HTMLTableElement): HTMLElement | null {
  return table.closest<HTMLElement>('[data-lx-sheet-tab], [data-lx-doc-tab]');
}

export function overlayFor(surface: HTMLElement): OverlayParts {
  const known = overlays.get(surface);
  if (known?.root.isConnected) return known;
  const part = (css: string) => {
    const el = chromeElement('div', 'grid-selection');
    el.style.cssText = `position: absolute; display: none; pointer-events: none; box-sizing: border-box; ${css}`;
    return el;
  };
  const wash = 'background: rgba(12, 113, 107, .1);';
  const parts: OverlayParts = {
    root: part('display: block; inset: 0; z-index: 6; contain: layout style;'),
    heads: part('display: block; inset: 0; z-index: 10; contain: layout style;'),
    rowStrip: part(wash),
    colStrip: part(wash),
    bands: [1, 2, 3, 4].map(() => part(wash)),
    frame: part('border: 2px solid #0c716b;'),
    handle: part(
      'width: 8px; height: 8px; border: 1px solid #fff; border-radius: 1px; background: #0c716b; cursor: crosshair; pointer-events: auto;',
    ),
  };
  parts.handle.setAttribute(FILL_HANDLE_ATTR, '');
  for (const el of [parts.root, parts.heads]) el.setAttribute('contenteditable', 'false');
  parts.root.append(...parts.bands, parts.frame, parts.handle);
  parts.heads.append(parts.rowStrip, parts.colStrip);
  if (getComputedStyle(surface).position === 'static') surface.setAttribute('data-lxp-positioned', '');
  surface.append(parts.root, parts.heads);
  overlays.set(surface, parts);
  return parts;
}

const overlays = new Map<HTMLElement, OverlayParts>();
const followers: (() => void)[] = [];
let frame = 0;
/** Whoever follows hasn't heard of the last change. A whole column is too much to add up for each step of a scroll. */
let isOutdated = false;
let watched: Element[] = [];
let observer: ResizeObserver | null = null;

function placeSoon(): void {
  frame ||= requestAnimationFrame(paintGridSelectionNow);
}

function paintSelection(
  parts: OverlayParts,
  table: HTMLTableElement | null,
  anchor: HTMLTableCellElement,
  focus: HTMLTableCellElement,
): void {
  const origin = parts.root.getBoundingClientRect();
  const [one, other] = [boxOf(anchor), boxOf(focus)];
  const box: Box = {
    left: Math.min(one.left, other.left),
    top: Math.min(one.top, other.top),
    right: Math.max(one.right, other.right),
    bottom: Math.max(one.bottom, other.bottom),
  };
  const put = (el: HTMLElement, { left, top, right, bottom }: Box) => {
    const isShown = right - left > 0.5 && bottom - top > 0.5;
    el.style.display = isShown ? 'block' : 'none';
    if (!isShown) return;
    el.style.left = `${Math.round(left - origin.left)}px`;
    el.style.top = `${Math.round(top - origin.top)}px`;
    el.style.width = `${Math.round(right) - Math.round(left)}px`;
    el.style.height = `${Math.round(bottom) - Math.round(top)}px`;
  };
  put(parts.frame, box);
  const [above, below, before, behind] = parts.bands as [HTMLElement, HTMLElement, HTMLElement, HTMLElement];
  put(above, { ...box, bottom: one.top });
  put(below, { ...box, top: one.bottom });
  put(before, { left: box.left, right: one.left, top: one.top, bottom: one.bottom });
  put(behind, { left: one.right, right: box.right, top: one.top, bottom: one.bottom });
  put(parts.handle, {
    left: box.right - 4,
    top: box.bottom - 4,
    right: box.right + 4,
    bottom: box.bottom + 4,
  });
  const corner = table && cornerOf(table)?.getBoundingClientRect();
  put(parts.colStrip, corner ? { ...box, top: corner.top, bottom: corner.bottom } : NOTHING);
  put(parts.rowStrip, corner ? { ...box, left: corner.left, right: corner.right } : NOTHING);
}

/** Of a long sheet most rows aren't laid out: such a cell lies below its letter, behind the rows that are. */
function boxOf(cell: HTMLTableCellElement): Box {
  const row = cell.closest(`tr[${PARKED_ATTR}]`);
  const table = row?.closest('table');
  if (!row || !table) return cell.getBoundingClientRect();
  let laidOut: Element | null = row;
  while (laidOut?.hasAttribute(PARKED_ATTR)) laidOut = laidOut.nextElementSibling;
  const next = laidOut?.getBoundingClientRect();
  const isBelow = !next?.height || laidOut === table.tBodies[0]?.lastElementChild;
  const edge = isBelow ? table.getBoundingClientRect().bottom : next.top;
  const col = addressMapOf(table).anchor.get(cell)?.col ?? 0;
  const { letters } = headsOf(table);
  const left = letters[col]?.getBoundingClientRect().left ?? 0;
  const right = letters[col + cell.colSpan - 1]?.getBoundingClientRect().right ?? left;
  return { left, right, top: edge, bottom: edge };
}

const NOTHING: Box = { left: 0, top: 0, right: 0, bottom: 0 };

/** In a document the parts would lie among what is written. */
function hideAll(
  surface: HTMLElement,
  { root, heads, rowStrip, colStrip, bands, frame: ring, handle }: OverlayParts,
): void {
  if (surface.hasAttribute('data-lx-doc-tab')) for (const el of [root, heads]) el.remove();
  for (const el of [rowStrip, colStrip, ...bands, ring, handle]) el.style.display = 'none';
}

function gridGeometryTargets(table: HTMLTableElement, cells: readonly Element[]): Element[] {
  return [table, ...new Set(cells.flatMap((cell) => [cell, cell.parentElement ?? cell]))];
}

/** The selection follows cells that change their size. */
function watchGridTable(targets: Element[]): void {
  if (targets.length === watched.length && targets.every((el, at) => el === watched[at])) return;
  observer?.disconnect();
  watched = targets;
  observer = targets.length ? new ResizeObserver(placeSoon) : null;
  for (const target of targets) observer?.observe(target);
}
