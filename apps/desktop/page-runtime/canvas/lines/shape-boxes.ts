/** Shapes and pictures as they stand on a slide or in a drawing: a box with an outline and words in it. */
import type { CanvasRect } from '#shared/draw/canvas-geometry.ts';
import { rounded } from '#shared/draw/shape-paths.ts';
import {
  DEFAULT_TEXT_INSET,
  OUTLINE_STYLE,
  SHAPE_FILL,
  SHAPE_STROKE,
  type ShapeDef,
  shapeById,
} from '#shared/draw/shapes.ts';
import { writeStyle, writtenStyle } from '#shared/page/dom/written-style.ts';
import { sizeForContract } from '../deck/slide-units.ts';
import { shapesOf } from './canvas-places.ts';

/** What the bar of a drawing shows of a shape. "none" stands for no colour. */
export interface DrawFormat {
  fill?: string;
  line?: string;
  text?: string;
}

/** Reach of a shape's edge, in pixels inwards and outwards. */
export const DRAW_EDGE_PX = 6;

export const SHAPE_TEXT_COLOUR = '#202124';

/** For that canvas. Nothing for a shape that there isn't. */
export function buildDrawShape(canvas: Element, id: string, place: CanvasRect): HTMLElement | null {
  const doc = canvas.ownerDocument;
  const shape = shapeById(id);
  if (!shape) return null;
  const box = doc.createElement('div');
  box.setAttribute('data-lx-shape', shape.id);
  box.setAttribute('role', 'img');
  box.setAttribute('aria-label', shape.label);
  box.setAttribute('style', `position:absolute;${placeStyle(place)}`);
  const [top, right, bottom, left] = shape.textInset ?? DEFAULT_TEXT_INSET;
  const label = doc.createElement('div');
  label.setAttribute('data-lx-shape-text', '');
  label.setAttribute(
    'style',
    `position:absolute;top:${top}%;right:${right}%;bottom:${bottom}%;left:${left}%;display:flex;align-items:center;` +
      `justify-content:center;text-align:center;outline:none;color:${SHAPE_TEXT_COLOUR};font-size:${sizeForContract(canvas, '13px')};overflow:hidden`,
  );
  box.append(outlineElement(doc, shape), label);
  return box;
}

/** A rectangle without a line that shows a picture. */
export function buildDrawImage(canvas: Element, src: string, alt: string, place: CanvasRect): HTMLElement {
  const box = buildDrawShape(canvas, 'rectangle', place)!;
  box.setAttribute('data-lx-draw-image', '');
  box.setAttribute('aria-label', alt || 'Image');
  for (const name of ['fill', 'stroke']) outlineOf(box)!.setAttribute(name, 'none');
  labelOf(box)!.remove();
  const picture = canvas.ownerDocument.createElement('img');
  picture.src = src;
  picture.alt = alt;
  picture.draggable = false;
  picture.setAttribute(
    'style',
    'position:absolute;inset:0;width:100%;height:100%;object-fit:cover;display:block;pointer-events:none;user-select:none;border-radius:2px',
  );
  box.prepend(picture);
  return box;
}

/** The outline of a known shape, over its whole box. */
export function outlineElement(doc: Document, { path, rotate, strokeOnly }: ShapeDef): SVGSVGElement {
  return svgElement(
    doc,
    { viewBox: '0 0 100 100', preserveAspectRatio: 'none', style: OUTLINE_STYLE },
    {
      d: path,
      ...(rotate && { transform: `rotate(${rotate} 50 50)` }),
      fill: strokeOnly ? 'none' : SHAPE_FILL,
      stroke: SHAPE_STROKE,
      'stroke-width': '1.5',
      'vector-effect': 'non-scaling-stroke',
      'fill-rule': 'evenodd',
      'stroke-linejoin': 'round',
    },
  );
}

/** A small picture of a shape for menus. */
export function drawShapeGlyph(doc: Document, id: string): SVGSVGElement | null {
  const shape = shapeById(id);
  if (!shape) return null;
  return svgElement(
    doc,
    { width: '16', height: '16', viewBox: '0 0 100 100', preserveAspectRatio: 'none' },
    { d: shape.path, fill: 'none', stroke: 'currentColor', 'stroke-width': '7', 'stroke-linejoin': 'round' },
  );
}

