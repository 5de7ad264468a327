/** The first place and size of something new on a slide or a grid. */
import { QR_BLOCK_MARKER } from '#shared/exports/qr-svg.ts';
import { authoredChildren } from '#shared/page/dom/authored-tree.ts';
import { writeStyle } from '#shared/page/dom/written-style.ts';
import { gridLineOffsets } from '../grid/grid-lines.ts';
import { applyGridPlacement, gridChannelFor, readGridPlacement } from '../grid/grid-placement.ts';
import { writeCoordsFromRect } from '../grid/place-at-rectangle.ts';
import { layoutContextFor } from '../layout-contexts.ts';
import { styleCanvasTable } from './canvas-table.ts';
import { __lxInsertRectHint, type InsertRect, insertSlide } from './insert-spaces.ts';

/** The style of a box that fills a rectangle of the window; null for a canvas without room. */
export function canvasRectPlacement(canvas: Element, rect: InsertRect): string | null {
  const around = insertSlide?.el === canvas ? insertSlide.around : canvas.getBoundingClientRect();
  if (around.width < 1 || around.height < 1) return null;
  const percent = (pixels: number, of: number) => Math.round((pixels / of) * 1000) / 10;
  const width = Math.min(100, Math.max(4, percent(rect.width, around.width)));
  const height = Math.min(100, Math.max(3, percent(rect.height, around.height)));
  const left = percent(rect.left - around.left, around.width);
  const top = percent(rect.top - around.top, around.height);
  return boxStyle(
    Math.min(Math.max(0, left), 100 - width),
    Math.min(Math.max(0, top), 100 - height),
    width,
    height,
  );
}

/** Each new box stands a little further down and to the right; every fifth begins anew. */
export function canvasBoxPlacement(canvas: Element, kind: keyof typeof SIZES): string {
  const placed = __lxInsertRectHint && canvasRectPlacement(canvas, __lxInsertRectHint);
  if (placed) return placed;
  const step = (authoredChildren(canvas).filter((el) => el instanceof HTMLElement).length % 5) * 4;
  const [width, height] = SIZES[kind];
  return boxStyle(Math.min(30 + step, 100 - width - 2), Math.min(30 + step, 100 - height - 2), width, height);
}

/** In percent of the slide. A QR code is read from the last row. */
const SIZES = { text: [42, 16], shape: [34, 30], code: [22, 44] } as const;

/** Gives an inserted element its cells on a grid, below everything that stands there, or its place on a canvas. */
export function applyInsertGeometry(el: HTMLElement): void {
  const context = layoutContextFor(el);
  if (!context || context.container !== el.parentElement) return;
  const { container, profile } = context;
  if (profile.coordinate === 'flow') return;
  if (profile.coordinate === 'grid-cells') {
    if (__lxInsertRectHint) {
      writeCoordsFromRect(el, __lxInsertRectHint, context);
      return;
    }
    if (readGridPlacement(el)) return;
    // The gaps of the grid keep blocks apart.
    writeStyle(el, 'margin', '0');
    const columns = Math.max(1, gridLineOffsets(container).cols.length - 1);
    const others = authoredChildren(container).filter((other) => other !== el);
    const placed = others.flatMap((other) => {
      const placement = readGridPlacement(other);
      return placement ? [{ other, placement }] : [];
    });
    const r1 = Math.max(1, ...placed.map(({ placement }) => placement.r2));
    const span = Math.min(columns, Math.max(4, Math.round(columns * WIDE)));
    const c1 = 1 + Math.floor((columns - span) / 2);
    const [model] = placed;
    const channel = model
      ? gridChannelFor(model.other as HTMLElement, model.placement)
      : { colVar: '--dx', rowVar: '--dy' };
    applyGridPlacement(el, { c1, c2: c1 + span, r1, r2: r1 + ROWS }, channel);
  } else if (!/%\s*$/.test(el.style.left)) {
    if (el.localName === 'table') styleCanvasTable(el);
    const own = (el.getAttribute('style') ?? '').trim().replace(/;$/, '');
    const kind = el.hasAttribute(QR_BLOCK_MARKER) ? 'code' : el.localName === 'div' ? 'text' : 'shape';
    const placed = canvasBoxPlacement(container, kind);
    el.setAttribute('style', [own, placed].filter(Boolean).join(';'));
    if (!__lxInsertRectHint) beginInTime(el, container);
  }
}

/** What would run out of its slide begins further up, as far as there is room. */
export function beginInTime(box: HTMLElement, canvas: Element): void {
  const around = canvas.getBoundingClientRect();
  const content = document.createRange();
  content.selectNodeContents(box);
  const bottom = Math.max(box.getBoundingClientRect().bottom, content.getBoundingClientRect().bottom);
  const over = ((bottom - around.bottom) / around.height) * 100 + EDGE;
  if (over <= 0 || !around.height) return;
  writeStyle(box, 'top', `${Math.round(Math.max(EDGE, Number.parseFloat(box.style.top) - over) * 10) / 10}%`);
}

/** In percent of the slide. */
const EDGE = 4;

/** How much of a grid's width a new block takes, and how many of its rows. */
const WIDE = 0.5;
const ROWS = 4;

function boxStyle(left: number, top: number, width: number, height: number): string {
  const [l, t, w, h] = [left, top, width, height].map((number) => Math.round(number * 10) / 10);
  return `position:absolute;left:${l}%;top:${t}%;width:${w}%;height:${h}%;margin:0;`;
}
