/** On a slide, a box makes room by growing as far as nothing stands below it. */
import { FIT_WRAPPER_ATTR } from '#shared/page/editor-marks.ts';
import { frameLog } from '../../core/frame/frame-log.ts';
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import type { Autocomplete } from '../asking/state.ts';
import { BOX, roomBelow, SLIDE } from '../boxes/geometry.ts';
import { pixels } from './look.ts';
import { clearRoom, giveRoom } from './room.ts';

/** Room for what is drawn down to a point of the window. */
export function slideRoom(block: HTMLElement, bottom: number): void {
  const place = growable(block);
  if (!place) {
    clearRoom();
    return;
  }
  const { box, scale, height } = place;
  const next = heightFor(place, (bottom - box.getBoundingClientRect().top) / scale);
  if (next <= height + 0.1) clearRoom();
  else giveRoom(box, 'height', `${next}%`, next - height);
}

/** A box that became too small for what has landed in it. `el` is something in it. */
export function growSlideBox({ host }: Autocomplete, el: HTMLElement | null): void {
  const place = growable(el?.isConnected ? el : host.editingHost());
  if (!place) return;
  const { box, content, scale, height } = place;
  const { top } = box.getBoundingClientRect();
  const ends = [...content.children]
    .filter((child) => !isOverlayElement(child))
    .map(
      (child) => child.getBoundingClientRect().bottom + pixels(getComputedStyle(child).marginBottom) * scale,
    );
  const needed = (Math.max(top, ...ends) - top) / scale;
  const next = heightFor(place, needed);
  if (needed + below(box) <= box.offsetHeight + 1 || next <= height + 0.1) return;
  const before = box.getAttribute('style');
  box.style.height = `${next}%`;
  host.styleChanged?.(box, before);
  frameLog.debug('[doc-ac] slide box grew', height, next);
}

interface Growable {
  box: HTMLElement;
  slide: HTMLElement;
  /** What holds the box's blocks. */
  content: HTMLElement;
  /** Pixels of the window for each pixel of the layout. */
  scale: number;
  /** In percent of the slide. */
  top: number;
  height: number;
}

/** Null for a box that is not placed in percent, or whose text is scaled to fit. */
function growable(el: HTMLElement | null): Growable | null {
  const box = el?.closest<HTMLElement>(BOX);
  const slide = box?.closest<HTMLElement>(SLIDE);
  if (!box?.offsetHeight || !slide?.offsetHeight) return null;
  const { top, height } = box.style;
  if (!top.endsWith('%') || !height.endsWith('%')) return null;
  const fitted = box.querySelector<HTMLElement>(`:scope > [${FIT_WRAPPER_ATTR}]`);
  if (fitted && !/^(?:none|matrix\(1, 0, 0, 1,.*)$/.test(getComputedStyle(fitted).transform)) return null;
  const scale = box.getBoundingClientRect().height / box.offsetHeight;
  return { box, slide, content: fitted ?? box, scale, top: pixels(top), height: pixels(height) };
}

/** `needed` is in pixels of the layout, from the top of the box. */
function heightFor({ box, slide, top }: Growable, needed: number): number {
  const share = ((needed + below(box)) / slide.offsetHeight) * 100;
  return Math.min(Math.ceil(share * 10) / 10, roomBelow(slide, box) - top);
}

function below(box: HTMLElement): number {
  const { paddingBottom, borderBottomWidth } = getComputedStyle(box);
  return pixels(paddingBottom) + pixels(borderBottomWidth);
}
