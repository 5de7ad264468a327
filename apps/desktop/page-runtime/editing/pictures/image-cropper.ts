/**
 * Crops a picture in place: the whole picture shows, a frame lies over it, and what is outside the frame goes. Enter or a
 * press beside the picture keeps the crop, Escape leaves the picture as it was.
 */

import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { writeStyle, writtenStyle } from '#shared/page/dom/written-style.ts';
import { writeAt } from '../../core/input/write-at.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { canvas } from '../../core/neighbours/canvas.ts';
import { documents } from '../../core/neighbours/documents.ts';
import { selectElementForEdit } from '../../core/selection/element-selection.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { hideSelChrome, restoreSelChrome } from '../../core/selection/selection-chrome.ts';
import { h, tkRoot } from '../../core/tool-kit/tool-elements.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { defineToolCss, tkCss } from '../../core/tool-kit/tool-styles.ts';
import { elementAt } from '../blocks/chosen-blocks.ts';
import { besideTyping } from '../session/text-session.ts';
import { changeInside } from '../tables/inside-change.ts';
import { openCropBar } from './crop-bar.ts';
import {
  cropBoxOf,
  cropPicture,
  imageContentRect,
  isCroppableImage,
  type Rect,
  uncropPicture,
} from './crop-box.ts';
import { type PictureSlant, slantOf } from './picture-slant.ts';

/** Closes the open cropper; null when none is open. */
export let __cropTeardown: (() => void) | null = null;

/** The smallest crop, in pixels. */
export const MIN = 24;

/** The toolbar's command: the picture that is named, or the selected one. */
export function cropImage({ value }: ToolbarAction): void {
  // A named element without a picture in it falls back to the selection, just as no name at all
  // does.
  const picture = pictureIn(value ? elementAt(value) : null) ?? pictureIn(selectedElement);
  if (!isCroppableImage(picture) || blockedByReadOnly()) return;
  openImageCropper(picture);
  takeKeys();
}

/** Answers whether the cropper opened. */
export function openPictureForCropping(picture: HTMLImageElement): boolean {
  if (!isCroppableImage(picture) || blockedByReadOnly()) return false;
  openImageCropper(picture);
  takeKeys();
  return true;
}

/**
 * Lays a backdrop, a copy of the whole picture and a movable frame over the page, and leaves the
 * picture itself alone until apply runs. The state lives in this closure: host is the upright
 * place of the picture on the screen, crop is the chosen part in screen pixels from the corner of
 * host, and drag is set only while a handle or the frame is held. A cropper that is still open is
 * closed first, so its window listeners don't stay behind.
 */
