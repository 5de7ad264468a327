// Where the card over the page opens: beside the element that it is about, above or below a text, and always inside the
// window. All figures are pixels of the shell's window.

export interface Point {
  x: number;
  y: number;
}

export interface Size {
  width: number;
  height: number;
}

export interface Box extends Size {
  left: number;
  top: number;
}

export interface CardPlacement {
  card: Size;
  /** Where the menu was asked for. */
  pointer: Point;
  /** What the card is about; it may be out of sight. */
  anchor?: Box | null;
  /** The left and the right end of the visible page. */
  stage: { l: number; r: number };
  viewport: { w: number; h: number };
  text: boolean;
}

/** Between the card and what it is about. */
const GAP = 12;
/** Between the card and every edge. */
export const CARD_MARGIN = 8;

/** The card's top left corner. */
export function placeCard(placement: CardPlacement): Point {
  const { anchor, text } = placement;
  const beside = anchor && (text ? byText(placement, anchor) : byElement(placement, anchor));
  return beside ?? byPointer(placement);
}

/** The point of the card, in its own pixels, from which it grows as it opens: the side of the element. */
export function growOrigin(card: Point & Size, element: Box | null | undefined): Point {
  if (!element || card.width <= 0 || card.height <= 0) return { x: 24, y: 0 };
  const within = (value: number, size: number) => Math.min(Math.max(Math.round(value), 0), size);
  return {
    x: within(element.left + element.width / 2 - card.x, card.width),
    y: within(element.top + element.height / 2 - card.y, card.height),
  };
}

function byText(placement: CardPlacement, anchor: Box): Point | null {
  const room = Math.min(Math.max(Math.round(anchor.height * 1.6), GAP), 48);
  return below(placement, anchor, room) ?? above(placement, anchor, GAP);
}

function byElement(placement: CardPlacement, anchor: Box): Point | null {
  const { card, pointer, stage } = placement;
  const besidePointer = Math.max(pointer.y - 24, anchor.top);
  const y = heldDown(placement, Math.min(besidePointer, anchor.top + anchor.height - 40));
  const right = anchor.left + anchor.width + GAP;
  if (right + card.width <= stage.r - CARD_MARGIN) return { x: right, y };
  const left = anchor.left - GAP - card.width;
  if (left >= stage.l + CARD_MARGIN) return { x: left, y };
  return below(placement, anchor, GAP) ?? above(placement, anchor, GAP);
}

function below(placement: CardPlacement, anchor: Box, room: number): Point | null {
  const y = anchor.top + anchor.height + room;
  const fits = y + placement.card.height <= placement.viewport.h - CARD_MARGIN;
  return fits ? { x: underPointer(placement), y } : null;
}

function above(placement: CardPlacement, anchor: Box, room: number): Point | null {
  const y = anchor.top - room - placement.card.height;
  return y >= CARD_MARGIN ? { x: underPointer(placement), y } : null;
}

function underPointer(placement: CardPlacement): number {
  return heldAcross(placement, placement.pointer.x - placement.card.width / 2);
}

function byPointer(placement: CardPlacement): Point {
  const { card, pointer, viewport } = placement;
  const opensRight = pointer.x <= viewport.w * 0.6 && pointer.x + GAP + card.width <= viewport.w - CARD_MARGIN;
  const opensDown = pointer.y <= viewport.h / 2 && pointer.y + card.height <= viewport.h - CARD_MARGIN;
  return {
    x: heldAcross(placement, opensRight ? pointer.x + GAP : pointer.x - GAP - card.width),
    y: heldDown(placement, opensDown ? pointer.y : pointer.y - card.height),
  };
}

function heldAcross({ card, stage }: CardPlacement, left: number): number {
  return Math.max(Math.min(left, stage.r - card.width - CARD_MARGIN), stage.l + CARD_MARGIN);
}

function heldDown({ card, viewport }: CardPlacement, top: number): number {
  return Math.max(Math.min(top, viewport.h - card.height - CARD_MARGIN), CARD_MARGIN);
}
