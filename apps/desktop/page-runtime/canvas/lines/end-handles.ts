/** The two ends of the selected line on a slide, to be picked up. */
import type { ConnectorEnd } from '#shared/draw/connector.ts';
import { chromeElement } from '../../core/frame/runtime-chrome.ts';
import { aspectOf } from './canvas-places.ts';
import { readConnector } from './connector-box.ts';
import { driftOf, SLIDE } from './following.ts';
import { layerOf, overlayLayer, SITE_COLOUR } from './sites.ts';

export const HANDLE_LAYER_ID = '__lx-connect-ends';
export const HANDLE_ATTR = 'data-lx-line-handle';
export type EndName = 'from' | 'to';

/**
 * The old handles go before the connector is read, so a box that yields no connector leaves the
 * slide without handles rather than with those of another line.
 */
export function paintEndHandles(slide: HTMLElement, box: HTMLElement): void {
  clearEndHandles(slide);
  const connector = readConnector(box);
  if (!connector) return;
  // A dragged box may stand away from the ends that are written on it, and the drift puts the
  // handles on the line as it is seen. With an end at 30,20 and a drift of 5,0 the handle stands
  // at 35,20.
  const drift = driftOf(box, connector, aspectOf(slide));
  const layer = overlayLayer(slide, HANDLE_LAYER_ID, 'connect-ends', 31);
  for (const name of ['from', 'to'] as const) {
    const handle = chromeElement('div', 'connect-ends');
    handle.setAttribute(HANDLE_ATTR, name);
    const { at } = connector[name];
    showEnd(handle, { ...connector[name], at: { x: at.x + drift.x, y: at.y + drift.y } });
    layer.append(handle);
  }
  painted.set(layer, { box, at: box.getBoundingClientRect() });
}

/** Puts a handle where its end is now. */
export function showEnd(handle: HTMLElement, { at, el }: ConnectorEnd): void {
  handle.setAttribute('data-lx-line-bound', el ? 'yes' : 'no');
  const look = el
    ? `background:${SITE_COLOUR};border:2px solid #fff;box-shadow:0 0 0 2px ${SITE_COLOUR}`
    : 'background:#fff;border:2px solid #9aa0a6;box-shadow:0 1px 3px rgba(0,0,0,.3)';
  handle.style.cssText =
    `position:absolute;left:${at.x}%;top:${at.y}%;width:11px;height:11px;box-sizing:border-box;border-radius:50%;` +
    `transform:translate(-50%,-50%);${look};pointer-events:auto;cursor:grab;touch-action:none`;
}

/** While the line is being moved. False when the handles are not this line's. */
export function followEndHandles(slide: Element, box: Element): boolean {
  const layer = layerOf(slide, HANDLE_LAYER_ID);
  const drawn = layer && painted.get(layer);
  if (!layer || drawn?.box !== box) return false;
  const [now, shown] = [box.getBoundingClientRect(), slide.getBoundingClientRect()];
  const { offsetWidth, offsetHeight } = slide as HTMLElement;
  // Rectangles are measured in screen pixels, but the transform counts in the slide's own. A slide
  // 800 wide that is shown 400 wide has the scale 0.5, so a move of 20 on screen becomes 40 here.
  // A width of 0 counts as scale 1.
  const dx = (now.left - drawn.at.left) / (offsetWidth ? shown.width / offsetWidth : 1);
  const dy = (now.top - drawn.at.top) / (offsetHeight ? shown.height / offsetHeight : 1);
  layer.style.transform = dx || dy ? `translate(${dx}px, ${dy}px)` : '';
  return true;
}

/** Without a slide, those of every one. */
export function clearEndHandles(slide?: Element): void {
  // Looked up by attribute, since several slides may hold a layer with this id and getElementById
  // would give just one of them.
  for (const layer of slide
    ? [layerOf(slide, HANDLE_LAYER_ID)]
    : document.querySelectorAll(`[id="${HANDLE_LAYER_ID}"]`))
    layer?.remove();
}

/** The line whose ends are shown. */
export function lineOfLayer(): { slide: HTMLElement; box: HTMLElement } | null {
  const layer = document.getElementById(HANDLE_LAYER_ID);
  const box = layer && painted.get(layer)?.box;
  const slide = box?.closest<HTMLElement>(SLIDE);
  return box && slide ? { slide, box } : null;
}

/**
 * The box and where it stood when its handles were painted: followEndHandles measures the whole
 * move from there, not from the last step. The weak key lets an entry go with its layer.
 */
const painted = new WeakMap<Element, { box: HTMLElement; at: DOMRect }>();
