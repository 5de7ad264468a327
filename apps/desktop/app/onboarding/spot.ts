// Keeps a card beside the control that it speaks of, and a ring around that, while the screen around them changes.
import { type RefObject, useEffectEvent, useLayoutEffect, useState } from 'react';
import { type CardPlacement, placeCard } from '../core/kit/place/place-card.ts';
import { findAnchor } from './find-anchor.ts';

const FOLLOWS_MS = 250;

export interface Spot {
  /** Null where the control isn't on the screen. */
  ring: { left: number; top: number; width: number; height: number; borderRadius: number } | null;
  card: CardPlacement;
  /** The card steps aside for something else. */
  isAside: boolean;
}

/** `stepsAside` is asked each time. Null until the card is measured. */
export function useSpot(
  anchor: string,
  card: RefObject<HTMLElement | null>,
  stepsAside: () => boolean,
): Spot | null {
  const [spot, setSpot] = useState<Spot | null>(null);
  const look = useEffectEvent(() => {
    const isAside = stepsAside();
    if (!card.current) return;
    const next = { ...placeBy(findAnchor(anchor), card.current), isAside };
    // What steps aside stays where it was.
    const shown = isAside && spot ? { ...spot, isAside } : next;
    if (JSON.stringify(shown) !== JSON.stringify(spot)) setSpot(shown);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: another control is found at once.
  useLayoutEffect(() => {
    look();
    const timer = setInterval(look, FOLLOWS_MS);
    addEventListener('resize', look);
    return () => {
      clearInterval(timer);
      removeEventListener('resize', look);
    };
  }, [anchor]);
  return spot;
}

function placeBy(control: HTMLElement | null, card: HTMLElement): Omit<Spot, 'isAside'> {
  const box = control?.getBoundingClientRect();
  const ring = box && { left: box.left, top: box.top, width: box.width, height: box.height };
  return {
    ring: ring && control ? { ...ring, borderRadius: frameRadius(control) } : null,
    card: placeCard({
      anchor: ring,
      cardW: card.offsetWidth,
      cardH: card.offsetHeight,
      vw: innerWidth,
      vh: innerHeight,
      rtl: document.documentElement.dir === 'rtl',
    }),
  };
}

/** A button's look may be that of what it holds. */
export function frameRadius(element: Element): number {
  return radiusOf(element) || Math.max(0, ...Array.from(element.children, radiusOf));
}

function radiusOf(element: Element): number {
  const style = getComputedStyle(element);
  const corners = [
    style.borderTopLeftRadius,
    style.borderTopRightRadius,
    style.borderBottomRightRadius,
    style.borderBottomLeftRadius,
  ];
  return Math.max(...corners.map((corner) => Number.parseFloat(corner) || 0));
}
