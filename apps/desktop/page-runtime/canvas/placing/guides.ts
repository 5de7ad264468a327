/**
 * The one layer for lines that show where a moving box will land. It covers the window, lets the pointer through, and
 * holds nothing once the gesture is over.
 */
import type { SnapTarget } from '#shared/page/format/visual-contracts.ts';
import { chromeElement } from '../../core/frame/runtime-chrome.ts';
import { KEEPS_COLOURS, SELECTION_COLOR } from '../../core/selection/chrome-look.ts';

/** Stands out from paper, from pictures and from the colour of the selection. */
export const SNAP_GUIDE_COLOR = '#e11d74';

/** Distances in pixels from the container's left and top edge. */
export interface GuideGeometry {
  cols: readonly number[];
  rows: readonly number[];
}

export function ensureSnapGuideLayer(): HTMLElement {
  if (layer && document.body.contains(layer)) return layer;
  layer = chromeElement('div', 'snap-guides');
  layer.style.cssText = `position:fixed;inset:0;pointer-events:none;z-index:2147483645;${KEEPS_COLOURS}`;
  document.body.append(layer);
  return layer;
}

/** The lines that the box is drawn to now, in place of everything that the layer showed. */
export function drawSnapGuides({ vertical, horizontal }: { vertical?: number; horizontal?: number }): void {
  const lines: HTMLElement[] = [];
  if (vertical !== undefined) {
    lines.push(line(`top:0;left:${vertical}px;width:1px;height:100%;background:${SNAP_GUIDE_COLOR};`));
  }
  if (horizontal !== undefined) {
    lines.push(line(`left:0;top:${horizontal}px;height:1px;width:100%;background:${SNAP_GUIDE_COLOR};`));
  }
  if (lines.length) ensureSnapGuideLayer().replaceChildren(...lines);
  else clearSnapGuides();
}

export function renderGroupSnapGuides(x: number | null, y: number | null): void {
  drawSnapGuides({ ...(x === null ? {} : { vertical: x }), ...(y === null ? {} : { horizontal: y }) });
}

/** Faint lines across a container, and a frame around it. */
export function showGridPreview(container: Element, { cols, rows }: GuideGeometry): void {
  const { left, top, width, height } = container.getBoundingClientRect();
  const faint = `background:${SELECTION_COLOR};opacity:0.14;`;
  const frame = line(
    `left:${left}px;top:${top}px;width:${width}px;height:${height}px;box-sizing:border-box;border:1px dashed ${SELECTION_COLOR};opacity:0.32;`,
  );
  previewHost().replaceChildren(
    ...cols.map((x) => line(`left:${left + x}px;top:${top}px;width:1px;height:${height}px;${faint}`)),
    ...rows.map((y) => line(`left:${left}px;top:${top + y}px;width:${width}px;height:1px;${faint}`)),
    frame,
  );
}

/** The lines of a canvas that a box can be drawn to. */
export function showCanvasGuides(container: Element, snap: readonly SnapTarget[]): void {
  const shares = Object.entries(GUIDE_SHARES).flatMap(([target, at]) =>
    snap.includes(target as SnapTarget) ? at : [],
  );
  if (!shares.length) return;
  const { width, height } = container.getBoundingClientRect();
  showGridPreview(container, {
    cols: shares.map((share) => share * width),
    rows: shares.map((share) => share * height),
  });
}

export function clearSnapGuides(): void {
  if (layer?.hasChildNodes()) layer.replaceChildren();
}

export function hideGridPreview(): void {
  layer?.querySelector(PREVIEW)?.remove();
}

export function teardownSnapGuides(): void {
  layer?.remove();
  layer = null;
}

const PREVIEW_ATTR = 'data-lx-grid-preview';
const PREVIEW = `[${PREVIEW_ATTR}]`;

/** The margins are drawn a little inside the edges, where a slide's contents should end. */
const GUIDE_SHARES: Partial<Record<SnapTarget, readonly number[]>> = {
  'container-center': [1 / 2],
  'container-thirds': [1 / 3, 2 / 3],
  'container-margins': [0.06, 0.94],
};

let layer: HTMLElement | null = null;

function previewHost(): HTMLElement {
  const around = ensureSnapGuideLayer();
  let host = around.querySelector<HTMLElement>(PREVIEW);
  if (!host) {
    host = document.createElement('div');
    host.setAttribute(PREVIEW_ATTR, '');
    host.style.cssText = 'position:absolute;inset:0;';
    around.append(host);
  }
  return host;
}

function line(css: string): HTMLElement {
  const el = document.createElement('div');
  el.style.cssText = `position:absolute;${css}`;
  return el;
}