export function drawShapeFormat(box: Element): DrawFormat {
  const path = outlineOf(box);
  const stroke = path?.getAttribute('stroke') || SHAPE_STROKE;
  const line = stroke === 'none' || stroke === 'transparent' ? 'none' : stroke;
  if (box.hasAttribute('data-lx-draw-image')) return { line };
  const width = Number(path?.getAttribute('stroke-width') ?? 1.5);
  const text = labelOf(box)?.style.color;
  return {
    fill: path?.getAttribute('fill') || SHAPE_FILL,
    line: width === 0 ? 'none' : line,
    text: (text && hexColour(text)) || SHAPE_TEXT_COLOUR,
  };
}

/** The words of a shape have no "none": they take the colour of the page again. */
export function setDrawShapeFormat(box: Element, part: keyof DrawFormat, colour: string): void {
  if (part === 'text') {
    const label = labelOf(box);
    if (label) writeStyle(label, 'color', colour === 'none' ? '' : colour);
  } else {
    outlineOf(box)?.setAttribute(part === 'fill' ? 'fill' : 'stroke', colour);
  }
}

/** The topmost shape at a point of the window, and whether the point is on its edge. */
export function drawShapeNear(
  canvas: Element,
  x: number,
  y: number,
  band = DRAW_EDGE_PX,
): { shape: HTMLElement; edge: boolean } | null {
  for (const shape of shapesOf(canvas).reverse()) {
    const { left, top, right, bottom } = shape.getBoundingClientRect();
    if (x < left - band || x > right + band || y < top - band || y > bottom + band) continue;
    const isInside = x > left + band && x < right - band && y > top + band && y < bottom - band;
    return { shape, edge: !isInside };
  }
  return null;
}

/** Puts a box at a place of its canvas. */
export function placeBox(box: HTMLElement, place: CanvasRect): void {
  for (const side of ['left', 'top', 'width', 'height'] as const) {
    writeStyle(box, side, `${rounded(place[side], 1000)}%`);
  }
}

/** Where a box says that it stands: a turned one, too, without its turn. Null when it doesn't say it in percent. */
export function writtenPlace(box: Element): CanvasRect | null {
  const [left, top, width, height] = ['left', 'top', 'width', 'height'].map((side) => {
    const written = writtenStyle(box, side);
    return /^-?[\d.]+%$/.test(written) ? Number.parseFloat(written) : Number.NaN;
  }) as [number, number, number, number];
  return [left, top, width, height].every(Number.isFinite) ? { left, top, width, height } : null;
}

export function labelOf(box: Element): HTMLElement | null {
  return box.querySelector<HTMLElement>(':scope > [data-lx-shape-text]');
}

/** The line around a shape, and its ground. */
export function outlineOf(box: Element): SVGPathElement | null {
  return box.querySelector<SVGPathElement>(':scope > svg > path');
}

function placeStyle({ left, top, width, height }: CanvasRect): string {
  return Object.entries({ left, top, width, height })
    .map(([side, value]) => `${side}:${rounded(value, 1000)}%`)
    .join(';');
}

function svgElement(
  doc: Document,
  own: Readonly<Record<string, string>>,
  line: Readonly<Record<string, string>>,
): SVGSVGElement {
  const [svg, path] = (['svg', 'path'] as const).map((name) =>
    doc.createElementNS('http://www.w3.org/2000/svg', name),
  ) as [SVGSVGElement, SVGPathElement];
  for (const [name, value] of Object.entries(own)) svg.setAttribute(name, value);
  for (const [name, value] of Object.entries(line)) path.setAttribute(name, value);
  svg.append(path);
  return svg;
}

/** "rgb(32, 33, 36)" as "#202124"; null for anything else. */
function hexColour(colour: string): string | null {
  if (/^#[\da-f]{6}$/i.test(colour)) return colour;
  const parts = /^rgba?\((\d+),\s*(\d+),\s*(\d+)/.exec(colour)?.slice(1);
  return parts ? `#${parts.map((part) => Number(part).toString(16).padStart(2, '0')).join('')}` : null;
}
