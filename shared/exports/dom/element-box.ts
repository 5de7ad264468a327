// Where an element stands on the whole page, for its picture.
import type { ElementRect } from '../capture-routines.ts';

export function elementRect(selector: string): ElementRect | null {
  const element = document.querySelector(selector);
  if (!element) return null;
  element.scrollIntoView?.({ block: 'nearest', inline: 'nearest', behavior: 'instant' });
  const { left, top, width, height } = element.getBoundingClientRect();
  return { x: left + scrollX, y: top + scrollY, width, height };
}