export function openImageCropper(img: HTMLImageElement): void {
  __cropTeardown?.();
  defineToolCss('image-cropper', LOOK);
  const box = cropBoxOf(img);
  const slant = slantOf(img);
  let host = slant.upright(img);
  const content = imageContentRect(img, host.width, host.height);
  // A picture that is cropped already starts with the part it shows now, any other with all of its
  // painted content that lies inside its element.
  let crop: Rect = box ? shownPart(img, box, slant) : within(content, host);
  let drag: { mode: string; x: number; y: number; start: Rect } | null = null;

  const backdrop = tkRoot('lxk-crop-back', 'crop-backdrop');
  const layer = tkRoot('lxk-crop-layer', 'crop-layer');
  const clip = h('div', 'lxk-crop-clip');
  const whole = h('img', 'lxk-crop-whole');
  // With a srcset, currentSrc is the candidate the browser picked; it is empty while none is
  // picked, and src steps in.
  whole.src = img.currentSrc || img.src;
  whole.alt = '';
  const kept = h('div', 'lxk-crop-kept');
  const frame = h('div', 'lxk-crop-frame');
  frame.dataset.mode = 'move';
  // The letters are read twice: dragged looks for them to know which edges move, and the selectors
  // in LOOK to place the handle.
  for (const mode of ['nw', 'n', 'ne', 'e', 'se', 's', 'sw', 'w']) {
    const handle = h('div', 'lxk-crop-handle');
    handle.dataset.mode = mode;
    frame.append(handle);
  }
  // The frame stays out of the clipped part, or the outer halves of its handles would be cut off
  // at the picture's edge.
  clip.append(whole, kept);
  layer.append(clip, frame);

  // Shares of host rather than pixels: the layer is stretched over host, so the whole picture
  // follows a new size without being placed again.
  const put = (el: HTMLElement, { x, y, w, h: height }: Rect) => {
    const share = (length: number, of: number) => `${(length / of) * 100}%`;
    tkCss(el, {
      left: share(x, host.width),
      top: share(y, host.height),
      width: share(w, host.width),
      height: share(height, host.height),
    });
  };
  const redraw = () => {
    put(kept, crop);
    put(frame, crop);
  };
  put(whole, content);

  // Runs once at opening and again after each scroll or resize. The layer has the same middle as
  // the picture, and a transform turns about the middle by default, so the turned layer covers the
  // turned picture.
  const reposition = () => {
    host = slant.upright(img);
    tkCss(layer, {
      transform: slant.transform,
      left: `${host.left}px`,
      top: `${host.top}px`,
      right: `${innerWidth - host.right}px`,
      bottom: `${innerHeight - host.bottom}px`,
    });
    crop = within(crop, host);
    redraw();
    bar.place(img.getBoundingClientRect());
  };

  // A press on the darkened part finds no mode: it is swallowed, but starts no drag and doesn't
  // reach the backdrop, which would apply the crop.
  const onDown = (event: PointerEvent) => {
    const mode = (event.target as HTMLElement).dataset.mode;
    take(event);
    // The start is a copy, and each move is reckoned from it. A pointer that ran past the limit
    // and comes back thus finds the edge under it again.
    if (mode && event.button === 0) drag = { mode, x: event.clientX, y: event.clientY, start: { ...crop } };
  };
  const onMove = (event: PointerEvent) => {
    if (!drag) return;
    take(event);
    // Screen travel becomes travel along the picture's edges. On a picture turned a quarter
    // clockwise, 10 pixels down the screen are 10 along its width.
    const [dx, dy] = slant.along(event.clientX - drag.x, event.clientY - drag.y);
    crop = dragged(drag.start, drag.mode, dx, dy, host);
    redraw();
  };
  const onUp = (event: PointerEvent) => {
    if (drag) take(event);
    drag = null;
  };
  // Arrow steps skip the slant and go along the picture's own edges. Enter on a button is left to
  // that button, and a key without a meaning here returns before take, so it travels on.
  const onKey = (event: KeyboardEvent) => {
    const step = event.shiftKey ? 10 : 1;
    const [dx, dy] = ARROWS[event.key] ?? [];
    if (event.key === 'Escape') teardown();
    else if (event.key === 'Enter' && !(event.target instanceof HTMLButtonElement)) apply();
    else if (dx !== undefined && dy !== undefined) {
      // With Alt the far corner moves.
      crop = dragged(crop, event.altKey ? 'se' : 'move', dx * step, dy * step, host);
      redraw();
    } else return;
    take(event);
  };

  // Changes nothing in the picture, so it also serves as cancel. The listeners were added for the
  // capture phase and are only found again with the same flag.
  const teardown = () => {
    window.removeEventListener('pointermove', onMove, true);
    window.removeEventListener('pointerup', onUp, true);
    window.removeEventListener('scroll', reposition, true);
    window.removeEventListener('resize', reposition, true);
    window.removeEventListener('keydown', onKey, true);
    for (const el of [backdrop, layer]) {
      try {
        el.remove();
      } catch {
        // It is gone already.
      }
    }
    bar.remove();
    restoreSelChrome();
    __cropTeardown = null;
    documents.armDocumentWritingSurface();
  };
  // The box is looked up anew at the press. A failure is logged and the cropper closes all the
  // same.
  const resetCrop = () => {
    const cropped = cropBoxOf(img);
    const container = cropped?.parentElement;
    try {
      if (cropped && container) inFrame(img, slant.upright(img), () => uncropPicture(img, cropped));
    } catch (error) {
      console.warn('[image-cropper] could not reset:', String(error).slice(0, 120));
    }
    teardown();
    selectAgain(img);
  };
  const apply = () => {
    const container = (cropBoxOf(img) ?? img).parentElement;
    // Measured before teardown, because a frame that has left the document has no place on the
    // screen.
    const shown = slant.upright(frame);
    // One pixel of slack absorbs fractions: 399.5 of 400 counts as whole, and an uncropped picture
    // then stays untouched. One with a crop box goes on, since its crop may have been widened to
    // the full picture.
    const isWhole = !cropBoxOf(img) && crop.w >= host.width - 1 && crop.h >= host.height - 1;
    teardown();
    if (!container || isWhole) return;
    // The page may be drawn larger or smaller than it is laid out.
    const scale = host.width / (img.offsetWidth || host.width);
    const laidOut = ({ x, y, w, h: height }: Rect) => ({
      x: x / scale,
      y: y / scale,
      w: w / scale,
      h: height / scale,
    });
    const painted = imageContentRect(img, host.width, host.height);
    inFrame(img, shown, () => cropPicture(img, laidOut(crop), laidOut(painted)));
    selectAgain(cropBoxOf(img) ?? img);
  };

  const bar = openCropBar({
    hint: tr('toolDialogs.crop.hint'),
    ...(box ? { reset: tr('toolDialogs.crop.reset'), onReset: resetCrop } : {}),
    cancel: tr('toolDialogs.crop.cancel'),
    onCancel: teardown,
    apply: tr('toolDialogs.crop.apply'),
    onApply: apply,
  });
  backdrop.addEventListener('pointerdown', (event) => {
    take(event);
    apply();
  });
  layer.addEventListener('pointerdown', onDown);
  document.body.append(backdrop, layer);
  window.addEventListener('pointermove', onMove, true);
  window.addEventListener('pointerup', onUp, true);
  // Scroll events of inner elements don't bubble; capturing at the window catches those too.
  window.addEventListener('scroll', reposition, true);
  window.addEventListener('resize', reposition, true);
  window.addEventListener('keydown', onKey, true);
  __cropTeardown = teardown;
  hideSelChrome();
  // Comes last because it needs the bar, and gives layer, frame and bar their first place.
  reposition();
}

