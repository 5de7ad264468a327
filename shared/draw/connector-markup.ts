// The line art of a connector as text; the page draws the same as elements.
import type { CanvasPoint, CapKind } from '../page/format/drawing-values.ts';
import { type Connector, layout, pathData } from './connector.ts';
import { rounded } from './shape-paths.ts';

/** In pixels on a canvas that is 540 pixels high. */
export const LINK_WEIGHT = 2;
export const LINK_COLOUR = '#5f6368';

export interface CapDef {
  /** In a box of 6 by 6, pointing right at its middle. */
  path: string;
  refX: number;
  /** Drawn as a line, without a filling. */
  isOpen?: boolean;
}

export const CAP_DEFS: Readonly<Record<Exclude<CapKind, 'none'>, CapDef>> = {
  'stealth-arrow': { path: 'M 0 0 L 6 3 L 0 6 L 1.8 3 Z', refX: 5 },
  'fill-arrow': { path: 'M 0 0.4 L 6 3 L 0 5.6 Z', refX: 5 },
  'fill-circle': { path: 'M 3 0.6 A 2.4 2.4 0 0 1 3 5.4 A 2.4 2.4 0 0 1 3 0.6 Z', refX: 3 },
  'fill-square': { path: 'M 0.8 0.8 L 5.2 0.8 L 5.2 5.2 L 0.8 5.2 Z', refX: 3 },
  'fill-diamond': { path: 'M 0.2 3 L 3 0.2 L 5.8 3 L 3 5.8 Z', refX: 3 },
  'open-arrow': { path: 'M 1 0.6 L 5.4 3 L 1 5.4', refX: 5, isOpen: true },
  'open-circle': { path: 'M 3 0.8 A 2.2 2.2 0 0 1 3 5.2 A 2.2 2.2 0 0 1 3 0.8 Z', refX: 5.2, isOpen: true },
  'open-square': { path: 'M 1 1 L 5 1 L 5 5 L 1 5 Z', refX: 5, isOpen: true },
  'open-diamond': { path: 'M 0.6 3 L 3 0.6 L 5.4 3 L 3 5.4 Z', refX: 5.4, isOpen: true },
};

export const LINE_ART_STYLE =
  'position:absolute;inset:0;width:100%;height:100%;overflow:visible;display:block;pointer-events:none';

/** `key` makes the ids inside the drawing the only ones of their kind in the page. */
export function connectorMarkup(
  connector: Connector,
  aspect: number,
  key: string,
  colour: string = LINK_COLOUR,
  weight: number = LINK_WEIGHT,
): { style: string; svg: string } {
  const { box, points, curve } = layout(connector, aspect);
  const [width, height] = [Math.max(box.width * aspect, 0.001), Math.max(box.height, 0.001)];
  const scaled = ({ x, y }: CanvasPoint) => ({ x: (x / 100) * width, y: (y / 100) * height });
  const d = pathData({
    points: points.map(scaled),
    ...(curve && { curve: { c1: scaled(curve.c1), c2: scaled(curve.c2) } }),
  });
  const cap = connector.endCap === 'none' ? null : CAP_DEFS[connector.endCap];
  const id = `lxl-${key}-e`;
  const look = cap?.isOpen ? `fill="none" stroke="${colour}" stroke-width="1"` : `fill="${colour}"`;
  const defs = cap
    ? `<defs><marker id="${id}" markerUnits="strokeWidth" markerWidth="6" markerHeight="6" refX="${cap.refX}" refY="3" orient="auto" overflow="visible"><path d="${cap.path}" ${look}/></marker></defs>`
    : '';
  return {
    style: `position:absolute;left:${percent(box.left)};top:${percent(box.top)};width:${percent(box.width)};height:${percent(box.height)}`,
    svg:
      `<svg data-lx-line-art viewBox="0 0 ${rounded(width, 1000)} ${rounded(height, 1000)}" preserveAspectRatio="none" style="${LINE_ART_STYLE}">${defs}` +
      `<path d="${d}" fill="none" stroke="${colour}" stroke-width="${rounded((weight * 100) / 540, 1000)}" stroke-linecap="round" stroke-linejoin="round"${cap ? ` marker-end="url(#${id})"` : ''}/></svg>`,
  };
}

function percent(number: number): string {
  return `${rounded(number, 1000)}%`;
}
