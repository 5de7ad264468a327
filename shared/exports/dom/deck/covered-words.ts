// Words that something lies on stay in the picture with it: lifted out, they would lie on top.
import { LIFTED_ATTR } from '../../deck/composition.ts';
import type { Lifted } from './lifted-items.ts';
import { alphaOf } from './text-measures.ts';

const ACROSS = [0.03, 0.35, 0.65, 0.97];
const MOST_LINES = 3;

export function withoutCovered(lifted: readonly Lifted[]): Lifted[] {
  const { scrollX: left, scrollY: top } = window;
  const free = lifted.filter((one) => {
    if (!isCovered(one)) return true;
    one.element.removeAttribute(LIFTED_ATTR);
    return false;
  });
  scrollTo({ left, top, behavior: 'instant' });
  return free;
}

/** A browser only tells what lies over each other within its window. */
function isCovered({ element, item }: Lifted): boolean {
  const { x, y, w, h } = item.box;
  if (y < scrollY || y + h > scrollY + innerHeight) scrollTo({ top: y - 1, behavior: 'instant' });
  const lines = item.kind === 'text' && !item.rotation ? Math.min(item.lines, MOST_LINES) : 1;
  return Array.from({ length: lines }, (_, line) => y + (h * (line + 0.5)) / lines - scrollY).some((down) =>
    ACROSS.some((part) => {
      const pile = document.elementsFromPoint(x + w * part - scrollX, down);
      const own = pile.findIndex((one) => one === element || element.contains(one));
      return pile.slice(0, Math.max(own, 0)).some((one) => !one.contains(element) && covers(one));
    }),
  );
}

function covers(element: Element): boolean {
  const style = getComputedStyle(element);
  // What follows the reader is over these words only now.
  if (Number(style.opacity) < 0.5 || /fixed|sticky/.test(style.position)) return false;
  if (element instanceof SVGElement) return element.localName !== 'svg' && style.fill !== 'none';
  return (
    element.matches('img, video, canvas, iframe') ||
    style.backgroundImage !== 'none' ||
    alphaOf(style.backgroundColor) > 0.5
  );
}