/** Changes what is shown of a picture. On a slide, the picture and its frame are one object: the frame takes the place of what is `shown` then. */
function inFrame(img: HTMLImageElement, shown: DOMRect, change: () => void): void {
  const frame = frameOf(img);
  besideTyping(() =>
    changeInside((frame ?? cropBoxOf(img) ?? img).parentElement!, () => {
      // Taken before the change, which may alter the layout it is measured from. Without a place
      // the change still happens, but the frame keeps its styles.
      const place = frame && placeInParent(frame, shown);
      change();
      const box = cropBoxOf(img);
      if (!frame || !place) return;
      for (const [side, length] of Object.entries(place)) writeStyle(frame, side, length);
      // Whatever form the frame gets later, the part that is kept fills it.
      writeStyle(frame, 'overflow', 'hidden');
      // After a reset there is no box, and the empty list keeps the loop from touching it.
      for (const [name, value] of box ? FILLS_FRAME : []) writeStyle(box!, name, value);
    }),
  );
}

/** A box with proportions of its own is as wide as its least height asks for. */
const FILLS_FRAME = [
  ['width', 'auto'],
  ['min-height', '100%'],
  ['max-width', 'none'],
] as const;

/** What a cropped picture shows, in pixels of the whole one. Its frame on a slide may show less of it. */
function shownPart(img: HTMLElement, box: HTMLElement, { along, upright }: PictureSlant): Rect {
  const whole = upright(img);
  // Middles are compared, as turning leaves them where they are. In a whole 400 wide, a box 200
  // wide whose middle lies 50 to the right starts at 50 + (400 - 200) / 2 = 150.
  const placeOf = (el: HTMLElement) => {
    const { x, y, width, height } = upright(el);
    const [dx, dy] = along(
      x + width / 2 - whole.x - whole.width / 2,
      y + height / 2 - whole.y - whole.height / 2,
    );
    // Borders are taken off: drawn 210 wide with 200 of 210 inside the border leaves 200.
    const [w, tall] = [(width * el.clientWidth) / el.offsetWidth, (height * el.clientHeight) / el.offsetHeight];
    return { x: dx + (whole.width - w) / 2, y: dy + (whole.height - tall) / 2, w, h: tall };
  };
  const part = placeOf(box);
  const frame = frameOf(img);
  if (!frame) return part;
  const seen = placeOf(frame);
  // The overlap of box and frame: 0 to 300 and 50 to 250 give x 50 and width 200.
  const [x, y] = [Math.max(part.x, seen.x), Math.max(part.y, seen.y)];
  return {
    x,
    y,
    w: Math.min(part.x + part.w, seen.x + seen.w) - x,
    h: Math.min(part.y + part.h, seen.y + seen.h) - y,
  };
}

