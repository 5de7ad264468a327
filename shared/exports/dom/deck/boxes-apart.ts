// Which boxes of a deck get a picture of their own: those that move, and those that stand still on top of one that moves.
import type { BoxApart } from '../../capture-routines.ts';
import { SLIDE_SELECTOR } from '../../deck/composition.ts';
import { layersOf, MOVING_ATTR } from './deck-motion.ts';
import { isRasterish, isSilent } from './element-tests.ts';
import { BULLETS_ATTR, isLifted } from './picture-view.ts';
import { alphaOf } from './text-measures.ts';

/** Lines and arrows are drawn beyond the size that the browser tells. */
const DRAWN_BEYOND = 16;
/**
 * Caps the margin on each side: a shadow whose lengths add up to 140 pixels still adds 80.
 */
const MOST_BEYOND = 80;

/** After the motion was collected. A still box gets the next free key. */
export function boxesApart(): BoxApart[] {
  // Counted once for the whole document, so that keys differ between slides, too. With three boxes
  // marked before, the first still one gets 3; this relies on the earlier keys being 0, 1 and 2,
  // without a gap.
  let next = document.querySelectorAll(`[${MOVING_ATTR}]`).length;
  return [...document.querySelectorAll(SLIDE_SELECTOR)].flatMap((slide) => {
    const layers = layersOf(slide);
    const moving = [...slide.querySelectorAll(`[${MOVING_ATTR}]`)];
    if (!moving.length) return [];
    const layerOf = (element: Element): number => {
      const box = element.closest('[data-lumivex-box]:not([data-lumivex-box] *)');
      return (box && layers.get(box)) ?? 0;
    };
    for (const [box, layer] of layers) {
      const isInMotion = box.closest(`[${MOVING_ATTR}]`) || box.querySelector(`[${MOVING_ATTR}]`);
      // A mover on the same layer or a higher one doesn't count, nor does one that the box doesn't
      // touch.
      if (isInMotion || !moving.some((one) => layerOf(one) < layer && overlap(one, box))) continue;
      box.setAttribute(MOVING_ATTR, String(next++));
    }
    // Asked anew, as the loop has just marked still boxes. The answer is in document order, which
    // need not be that of the keys.
    return [...slide.querySelectorAll(`[${MOVING_ATTR}]`)].map((box) => ({
      k: Number(box.getAttribute(MOVING_ATTR)),
      layer: layerOf(box),
      ...paintedBox(box, slide),
      isBlank: !paints(box),
    }));
  });
}

function overlap(one: Element, other: Element): boolean {
  const [a, b] = [one.getBoundingClientRect(), other.getBoundingClientRect()];
  // Neighbours may share up to a pixel: a box that ends at 100 doesn't overlap one that starts at
  // 99.
  return a.left < b.right - 1 && b.left < a.right - 1 && a.top < b.bottom - 1 && b.top < a.bottom - 1;
}

/** With what sticks out, as far as the slide shows it. */
function paintedBox(box: Element, slide: Element): Pick<BoxApart, 'x' | 'y' | 'w' | 'h'> {
  const edge = slide.getBoundingClientRect();
  const all = [box, ...box.querySelectorAll('*')].filter((element) => !isSilent(element));
  // A line without height or without width stays in; what has neither would pull the box to a
  // place where nothing is painted.
  const places = all
    .map((element) => element.getBoundingClientRect())
    .filter(({ width, height }) => width || height);
  const drawn = box.querySelector('svg') ? DRAWN_BEYOND : 0;
  const beyond = Math.min(Math.max(drawn, ...all.map(shadowOf)), MOST_BEYOND);
  // Rounded outwards, then held inside the slide: a left edge at 100.4 with 16 beyond it becomes
  // 84.
  const left = Math.max(Math.floor(Math.min(...places.map((place) => place.left)) - beyond), edge.left);
  const top = Math.max(Math.floor(Math.min(...places.map((place) => place.top)) - beyond), edge.top);
  const right = Math.min(Math.ceil(Math.max(...places.map((place) => place.right)) + beyond), edge.right);
  const bottom = Math.min(Math.ceil(Math.max(...places.map((place) => place.bottom)) + beyond), edge.bottom);
  return { x: left + scrollX, y: top + scrollY, w: right - left, h: bottom - top };
}

function shadowOf(element: Element): number {
  const { boxShadow, filter } = getComputedStyle(element);
  // Parts the shadows at commas, but not at those inside a colour's brackets.
  const shadows = `${boxShadow} ${filter}`.split(/,(?![^(]*\))/);
  // Offsets, blur and spread are added up whatever their direction, so "0px 4px 12px 2px" reaches
  // 18 on each side.
  const reach = (shadow: string) =>
    [...shadow.matchAll(/(-?[\d.]+)px/g)].reduce((sum, [, px]) => sum + Math.abs(Number(px)), 0);
  return Math.max(...shadows.map(reach));
}

/** False only when nothing but lifted words can be seen. */
function paints(box: Element): boolean {
  return [box, ...box.querySelectorAll('*')].some((element) => {
    if (isSilent(element)) return false;
    const style = getComputedStyle(element);
    // An outline's width counts only along with a style, since it can be told for an outline that
    // isn't drawn. A transparent border counts as paint.
    return (
      isRasterish(element) ||
      style.backgroundImage !== 'none' ||
      style.boxShadow !== 'none' ||
      alphaOf(style.backgroundColor) > 0 ||
      /[1-9]/.test(`${style.borderWidth}${style.outlineStyle === 'none' ? '' : style.outlineWidth}`) ||
      (style.display === 'list-item' &&
        style.listStyleType !== 'none' &&
        !element.hasAttribute(BULLETS_ATTR)) ||
      ['::before', '::after'].some(
        (sign) => !/^(?:none|normal)$/.test(getComputedStyle(element, sign).content),
      ) ||
      [...element.childNodes].some((node) => node instanceof Text && /\S/.test(node.data) && !isLifted(node))
    );
  });
}
