/**
 * Lines stay with the shapes that they join. A shape that moves takes the ends along; a line that is moved by hand lets
 * go of its shapes.
 */
import { siteCentre } from '#shared/draw/canvas-geometry.ts';
import { type Connector, type ConnectorEnd, layout } from '#shared/draw/connector.ts';
import { elementIdOf, elementsHolding } from '#shared/page/dom/id-marks.ts';
import { writtenStyle } from '#shared/page/dom/written-style.ts';
import type { UndoEntry } from '#shared/page/edit-operation.ts';
import { type CanvasPoint, LINE_ATTRS } from '#shared/page/format/drawing-values.ts';
import { aspectOf, rectOf } from './canvas-places.ts';
import { paintConnector, readConnector, renderConnector, writeEnds } from './connector-box.ts';

export const BOUND_LINE = `[${LINE_ATTRS.fromEl}], [${LINE_ATTRS.toEl}]`;
export const SLIDE = '[data-lumivex-slide]';

/** How far a box was moved away from where its line runs, in percent of the canvas. */
export function driftOf(box: Element, connector: Connector, aspect: number): CanvasPoint {
  const [left, top] = ['left', 'top'].map((side) => {
    const written = writtenStyle(box, side);
    return /%\s*$/.test(written) ? Number.parseFloat(written) : Number.NaN;
  }) as [number, number];
  if (!Number.isFinite(left) || !Number.isFinite(top)) return { x: 0, y: 0 };
  const place = layout(connector, aspect).box;
  const beyondRounding = (distance: number) => (Math.abs(distance) > 0.001 + 1e-9 ? distance : 0);
  return { x: beyondRounding(left - place.left), y: beyondRounding(top - place.top) };
}

export interface LineAttributeChange {
  attribute: string;
  previousValue: string | null;
  newValue: string | null;
}

/**
 * After a box was moved by hand: both ends follow it, and let go of their shapes unless these have gone the same way. Answers what was
 * written.
 */
export function followBox(box: Element, aspect: number): LineAttributeChange[] {
  const connector = readConnector(box);
  const drift = connector && driftOf(box, connector, aspect);
  if (!connector || !drift || (!drift.x && !drift.y)) return [];
  const before = END_ATTRS.map((name) => box.getAttribute(name));
  const moved = ({ at: { x, y }, site, el }: ConnectorEnd): ConnectorEnd => {
    const end = { at: { x: x + drift.x, y: y + drift.y }, ...(site && { site }) };
    return el && isAtShape(end, el, box.closest(SLIDE)) ? { ...end, el } : end;
  };
  writeEnds(box, { ...connector, from: moved(connector.from), to: moved(connector.to) });
  return END_ATTRS.flatMap((attribute, at) => {
    const [previousValue, newValue] = [before[at]!, box.getAttribute(attribute)];
    return previousValue === newValue ? [] : [{ attribute, previousValue, newValue }];
  });
}

/** Draws the lines anew whose shapes stand elsewhere now; without ids, all of the canvas. Answers their boxes. */
export function rerouteAttached(
  canvas: Element,
  moved: ReadonlySet<string> | null,
  shapeById: (id: string) => Element | null,
): HTMLElement[] {
  const aspect = aspectOf(canvas);
  const { width, height } = canvas.getBoundingClientRect();
  const isElsewhere = (a: CanvasPoint, b: CanvasPoint) =>
    Math.abs(a.x - b.x) > leastMove(width) || Math.abs(a.y - b.y) > leastMove(height);
  const follow = (end: ConnectorEnd): ConnectorEnd => {
    if (!end.el || !end.site || (moved && !moved.has(end.el))) return end;
    const shape = shapeById(end.el);
    if (!shape) return { at: end.at };
    const at = siteCentre(rectOf(shape, canvas), end.site);
    return isElsewhere(at, end.at) ? { ...end, at } : end;
  };
  // All is measured before anything is drawn: the browser would lay the page out again for each line.
  const changed = [...canvas.querySelectorAll<HTMLElement>(`:scope > [${LINE_ATTRS.kind}]`)].flatMap((box) => {
    const connector = readConnector(box);
    if (!connector) return [];
    const [from, to] = [follow(connector.from), follow(connector.to)];
    return from === connector.from && to === connector.to
      ? []
      : [{ box, connector: { ...connector, from, to } }];
  });
  for (const { box, connector } of changed) renderConnector(box, connector, aspect);
  return changed.map(({ box }) => box);
}

