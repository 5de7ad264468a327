/** A cropped picture is two elements: the window that shows a part of it, and the picture behind it. */
import { CROP_BOX_ATTR } from '../../editing/pictures/crop-box.ts';

export interface CropTarget {
  wrap: HTMLElement;
  img: HTMLImageElement;
}

/** Of the wrapper, its picture, or anything inside the wrapper. */
export function resolveCropTarget(el: Element): CropTarget | null {
  try {
    for (let at: Element | null = el; at; at = at.parentElement) {
      if (!at.hasAttribute(CROP_BOX_ATTR)) continue;
      const img = [...at.children].find((child) => child instanceof HTMLImageElement);
      if (img) return { wrap: at as HTMLElement, img };
    }
  } catch {
    // A selector or an element that the browser refuses has no picture either.
  }
  return null;
}
