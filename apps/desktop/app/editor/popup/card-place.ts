// Keeps the card where it was placed when it opened, and inside the window when it grows or the window shrinks.
import { type CSSProperties, type RefObject, useLayoutEffect, useState } from 'react';
import { type Box, CARD_MARGIN, growOrigin, type Point, placeCard } from './card-placement.ts';

export interface CardPlace {
  pointer: Point;
  anchor: Box | null;
  /** The left and the right end of the visible page. */
  stage: { l: number; r: number };
  /** The card is about text. */
  text: boolean;
}

/** Until the card has been measured it can't be seen; it can already take the keyboard. */
export function useCardPlace(
  card: RefObject<HTMLElement | null>,
  place: CardPlace,
  isSheet: boolean,
): CSSProperties {
  const [style, setStyle] = useState<CSSProperties>({ opacity: 0 });
  // biome-ignore lint/correctness/useExhaustiveDependencies: another opening is another card.
  useLayoutEffect(() => {
    const el = card.current!;
    if (isSheet) {
      setStyle({});
      return;
    }
    const size = { width: el.offsetWidth, height: el.offsetHeight };
    const corner = placeCard({ ...place, card: size, viewport: { w: innerWidth, h: innerHeight } });
    const origin = growOrigin({ ...corner, ...size }, place.anchor);
    const show = () => {
      const left = heldIn(corner.x, el.offsetWidth, innerWidth);
      const top = heldIn(corner.y, el.offsetHeight, innerHeight);
      setStyle((now) =>
        now.left === left && now.top === top
          ? now
          : { left, top, transformOrigin: `${origin.x}px ${origin.y}px` },
      );
    };
    show();
    const watch = new ResizeObserver(show);
    watch.observe(el);
    window.addEventListener('resize', show);
    return () => {
      watch.disconnect();
      window.removeEventListener('resize', show);
    };
  }, [isSheet]);
  return style;
}

function heldIn(start: number, size: number, room: number): number {
  return Math.max(Math.min(start, room - size - CARD_MARGIN), CARD_MARGIN);
}
