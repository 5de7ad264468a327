// What the lines of a drawing are made of, and how a page writes it down.

/** The sides of a shape on which a line can end: the middles of its top, right, bottom and left. */
export const SITES = ['n', 'e', 's', 'w'] as const;
export const LINE_KINDS = ['line', 'elbow', 'curve'] as const;
export const CAP_KINDS = [
  'none',
  'stealth-arrow',
  'fill-arrow',
  'fill-circle',
  'fill-square',
  'fill-diamond',
  'open-arrow',
  'open-circle',
  'open-square',
  'open-diamond',
] as const;
export const DASH_STYLES = ['solid', 'dot', 'dash', 'dash-dot', 'long-dash', 'long-dash-dot'] as const;

export type Site = (typeof SITES)[number];
export type LineKind = (typeof LINE_KINDS)[number];
export type CapKind = (typeof CAP_KINDS)[number];
export type DashStyle = (typeof DASH_STYLES)[number];

/** The attributes of a line's box. */
export const LINE_ATTRS = {
  kind: 'data-lx-line',
  from: 'data-lx-line-from',
  to: 'data-lx-line-to',
  fromEl: 'data-lx-line-from-el',
  toEl: 'data-lx-line-to-el',
  fromSite: 'data-lx-line-from-site',
  toSite: 'data-lx-line-to-site',
  startCap: 'data-lx-line-start-cap',
  endCap: 'data-lx-line-end-cap',
  colour: 'data-lx-line-colour',
  weight: 'data-lx-line-weight',
  dash: 'data-lx-line-dash',
} as const;

/** A place on the canvas, in percent of its width and height. */
export interface CanvasPoint {
  x: number;
  y: number;
}

/** A point as an attribute holds it: "12.5 40". */
export function writePoint(point: CanvasPoint): string {
  return `${thousandths(point.x)} ${thousandths(point.y)}`;
}

export function readPoint(text: string | null): CanvasPoint | null {
  const [x, y, ...more] = (text ?? '')
    .trim()
    .split(/[\s,]+/)
    .map(Number);
  if (x === undefined || y === undefined || more.length || !Number.isFinite(x) || !Number.isFinite(y))
    return null;
  return { x, y };
}

/** Anything unknown is no cap. */
export function readCap(text: string | null): CapKind {
  return CAP_KINDS.find((kind) => kind === text) ?? 'none';
}

function thousandths(value: number): number {
  return Math.round(value * 1000) / 1000;
}
