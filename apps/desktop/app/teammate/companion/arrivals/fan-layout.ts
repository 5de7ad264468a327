// Several files come as a fan of cards: the first one on top, the others to its sides in turn.

export interface FanCard {
  /** In degrees. */
  rotation: number;
  /** In pixels, as `y` is. */
  x: number;
  y: number;
  /** In milliseconds: the one at the back comes first. */
  delay: number;
  hidden: boolean;
}

export const FAN_SHOWN = 5;

const NARROW = 480;

export function fanLayout(count: number, width: number): FanCard[] {
  const [spread, step] = width < NARROW ? [6, 26] : [8, 44];
  const cards = Math.max(0, Math.trunc(count) || 0);
  const shown = Math.min(cards, FAN_SHOWN);
  return Array.from({ length: cards }, (_, at) => {
    if (at >= shown) return { rotation: 0, x: 0, y: 0, delay: 0, hidden: true };
    const side = at === 0 ? 0 : at % 2 ? 1 : -1;
    const far = Math.ceil(at / 2);
    return {
      rotation: side * spread * far,
      x: side * step * far,
      y: 6 * far,
      delay: (shown - 1 - at) * 70,
      hidden: false,
    };
  });
}
