/**
 * How far a box is turned, and where it stands on the screen then. The angle lives in the element's own transform, as one
 * `rotate` among whatever else is written there.
 */

import { writeStyle, writtenStyle } from '#shared/page/dom/written-style.ts';
import { oneLine } from '#shared/text/one-line.ts';
import type { RotatedBox } from '../../core/neighbours/canvas.ts';

/** The turn of the element's transform in degrees, above -180 and up to 180; 0 when it has none. */
export function readRotationDeg(el: Element): number {
  const numbers = /\(([^)]*)\)/.exec(getComputedStyle(el).transform)?.[1]?.split(',').map(Number);
  if (!numbers || numbers.length < 4 || !numbers.every(Number.isFinite)) return 0;
  return (Math.atan2(numbers[1]!, numbers[0]!) * 180) / Math.PI;
}

export function writeRotationDeg(el: Element, degrees: number): void {
  const angle = (Math.round((((degrees % 360) + 360) % 360) * 10) / 10) % 360;
  const rest = oneLine(writtenStyle(el, 'transform').replace(/\brotate\([^()]*(?:\([^()]*\)[^()]*)*\)/gi, ' '));
  const others = rest === 'none' ? '' : rest;
  writeStyle(el, 'transform', angle ? `${others} rotate(${angle}deg)`.trim() : others);
}

/** Where an element stands when its turn is taken off, in viewport pixels. */
export function rotatedBoxGeometry(
  el: Element,
  rect: DOMRectReadOnly = el.getBoundingClientRect(),
): RotatedBox {
  const cx = rect.left + rect.width / 2;
  const cy = rect.top + rect.height / 2;
  const deg = shownRotation(el);
  if (!deg) {
    return { deg, cx, cy, w: rect.width, h: rect.height, point: (dx, dy) => ({ x: cx + dx, y: cy + dy }) };
  }
  const [cos, sin] = [Math.cos((deg * Math.PI) / 180), Math.sin((deg * Math.PI) / 180)];
  const { offsetWidth = 0, offsetHeight = 0 } = el as Partial<HTMLElement>;
  const w = offsetWidth || rect.width;
  const h = offsetHeight || rect.height;
  const covered = w * Math.abs(cos) + h * Math.abs(sin);
  const scale = covered ? rect.width / covered : 1;
  return {
    deg,
    cx,
    cy,
    w: w * scale,
    h: h * scale,
    point: (dx, dy) => ({ x: cx + dx * cos - dy * sin, y: cy + dx * sin + dy * cos }),
  };
}

/** A mirrored box shows its turn the other way round. */
export function isMirrored(el: Element): boolean {
  const [across = 1, down = across] = numbersOf(getComputedStyle(el).scale);
  return across * down < 0;
}

/** What a person sees: the transform, and the turn that a page's styles may add to it. */
function shownRotation(el: Element): number {
  const turn = readRotationDeg(el);
  const { rotate } = getComputedStyle(el);
  const deg = (isMirrored(el) ? -turn : turn) + (/^-?[\d.]+deg$/.test(rotate) ? parseFloat(rotate) : 0);
  return Math.abs(deg % 360) < 0.01 ? 0 : deg;
}

function numbersOf(scale: string): number[] {
  return scale.split(' ').map(Number).filter(Number.isFinite);
}