/** In a drawing: the lines of the moved shapes, or of all. */
export function followShapes(canvas: HTMLElement, moved: readonly Element[] | null): HTMLElement[] {
  const ids = moved && new Set(moved.flatMap((el) => elementIdOf(el) ?? []));
  if (ids && !ids.size) return [];
  const byId = (id: string) => [...canvas.children].find((el) => elementIdOf(el) === id) ?? null;
  const changed = rerouteAttached(canvas, ids, byId);
  for (const box of changed) paintConnector(box, readConnector(box)!, canvas);
  return changed;
}

export interface FollowAdapter {
  /** The elements that an operation touched. */
  targetsOf(op: UndoEntry): Element[];
  byId(slide: Element, id: string): Element | null;
  replaceOp(box: Element, previousOuterHTML: string): UndoEntry;
  emit(op: UndoEntry): void;
  /** Keeps the changed boxes. */
  persist(boxes: readonly HTMLElement[]): void;
}

/** After an edit: answers the operations that bring the lines of the touched slides after their shapes. */
export function followAttached(op: UndoEntry, adapter: FollowAdapter): UndoEntry[] {
  // No line is bound to a cell, and to look for one through a long sheet would hold up each figure.
  if (op.type === 'sheetCells' || typeof document === 'undefined' || !document.querySelector(BOUND_LINE))
    return [];
  let slides: HTMLElement[];
  try {
    slides = slidesTouched(adapter.targetsOf(op));
  } catch {
    return [];
  }
  const added: UndoEntry[] = [];
  const changed: HTMLElement[] = [];
  for (const slide of slides) {
    const lines = [...slide.querySelectorAll(BOUND_LINE)];
    if (!lines.length) continue;
    const before = new Map(lines.map((line) => [line, line.outerHTML]));
    try {
      for (const box of rerouteAttached(slide, null, (id) => adapter.byId(slide, id))) {
        const previous = before.get(box);
        if (previous === undefined) continue;
        const replaced = adapter.replaceOp(box, previous);
        added.push(replaced);
        changed.push(box);
        adapter.emit(replaced);
      }
    } catch (error) {
      console.warn('[connector-follow] re-route failed:', messageOf(error));
    }
  }
  try {
    if (changed.length) adapter.persist(changed);
  } catch (error) {
    console.warn('[connector-follow] persist failed:', messageOf(error));
  }
  return added;
}

/** The slides in which the elements stand, or that stand in them, as far as they can be seen. */
export function slidesTouched(elements: readonly Element[]): HTMLElement[] {
  const slides = elements.flatMap((el) => {
    if (!el.isConnected) return [];
    const around = el.closest<HTMLElement>(SLIDE);
    return around ? [around] : [...el.querySelectorAll<HTMLElement>(SLIDE)];
  });
  return [...new Set(slides)].filter((slide) => {
    const { width, height } = slide.getBoundingClientRect();
    return width > 0 && height > 0;
  });
}

function isAtShape({ at, site }: ConnectorEnd, id: string, canvas: Element | null): boolean {
  const shape = elementsHolding(document, id)[0];
  if (!shape || !site || !canvas?.contains(shape)) return false;
  const { width, height } = canvas.getBoundingClientRect();
  const place = siteCentre(rectOf(shape, canvas), site);
  // Both may have been rounded on the way.
  return Math.abs(place.x - at.x) < 3 * leastMove(width) && Math.abs(place.y - at.y) < 3 * leastMove(height);
}

const END_ATTRS = [
  LINE_ATTRS.from,
  LINE_ATTRS.to,
  LINE_ATTRS.fromEl,
  LINE_ATTRS.fromSite,
  LINE_ATTRS.toEl,
  LINE_ATTRS.toSite,
];

/**
 * In percent. Browsers place boxes in parts of a pixel, and points are written in thousandths: what differs by less is
 * the same place, or every edit in a window of another size would draw all lines anew.
 */
function leastMove(size: number): number {
  return Math.max(0.001, 100 / 16 / Math.max(size, 1));
}

function messageOf(error: unknown): string {
  return error instanceof Error ? error.message : String(error);
}
