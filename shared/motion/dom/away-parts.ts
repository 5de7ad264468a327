/** What a slide isn't showing at the moment, for whoever has another copy of it. */
import { MOTION_ATTR } from '../steps.ts';
import { paragraphsIn } from './paragraphs.ts';

/** On what has not come yet, and on what has gone. */
export const AWAY_ATTR = 'data-lxp-away';

/** Where they stand among all parts of the slide that can come and go. */
export function awayParts(slide: Element): number[] {
  return movingParts(slide).flatMap((part, at) => (part.hasAttribute(AWAY_ATTR) ? [at] : []));
}

/** The same parts in another copy of the slide; of a box that is away, its paragraphs aren't named. */
export function partsAt(slide: Element, places: readonly number[]): HTMLElement[] {
  const parts = movingParts(slide);
  const found = places.flatMap((at) => parts[at] ?? []);
  return found.filter((part) => !found.some((other) => other !== part && other.contains(part)));
}

function movingParts(slide: Element): HTMLElement[] {
  const boxes = [...slide.querySelectorAll<HTMLElement>(`[${MOTION_ATTR}]`)];
  return boxes.flatMap((box) => [box, ...paragraphsIn(box)]);
}