/** On a slide, the box whose only content is the picture. */
function frameOf(img: Element): HTMLElement | null {
  const around = img.closest<HTMLElement>('[data-lumivex-box]');
  return around && canvas.pictureIn(around)?.contains(img) && canvas.isAbsolutelyPositioned(around)
    ? around
    : null;
}

/** In shares of the slide. The frame has its border around the picture. */
function placeInParent(frame: HTMLElement, shown: DOMRect): Record<string, string> | null {
  const parent = frame.offsetParent;
  const around = parent?.getBoundingClientRect();
  if (!parent || !around?.width || !around.height) return null;
  // Borders are layout pixels and the rest is screen pixels. With a parent laid out 1000 wide and
  // drawn 500, a border of 2 counts as 1: shown at 150 in a parent at 50, the frame gets left (150
  // - 50 - 1) / 500 = 19.800%.
  const scale = around.width / (parent as HTMLElement).offsetWidth;
  const [across, down] = [frame.offsetWidth - frame.clientWidth, frame.offsetHeight - frame.clientHeight];
  const share = (length: number, of: number) => `${((length / of) * 100).toFixed(3)}%`;
  const place = {
    left: share(shown.left - around.left - frame.clientLeft * scale, around.width),
    top: share(shown.top - around.top - frame.clientTop * scale, around.height),
    width: share(shown.width + across * scale, around.width),
  };
  // A frame without a written height takes it from its content, and stays that way.
  const isAsHigh = ['', 'auto'].includes(writtenStyle(frame, 'height'));
  return isAsHigh ? place : { ...place, height: share(shown.height + down * scale, around.height) };
}

/** Letters must not go into the text behind the cropper. */
function takeKeys(): void {
  (document.activeElement as HTMLElement | null)?.blur();
  // A tabindex lets the body take focus; -1 keeps it out of the Tab order, and one that the page
  // set is kept.
  if (!document.body.hasAttribute('tabindex')) document.body.tabIndex = -1;
  writeAt(document.body);
}

const ARROWS: Readonly<Record<string, readonly [number, number]>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};

/** The crop after the pointer has travelled. No edge leaves the picture, and the frame never gets too small to hold. */
export function dragged(
  start: Rect,
  mode: string,
  dx: number,
  dy: number,
  host: { width: number; height: number },
): Rect {
  const { x, y, w, h: height } = start;
  // Must return before the letters are tested: 'move' contains an 'e' and would widen the crop.
  if (mode === 'move') {
    return { x: clamp(x + dx, 0, host.width - w), y: clamp(y + dy, 0, host.height - height), w, h: height };
  }
  const crop = { ...start };
  if (mode.includes('e')) crop.w = clamp(w + dx, MIN, host.width - x);
  if (mode.includes('s')) crop.h = clamp(height + dy, MIN, host.height - y);
  // The opposite edge stays put. With x 100, w 200 and dx 190, x stops at 276 and w becomes 24.
  if (mode.includes('w')) {
    crop.x = clamp(x + dx, 0, x + w - MIN);
    crop.w = w + x - crop.x;
  }
  if (mode.includes('n')) {
    crop.y = clamp(y + dy, 0, y + height - MIN);
    crop.h = height + y - crop.y;
  }
  return crop;
}

