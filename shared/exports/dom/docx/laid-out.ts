// The boxes of a container's children, as they stand on the page.
import { overlapsVertically } from '../../arrangement/bands.ts';
import type { Box } from '../../arrangement/box.ts';
import { isLow, visible } from './element-tests.ts';

export interface LaidOut extends Box {
  element: Element;
}

export function laidOutChildren(element: Element): LaidOut[] {
  return [...element.children].flatMap((child) => {
    if (child.matches('script, style, template, noscript') || !visible(child)) return [];
    const { left, top, width, height } = child.getBoundingClientRect();
    return width < 1 || height < 1 ? [] : { element: child, x: left, y: top, w: width, h: height };
  });
}

/** Words in small boxes beside each other read as one line: a trail of links, a choice with its name. */
export function isLineOfBoxes(element: Element): boolean {
  const { display, flexDirection } = getComputedStyle(element);
  if (!/flex/.test(display) || flexDirection.startsWith('column') || !isLow(element)) return false;
  const [first, ...others] = laidOutChildren(element);
  return first !== undefined && others.every((other) => overlapsVertically(other, first, 2));
}
