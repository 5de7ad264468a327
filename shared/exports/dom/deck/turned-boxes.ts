// Reads a turned box as if it stood straight, and then turns what was read. The bounding boxes that a browser tells of
// turned things say little about where their lines lie.
import { isWarped } from './element-tests.ts';
import type { Lifting } from './lifted-items.ts';

/** Runs `read` on the element, which lifts things out of it. */
export function readUpright(element: Element, lifting: Lifting, read: () => void): void {
  const turn = element instanceof HTMLElement ? turnOf(element) : null;
  if (!turn) {
    read();
    return;
  }
  const { lifted, isTurned } = lifting;
  const first = lifted.length;
  const written = element.getAttribute('style');
  const { style } = element as HTMLElement;
  const { scale, degrees } = turn;
  const straight = { translate: 'none', rotate: 'none', scale: 'none' };
  for (const [name, value] of Object.entries({
    ...straight,
    transform: `matrix(${scale}, 0, 0, ${scale}, 0, 0)`,
  }))
    style.setProperty(name, value, 'important');
  const { left, top, width } = element.getBoundingClientRect();
  const painted = width / ((element as HTMLElement).offsetWidth || width || 1);
  const [originX = 0, originY = 0] = getComputedStyle(element)
    .transformOrigin.split(' ')
    .map(Number.parseFloat);
  const pivot = { x: left + scrollX + originX * painted, y: top + scrollY + originY * painted };
  const moved = { x: (turn.x * painted) / scale, y: (turn.y * painted) / scale };
  lifting.isTurned = true;
  try {
    read();
  } finally {
    lifting.isTurned = isTurned;
    if (written === null) element.removeAttribute('style');
    else element.setAttribute('style', written);
  }
  const [cos, sin] = [Math.cos((degrees * Math.PI) / 180), Math.sin((degrees * Math.PI) / 180)];
  for (const { item } of lifted.slice(first)) {
    const { box } = item;
    const [x, y] = [box.x + box.w / 2 - pivot.x, box.y + box.h / 2 - pivot.y];
    item.box = {
      ...box,
      x: pivot.x + moved.x + x * cos - y * sin - box.w / 2,
      y: pivot.y + moved.y + x * sin + y * cos - box.h / 2,
    };
    item.rotation = ((item.rotation ?? 0) + degrees) % 360;
  }
}

/** Null when the element stands straight. The shift is in its own pixels. */
function turnOf(element: HTMLElement): { degrees: number; scale: number; x: number; y: number } | null {
  const { transform, rotate, scale, translate } = getComputedStyle(element);
  if ((transform === 'none' && rotate === 'none') || isWarped(transform)) return null;
  const whole = new DOMMatrix();
  const [x = 0, y = 0] = translate === 'none' ? [] : translate.split(' ').map(Number.parseFloat);
  whole.translateSelf(x, y);
  if (/^-?[\d.]+deg$/.test(rotate)) whole.rotateSelf(Number.parseFloat(rotate));
  if (scale !== 'none') whole.scaleSelf(Number.parseFloat(scale));
  if (transform !== 'none') whole.multiplySelf(new DOMMatrix(transform));
  const { a, b, e, f } = whole;
  const degrees = (Math.atan2(b, a) * 180) / Math.PI;
  return Math.abs(degrees) < 0.05 ? null : { degrees, scale: Math.hypot(a, b), x: e, y: f };
}
