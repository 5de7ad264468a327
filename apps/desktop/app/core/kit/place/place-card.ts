// Places a card with a pointer next to the element that it speaks of: beside it where the window has room, else below or
// above. All figures are pixels of the viewport, those of the pointer are the card's own.

export interface CardPlacementInput {
  /** Without one the card stands in the middle. */
  anchor?: { left: number; top: number; width: number; height: number } | null;
  cardW: number;
  cardH: number;
  vw: number;
  vh: number;
  /** Between anchor and card. */
  gap?: number;
  /** Between card and window. */
  edge?: number;
  rtl?: boolean;
  allowBeside?: boolean;
  prefer?: 'above';
}

export interface CardPlacement {
  side: 'beside' | 'above' | 'below' | 'none';
  top: number;
  left: number;
  pointerX: number;
  pointerY: number;
}

export const PLACE_GAP = 12;
export const PLACE_EDGE = 12;

export function placeCard(input: CardPlacementInput): CardPlacement {
  const { anchor, cardW, cardH, vw, vh, edge = PLACE_EDGE } = input;
  if (anchor) return beside(input, anchor) ?? aboveOrBelow(input, anchor);
  return {
    side: 'none',
    top: Math.max(edge, vh / 2 - cardH / 2),
    left: vw / 2 - cardW / 2,
    pointerX: cardW / 2,
    pointerY: POINTER_Y,
  };
}

type Anchor = NonNullable<CardPlacementInput['anchor']>;

/** Where a pointer at the side leaves the card, from its top. */
const POINTER_Y = 28;
/** An anchor within this share of the window's width stands at its side. */
const AT_SIDE = 0.28;
const WIDE_FROM = 720;

function beside(input: CardPlacementInput, anchor: Anchor): CardPlacement | null {
  const { cardW, cardH, vw, vh, gap = PLACE_GAP, edge = PLACE_EDGE, rtl } = input;
  if (!(input.allowBeside ?? vw >= WIDE_FROM)) return null;
  const centre = anchor.left + anchor.width / 2;
  const left = rtl ? anchor.left - gap - cardW : anchor.left + anchor.width + gap;
  const isAtSide = rtl ? centre > vw * (1 - AT_SIDE) : centre < vw * AT_SIDE;
  const hasRoom = rtl ? left >= edge : left + cardW <= vw - edge;
  if (!isAtSide || !hasRoom) return null;
  const middle = anchor.top + anchor.height / 2;
  const top = between(middle - POINTER_Y, edge, vh - edge - cardH);
  return { side: 'beside', top, left, pointerX: cardW / 2, pointerY: between(middle - top, 18, cardH - 18) };
}

function aboveOrBelow(input: CardPlacementInput, anchor: Anchor): CardPlacement {
  const { cardW, cardH, vw, vh, gap = PLACE_GAP, edge = PLACE_EDGE, prefer } = input;
  const below = anchor.top + anchor.height + gap;
  const above = anchor.top - gap - cardH;
  const fitsBelow = below + cardH <= vh - edge;
  const fitsAbove = above >= edge;
  const isAbove = fitsAbove && (prefer === 'above' || !fitsBelow);
  const centre = anchor.left + anchor.width / 2;
  const left = between(centre - cardW / 2, edge, vw - cardW - edge);
  return {
    side: isAbove ? 'above' : 'below',
    top: isAbove ? above : Math.min(below, Math.max(edge, vh - edge - cardH)),
    left,
    pointerX: between(centre - left, 20, cardW - 20),
    pointerY: POINTER_Y,
  };
}

/** Where the two limits contradict each other, the lower one holds. */
function between(value: number, low: number, high: number): number {
  return Math.max(low, Math.min(value, high));
}
