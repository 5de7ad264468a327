import { containerOf } from '../placing/box-units.ts';

/** An element that is shown away from its place. */
export interface ShownMove {
  /** By so many pixels of the screen, from where it stood. */
  by(dx: number, dy: number): void;
  /** Its styles are written as they were. */
  back(): void;
}

/** A move of its own, in front of how the element is turned, mirrored and moved by its styles. */
export function beginShownMove(el: HTMLElement): ShownMove {
  const written = el.getAttribute('style');
  const { translate } = getComputedStyle(el);
  const [x = '0px', y = '0px'] = translate === 'none' ? [] : translate.split(' ');
  const scale = containerOf(el)?.scale ?? 1;
  return {
    by: (dx, dy) => {
      el.style.translate = `calc(${x} + ${dx / scale}px) calc(${y} + ${dy / scale}px)`;
    },
    back: () => restoreStyle(el, written),
  };
}

/** Gives an element the style attribute that it had, or none. */
export function restoreStyle(el: Element, written: string | null): void {
  if (written === null) el.removeAttribute('style');
  else if (el.getAttribute('style') !== written) el.setAttribute('style', written);
}
