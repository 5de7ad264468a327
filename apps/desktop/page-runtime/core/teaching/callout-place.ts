/** Where a card stands that points at something on the page: below it or above it, whichever covers less that matters. */

export interface Box {
  left: number;
  top: number;
  width: number;
  height: number;
}

/** Something that the card had better not cover; the weight says how much better. */
export interface AvoidZone extends Box {
  weight: number;
}

export interface CalloutPlace {
  left: number;
  top: number;
  side: 'below' | 'above';
  /** Where the card's tip sits, from the card's left edge. */
  pointerX: number;
}

export function placeCallout(
  target: Box,
  card: { width: number; height: number },
  avoid: AvoidZone[],
  viewport: { width: number; height: number },
  gap = 12,
  margin = 8,
): CalloutPlace {
  const centre = target.left + target.width / 2;
  const left = Math.max(margin, Math.min(centre - card.width / 2, viewport.width - card.width - margin));
  const lowest = viewport.height - card.height - margin;
  const costAt = (top: number) =>
    avoid.reduce(
      (cost, zone) => cost + overlap({ left, top, ...card }, zone) * zone.weight,
      top >= margin && top <= lowest ? 0 : DOES_NOT_FIT,
    );
  const below = target.top + target.height + gap;
  const above = target.top - gap - card.height;
  const [belowCost, aboveCost] = [costAt(below), costAt(above)];
  const side = aboveCost < belowCost ? 'above' : 'below';
  const top = side === 'above' ? above : below;
  return {
    left,
    top: Math.min(aboveCost, belowCost) < DOES_NOT_FIT ? top : Math.max(margin, Math.min(top, lowest)),
    side,
    pointerX: Math.max(TIP_INSET, Math.min(centre - left, card.width - TIP_INSET)),
  };
}

const DOES_NOT_FIT = 1e9;
const TIP_INSET = 18;

function overlap(a: Box, b: Box): number {
  const width = Math.min(a.left + a.width, b.left + b.width) - Math.max(a.left, b.left);
  const height = Math.min(a.top + a.height, b.top + b.height) - Math.max(a.top, b.top);
  return width > 0 && height > 0 ? width * height : 0;
}
