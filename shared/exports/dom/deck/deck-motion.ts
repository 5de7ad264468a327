// What moves on the slides of a laid-out deck, and which of its boxes lie over which.
import { type DeckMotion, type MovingSlide, SLIDE_SELECTOR } from '../../deck/composition.ts';

/** Carries a moving box's key; it lives in the export window only. */
export const MOVING_ATTR = 'data-lx-mx';

const BOX = '[data-lumivex-box]:not([data-lumivex-box] *)';

/** `container` selects the slides; `txAttr` names a lifted text. */
export function collectDeckMotion({ container, txAttr }: { container: string; txAttr: string }): DeckMotion {
  let k = 0;
  const slides = [...document.querySelectorAll(container)].map((slide): MovingSlide => {
    const boxes = [...slide.querySelectorAll('[data-lx-anim]')].map((box) => {
      const { left, top, width, height } = box.getBoundingClientRect();
      box.setAttribute(MOVING_ATTR, String(k));
      const anim = box.getAttribute('data-lx-anim') ?? '';
      return { k: k++, anim, x: left + scrollX, y: top + scrollY, w: width, h: height };
    });
    return {
      top: Math.round(slide.getBoundingClientRect().top + scrollY),
      transition: slide.getAttribute('data-lx-transition'),
      boxes,
    };
  });
  const txToBox: DeckMotion['txToBox'] = {};
  for (const text of document.querySelectorAll(`[${txAttr}]`)) {
    const key = text.closest(`[${MOVING_ATTR}]`)?.getAttribute(MOVING_ATTR);
    if (key) txToBox[text.getAttribute(txAttr)!] = Number(key);
  }
  return { slides, txToBox };
}

/** The boxes of a slide, each with its place in the pile: 1 for the lowest. */
export function layersOf(slide: Element): Map<Element, number> {
  if (!slide.matches(SLIDE_SELECTOR)) return new Map();
  const height = (box: Element) => Number.parseInt(getComputedStyle(box).zIndex, 10) || 0;
  const boxes = [...slide.querySelectorAll(BOX)].map((box) => ({ box, z: height(box) }));
  return new Map(boxes.sort((one, other) => one.z - other.z).map(({ box }, at) => [box, at + 1]));
}
