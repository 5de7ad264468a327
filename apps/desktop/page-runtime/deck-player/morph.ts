/**
 * The transition in which things that both slides have travel from their old place to the new one. The same words, picture
 * or shape make a pair; what only one slide has fades.
 */
import { oneLine } from '#shared/text/one-line.ts';
import { keepStance } from './kept-stance.ts';
import type { RunningTransition } from './slide-transitions.ts';

const BOX = '[data-lumivex-box]';
const EASING = 'cubic-bezier(0.45, 0, 0.15, 1)';

export function startMorph(
  old: HTMLElement,
  next: HTMLElement,
  duration: number,
  layOver: (slide: HTMLElement) => void,
): RunningTransition {
  const options = { duration, easing: EASING, fill: 'both' } as const;
  const animations: Animation[] = [];
  const animate = (el: Element, frames: Keyframe[]) => animations.push(el.animate(frames, options));

  // The next slide's ground comes in between the two, so that what stands on it can be seen from the start.
  const ground = next.cloneNode(false) as HTMLElement;
  for (const name of ['id', 'data-lumivex-ele-id', 'data-lxp-now']) ground.removeAttribute(name);
  layOver(ground);
  old.after(ground);
  animate(ground, [{ opacity: 0 }, { opacity: 1 }]);
  const bare = { background: 'none', boxShadow: 'none' };
  animate(next, [bare, bare]);

  const left = new Set(old.querySelectorAll<HTMLElement>(BOX));
  for (const box of next.querySelectorAll<HTMLElement>(BOX)) {
    const before = [...left].find((other) => likeness(other) === likeness(box));
    if (!before) {
      animate(box, [{ opacity: 0 }, { opacity: 0, offset: 0.35 }, { opacity: 1 }]);
      continue;
    }
    left.delete(before);
    animate(before, [{ opacity: 0 }, { opacity: 0 }]);
    animate(box, wayFrom(before, box));
  }
  for (const box of left) animate(box, [{ opacity: 1 }, { opacity: 0, offset: 0.5 }, { opacity: 0 }]);
  return {
    animations,
    end() {
      for (const animation of animations) animation.cancel();
      ground.remove();
    },
  };
}

/** Two boxes with the same one are a pair. */
function likeness(box: HTMLElement): string {
  const words = oneLine(box.textContent);
  const picture = box.querySelector('img, video')?.getAttribute('src') ?? '';
  const shape = box.getAttribute('data-lx-shape') ?? '';
  return words || picture || shape ? JSON.stringify([words, picture, words ? '' : shape]) : `#${box.className}`;
}

/** How the box stands where the other one stood, and as large. Words grow as their letters do, around their own middle. */
function wayFrom(other: HTMLElement, box: HTMLElement): Keyframe[] {
  const { transform, rotate, scale: mirrored } = getComputedStyle(box);
  const isUpright = [transform, rotate, mirrored].every((value) => value === 'none');
  const was = (isUpright && wordsOf(other)) || other.getBoundingClientRect();
  const is = (isUpright && wordsOf(box)) || box.getBoundingClientRect();
  const around = box.getBoundingClientRect();
  const middle = { x: is.left + is.width / 2, y: is.top + is.height / 2 };
  const x = was.left + was.width / 2 - middle.x;
  const y = was.top + was.height / 2 - middle.y;
  const size = lettersOf(other) / lettersOf(box);
  const scale = box.textContent.trim()
    ? `${size}`
    : `${was.width / (is.width || 1)} ${was.height / (is.height || 1)}`;
  const held = isUpright && { transformOrigin: `${middle.x - around.left}px ${middle.y - around.top}px` };
  const frames = [
    { ...held, translate: `${x}px ${y}px`, scale },
    { ...held, translate: '0px 0px', scale: '1' },
  ];
  return keepStance(frames, box);
}

/** Where the words stand, however large their box is. */
function wordsOf(box: HTMLElement): DOMRect | null {
  const range = document.createRange();
  const walker = document.createTreeWalker(box, NodeFilter.SHOW_TEXT);
  const rects: DOMRect[] = [];
  while (walker.nextNode()) {
    range.selectNodeContents(walker.currentNode);
    rects.push(...range.getClientRects());
  }
  if (!rects.length) return null;
  const left = Math.min(...rects.map((rect) => rect.left));
  const top = Math.min(...rects.map((rect) => rect.top));
  return new DOMRect(
    left,
    top,
    Math.max(...rects.map(({ right }) => right)) - left,
    Math.max(...rects.map(({ bottom }) => bottom)) - top,
  );
}

function lettersOf(box: HTMLElement): number {
  const text = box.querySelector('h1, h2, h3, p, li, td, span') ?? box;
  return parseFloat(getComputedStyle(text).fontSize) || 1;
}