/**
 * What sticks out to the left or above is cut off, what sticks out on the other sides is pushed
 * back. In a host 400 wide, x -30 with w 200 becomes 0 and 170, while x 350 with w 100 becomes 300
 * and 100.
 */
function within({ x, y, w, h: height }: Rect, host: { width: number; height: number }): Rect {
  const width = clamp(w + Math.min(0, x), MIN, host.width);
  const tall = clamp(height + Math.min(0, y), MIN, host.height);
  return { x: clamp(x, 0, host.width - width), y: clamp(y, 0, host.height - tall), w: width, h: tall };
}

/**
 * The least wins when the range is empty, so a picture smaller than MIN still gets a crop of MIN.
 */
function clamp(length: number, least: number, most: number): number {
  return Math.max(least, Math.min(length, most));
}

function pictureIn(el: Element | null): Element | null {
  return el instanceof HTMLImageElement ? el : (el?.querySelector('img') ?? null);
}

/**
 * Cropping may wrap or unwrap the picture. A selection that left the document or now lies inside
 * the element moves to it, one around it is selected afresh, and without a selection nothing is
 * selected.
 */
function selectAgain(el: Element): void {
  if (selectedElement && !selectedElement.isConnected) selectElementForEdit(el);
  else if (selectedElement?.contains(el)) selectElementForEdit(selectedElement);
  else if (selectedElement && el.contains(selectedElement)) selectElementForEdit(el);
}

/**
 * Stops later listeners on the same target as well, so the page's own handlers don't act on the
 * key or press.
 */
function take(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

/**
 * The huge shadow of the kept part darkens everything around it, and the clip ends it at the
 * picture's edge. Handles are 28 pixels wide for easy gripping and set out by 14, which centres
 * them on the edge. Without touch-action none, a finger would scroll the page instead of dragging.
 */
const LOOK = `
.lxk-crop-back { position: fixed; inset: 0; z-index: 2147483645; cursor: default; }
.lxk-crop-layer { position: fixed; z-index: 2147483646; touch-action: none; user-select: none; }
.lxk-crop-clip { position: absolute; inset: 0; overflow: hidden; }
.lxk-crop-whole { position: absolute; display: block; max-width: none; pointer-events: none; }
.lxk-crop-kept { position: absolute; box-shadow: 0 0 0 9999px #0000008c; }
.lxk-crop-frame {
  --line: linear-gradient(#ffffff8c, #ffffff8c);
  position: absolute;
  box-shadow: inset 0 0 0 1px #fff, 0 0 0 1px #00000059;
  background:
    var(--line) 33.3% 0 / 1px 100% no-repeat, var(--line) 66.7% 0 / 1px 100% no-repeat,
    var(--line) 0 33.3% / 100% 1px no-repeat, var(--line) 0 66.7% / 100% 1px no-repeat;
  cursor: move;
}
.lxk-crop-handle { position: absolute; width: 28px; height: 28px; display: grid; place-items: center; }
.lxk-crop-handle::before { content: ''; width: 12px; height: 12px; border-radius: 50%; background: #fff; box-shadow: 0 0 0 1px #00000059, 0 1px 3px #00000059; }
.lxk-crop-handle[data-mode*='n'] { top: -14px; }
.lxk-crop-handle[data-mode*='s'] { bottom: -14px; }
.lxk-crop-handle[data-mode*='w'] { left: -14px; }
.lxk-crop-handle[data-mode*='e'] { right: -14px; }
.lxk-crop-handle[data-mode='n'], .lxk-crop-handle[data-mode='s'] { left: calc(50% - 14px); cursor: ns-resize; }
.lxk-crop-handle[data-mode='w'], .lxk-crop-handle[data-mode='e'] { top: calc(50% - 14px); cursor: ew-resize; }
.lxk-crop-handle[data-mode='nw'], .lxk-crop-handle[data-mode='se'] { cursor: nwse-resize; }
.lxk-crop-handle[data-mode='ne'], .lxk-crop-handle[data-mode='sw'] { cursor: nesw-resize; }
`;
