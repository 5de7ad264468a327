// How a line looks: the drawing in its box, the same wherever it is written.
import type { CanvasPoint, CapKind, DashStyle } from '../page/format/drawing-values.ts';
import { escapeHtml } from '../text/escape-html.ts';
import { type Connector, type ConnectorLayout, layout, pathData } from './connector.ts';
import { rounded } from './shape-paths.ts';

export interface LineLook {
  colour: string;
  /** In pixels on a canvas that is 540 pixels high. */
  weight: number;
  dash: DashStyle;
}

export const LINK_WEIGHT = 2;
export const LINK_COLOUR = '#5f6368';
export const PLAIN_LINE: LineLook = { colour: LINK_COLOUR, weight: LINK_WEIGHT, dash: 'solid' };

export interface CapDef {
  /** In a box of 6 by 6 that is as many line widths wide, pointing right at its middle. */
  path: string;
  /** What stands on the end of the line. */
  refX: number;
  /** How much earlier the line stops, so that it doesn't show through an open cap. */
  gap?: number;
}

export const CAP_DEFS: Readonly<Record<Exclude<CapKind, 'none'>, CapDef>> = {
  'stealth-arrow': { path: 'M 0 0 L 6 3 L 0 6 L 1.8 3 Z', refX: 5 },
  'fill-arrow': { path: 'M 0 0.4 L 6 3 L 0 5.6 Z', refX: 5 },
  'fill-circle': { path: 'M 3 0.6 A 2.4 2.4 0 0 1 3 5.4 A 2.4 2.4 0 0 1 3 0.6 Z', refX: 3 },
  'fill-square': { path: 'M 0.8 0.8 L 5.2 0.8 L 5.2 5.2 L 0.8 5.2 Z', refX: 3 },
  'fill-diamond': { path: 'M 0.2 3 L 3 0.2 L 5.8 3 L 3 5.8 Z', refX: 3 },
  'open-arrow': { path: 'M 0.6 0.2 L 1.1 -0.5 L 6 3 L 1.1 6.5 L 0.6 5.8 L 4.5 3 Z', refX: 5 },
  // The inner outline runs the other way round and leaves a hole.
  'open-circle': {
    path: 'M 3 0 A 3 3 0 0 1 3 6 A 3 3 0 0 1 3 0 Z M 3 1 A 2 2 0 0 0 3 5 A 2 2 0 0 0 3 1 Z',
    refX: 5.5,
    gap: 5,
  },
  'open-square': {
    path: 'M 0.3 0.3 L 5.7 0.3 L 5.7 5.7 L 0.3 5.7 Z M 1.3 1.3 L 1.3 4.7 L 4.7 4.7 L 4.7 1.3 Z',
    refX: 5.2,
    gap: 4.4,
  },
  'open-diamond': {
    path: 'M -0.4 3 L 3 -0.4 L 6.4 3 L 3 6.4 Z M 1 3 L 3 5 L 5 3 L 3 1 Z',
    refX: 5.7,
    gap: 5.4,
  },
};

/** Dashes and gaps in line widths. Round ends make each dash one width longer. */
const DASHES: Readonly<Record<Exclude<DashStyle, 'solid'>, readonly number[]>> = {
  dot: [0, 2],
  dash: [3, 3],
  'dash-dot': [3, 3, 0, 3],
  'long-dash': [7, 3],
  'long-dash-dot': [7, 3, 0, 3],
};

export const LINE_ART_STYLE =
  'position:absolute;inset:0;width:100%;height:100%;overflow:visible;display:block;pointer-events:none';

/** `key` makes the ids inside the drawing the only ones of their kind in the page. */
export function lineArt(connector: Connector, aspect: number, key: string, look: LineLook): string {
  const placed = layout(connector, aspect);
  const [width, height] = [Math.max(placed.box.width * aspect, 0.001), Math.max(placed.box.height, 0.001)];
  const stroke = (look.weight * 100) / 540;
  const [start, end] = [capDef(connector.startCap), capDef(connector.endCap)];
  const drawn = shortened(scaled(placed, width, height), (start?.gap ?? 0) * stroke, (end?.gap ?? 0) * stroke);
  const colour = escapeHtml(look.colour);
  const marker = (cap: CapDef, side: 's' | 'e') =>
    `<marker id="lxl-${key}-${side}" markerUnits="strokeWidth" markerWidth="6" markerHeight="6" refX="${cap.refX - (cap.gap ?? 0)}" refY="3" ` +
    `orient="${side === 's' ? 'auto-start-reverse' : 'auto'}" overflow="visible"><path d="${cap.path}" fill="${colour}"/></marker>`;
  const markers = `${start ? marker(start, 's') : ''}${end ? marker(end, 'e') : ''}`;
  const dashes =
    look.dash === 'solid' ? '' : DASHES[look.dash].map((part) => thousandths(part * stroke)).join(' ');
  return (
    `<svg data-lx-line-art viewBox="0 0 ${thousandths(width)} ${thousandths(height)}" preserveAspectRatio="none" style="${LINE_ART_STYLE}">` +
    `${markers && `<defs>${markers}</defs>`}<path d="${pathData(drawn)}" fill="none" stroke="${colour}" stroke-width="${thousandths(stroke)}"` +
    ` stroke-linecap="round" stroke-linejoin="round"${dashes && ` stroke-dasharray="${dashes}"`}` +
    `${start ? ` marker-start="url(#lxl-${key}-s)"` : ''}${end ? ` marker-end="url(#lxl-${key}-e)"` : ''}/></svg>`
  );
}

type Drawn = Pick<ConnectorLayout, 'points' | 'curve'>;

function capDef(cap: CapKind): CapDef | null {
  return cap === 'none' ? null : CAP_DEFS[cap];
}

function scaled({ points, curve }: ConnectorLayout, width: number, height: number): Drawn {
  const grown = ({ x, y }: CanvasPoint) => ({ x: (x / 100) * width, y: (y / 100) * height });
  return {
    points: points.map(grown),
    ...(curve && { curve: { c1: grown(curve.c1), c2: grown(curve.c2) } }),
  };
}

/** Each end goes back along its last leg, never past the middle of it. */
function shortened({ points, curve }: Drawn, start: number, end: number): Drawn {
  const cut = [...points];
  const pull = (at: number, next: CanvasPoint | undefined, by: number) => {
    const from = points[at];
    const length = from && next ? Math.hypot(next.x - from.x, next.y - from.y) : 0;
    if (!by || !length) return;
    const part = Math.min(by / length, 0.5);
    cut[at] = { x: from!.x + (next!.x - from!.x) * part, y: from!.y + (next!.y - from!.y) * part };
  };
  pull(0, curve?.c1 ?? points[1], start);
  pull(points.length - 1, curve?.c2 ?? points.at(-2), end);
  return { points: cut, ...(curve && { curve }) };
}

function thousandths(number: number): string {
  return rounded(number, 1000);
}
