/** The places on a shape to which a line holds on, and the dots that show them while a line is drawn. */
import { nearestSite, sitesOf } from '#shared/draw/canvas-geometry.ts';
import type { CanvasPoint, Site } from '#shared/page/format/drawing-values.ts';
import { chromeElement } from '../../core/frame/runtime-chrome.ts';
import { SELECTION_COLOR } from '../../core/selection/chrome-look.ts';
import { aspectOf, holds, pointIn, rectOf, shapesOf } from './canvas-places.ts';
import { isConnector } from './connector-box.ts';

export const SITE_COLOUR = SELECTION_COLOR;
export const SITE_LAYER_ID = '__lx-connect-sites';
/** From so far away an end is drawn to a site, in hundredths of the canvas's height. */
export const SNAP_RADIUS = 4;

export interface Connection {
  shape: HTMLElement;
  site: Site;
  at: CanvasPoint;
}

/** The nearest site within reach; of two the earlier shape's. */
export function connectionAt(
  canvas: Element,
  point: CanvasPoint,
  shapes: readonly HTMLElement[] = shapesOf(canvas),
  except: Element | null = null,
): Connection | null {
  const aspect = aspectOf(canvas);
  let best: (Connection & { distance: number }) | null = null;
  for (const shape of shapes) {
    if (shape === except || isConnector(shape)) continue;
    const found = nearestSite(rectOf(shape, canvas), point, aspect);
    if (found.distance <= SNAP_RADIUS && (!best || found.distance < best.distance)) best = { shape, ...found };
  }
  return best && { shape: best.shape, site: best.site, at: best.at };
}

/** Shows to which site of which shape a line would hold on from here. */
export function hoverConnect(canvas: HTMLElement, x: number, y: number): void {
  const [shapes, point] = [shapesOf(canvas), pointIn(canvas, x, y)];
  const near = connectionAt(canvas, point, shapes);
  showReach(canvas, near, near ? null : shapeAt(canvas, point, shapes));
}

/** The sites of what an end would hold on to, else those of the shape around it. */
export function showReach(canvas: HTMLElement, near: Connection | null, around: HTMLElement | null): void {
  if (near) paintSites(canvas, near.shape, near.site);
  else if (around) paintSites(canvas, around, null);
  else clearSites(canvas);
}

export function shapeAt(
  canvas: Element,
  point: CanvasPoint,
  shapes: readonly HTMLElement[],
  except: Element | null = null,
): HTMLElement | null {
  return shapes.find((shape) => shape !== except && holds(rectOf(shape, canvas), point)) ?? null;
}

export function paintSites(canvas: HTMLElement, shape: Element, active: Site | null): void {
  siteLayer(canvas).replaceChildren(
    ...sitesOf(rectOf(shape, canvas)).map(({ site, at }) => dot(site, at, site === active)),
  );
}

/** Stands above everything on the canvas. */
export function siteLayer(canvas: HTMLElement): HTMLElement {
  return overlayLayer(canvas, SITE_LAYER_ID, 'connect-sites', 30);
}

export function clearSites(canvas: Element): void {
  layerOf(canvas, SITE_LAYER_ID)?.remove();
}

export function layerOf(canvas: Element, id: string): HTMLElement | null {
  return canvas.querySelector<HTMLElement>(`:scope > [id="${id}"]`);
}

export function overlayLayer(canvas: HTMLElement, id: string, kind: string, level: number): HTMLElement {
  const there = layerOf(canvas, id);
  if (there) return there;
  const layer = chromeElement('div', kind);
  layer.id = id;
  layer.style.cssText = `position:absolute;inset:0;pointer-events:none;z-index:${level}`;
  canvas.append(layer);
  return layer;
}

function dot(site: Site, { x, y }: CanvasPoint, isActive: boolean): HTMLElement {
  const el = chromeElement('div', 'connect-sites');
  el.dataset.lxSite = site;
  const size = isActive ? 13 : 9;
  el.style.cssText =
    `position:absolute;left:${x}%;top:${y}%;width:${size}px;height:${size}px;box-sizing:border-box;border-radius:50%;` +
    `transform:translate(-50%,-50%);background:${isActive ? SITE_COLOUR : '#fff'};border:2px solid ${SITE_COLOUR};` +
    'box-shadow:0 0 0 1px rgba(255,255,255,.9);pointer-events:none';
  return el;
}
