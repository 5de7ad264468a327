/** Plays a slide while the deck is edited, on a copy that lies over it: the slide itself is never touched. */

import { parseMotionTransition, TRANSITION_ATTR } from '#shared/motion/transitions.ts';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { PRESENTATION_ROOT_SELECTOR } from '#shared/page/format/visual-contracts.ts';
import { watchPlay } from './played.ts';
import { MOTION_CSS } from './player-look.ts';
import { type MovingSlide, playerFor } from './slide-motion.ts';
import { startTransition } from './slide-transitions.ts';
import { playSound } from './sounds.ts';

const OVERLAY_ATTR = 'data-veskarune-overlay';
const KIND = 'motion-preview';
/** So long the slide rests before each click, and at the end. */
const REST_MS = 450;

let endPreview = () => {};

/** The slide comes in as it will, after the one before it, and plays every click. A press or a key ends it. */
export function previewSlide(slide: HTMLElement, before: HTMLElement | null): void {
  endPreview();
  const place = slide.getBoundingClientRect();
  const root = slide.closest(PRESENTATION_ROOT_SELECTOR);
  if (!root || !place.width) return;

  const overlay = document.createElement('div');
  overlay.setAttribute(OVERLAY_ATTR, KIND);
  const look = document.createElement('style');
  look.textContent = MOTION_CSS + PREVIEW_CSS;
  const stage = root.cloneNode(false) as HTMLElement;
  withoutId(stage);
  stage.style.cssText += STAGE_CSS;
  const next = copyOf(slide);
  stage.append(next);
  overlay.append(look, stage);
  const { left, top, width, height } = place;
  overlay.style.cssText = `left:${left}px;top:${top}px;width:${width}px;height:${height}px`;
  overlay.style.borderRadius = getComputedStyle(slide).borderRadius;
  document.body.append(overlay);

  const timers: number[] = [];
  let stopTransition = () => {};
  const motion = playerFor(next, true);
  const end = () => {
    endPreview = () => {};
    for (const timer of timers) clearTimeout(timer);
    stopTransition();
    overlay.remove();
    for (const type of ENDS) removeEventListener(type, endPreview, true);
  };
  endPreview = end;
  for (const type of ENDS) addEventListener(type, end, { capture: true, passive: true, once: true });

  const later = (act: () => void) => timers.push(window.setTimeout(act, REST_MS));
  const playOn = () => {
    if (motion.running) timers.push(window.setTimeout(playOn, 50));
    else later(() => (motion.next() ? playOn() : end()));
  };
  const begin = () => {
    if (motion.autoCount) motion.play(0);
    playOn();
  };

  const transition = parseMotionTransition(slide.getAttribute(TRANSITION_ATTR));
  if (!transition) {
    begin();
    return;
  }
  const old = before ? copyOf(before) : (next.cloneNode(false) as HTMLElement);
  stage.prepend(old);
  const running = startTransition(old, next, transition, () => {});
  if (transition.sound) playSound(transition.sound);
  const stop = watchPlay(running.animations, () => {
    stopTransition();
    begin();
  });
  stopTransition = () => {
    stopTransition = () => {};
    stop();
    running.end();
    old.remove();
  };
}

const ENDS = ['pointerdown', 'keydown', 'wheel', 'resize'] as const;

/** Nothing that places the deck itself, in the page or by the editor, moves the copy. */
const STAGE_CSS = Object.entries({
  display: 'block',
  position: 'absolute',
  inset: 0,
  width: 'auto',
  'min-width': 0,
  height: 'auto',
  'max-width': 'none',
  'min-height': 0,
  margin: 0,
  padding: 0,
  background: 'none',
})
  .map(([name, value]) => `;${name}:${value}!important`)
  .join('');

const PREVIEW_CSS = `
[${OVERLAY_ATTR}="${KIND}"] { position: fixed; z-index: 2147483647; overflow: hidden; background: #0b0d0c; }
[${OVERLAY_ATTR}="${KIND}"] > * > [data-lumivex-slide] {
  position: absolute !important; inset: 0 !important; width: 100% !important; max-width: none !important; height: 100% !important;
  margin: 0 !important;
}`;

function copyOf(slide: HTMLElement): MovingSlide {
  const copy = slide.cloneNode(true) as HTMLElement;
  for (const el of [copy, ...copy.querySelectorAll<HTMLElement>('*')]) withoutId(el);
  // The editor shows only the slide on stage; both copies are.
  copy.setAttribute('data-lxp-on-stage', '1');
  const drawings = copy.querySelectorAll('canvas');
  for (const [index, canvas] of slide.querySelectorAll('canvas').entries()) {
    if (canvas.width && canvas.height) drawings[index]!.getContext('2d')?.drawImage(canvas, 0, 0);
  }
  return copy;
}

/** Whoever looks for an element of the page must not find its copy. */
function withoutId(el: HTMLElement): void {
  el.removeAttribute(ELEMENT_ID_ATTR);
  el.removeAttribute('contenteditable');
}
