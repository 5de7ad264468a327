// The files of the card come from where they lay in the list.
import { type RefObject, useLayoutEffect } from 'react';
import { prefersReducedMotion } from '../../../../core/kit/movement/reduced-motion.ts';

/**
 * Notes where rows lie on the screen, then lets tiles with the same refs start from those places
 * and move to their own. The places must be measured while the list is still on the page. Tiles
 * without a known place fade in instead.
 */
export type Places = ReadonlyMap<string, DOMRect>;

const MOVING = 12;

/** To be asked before the card takes the place of the list. */
export function placesOf(list: ParentNode | null): Places {
  const rows = [...(list?.querySelectorAll<HTMLElement>('[data-ref]') ?? [])];
  return new Map(rows.map((row) => [row.dataset.ref!, row.getBoundingClientRect()]));
}

/** Tiles carry their file's ref, and the mark "card-tile". */
export function useDevelop(card: RefObject<HTMLElement | null>, before: Places): void {
  // A new `before` map cancels the motions and plays them again, so the caller should keep the
  // same one.
  useLayoutEffect(() => {
    if (prefersReducedMotion() || !card.current || !('animate' in card.current)) return;
    const tiles = [...card.current.querySelectorAll<HTMLElement>('[data-tile="card-tile"]')];
    const motions = tiles.map((tile, at) => {
      const from = before.get(tile.dataset.ref ?? '');
      const to = tile.getBoundingClientRect();
      // Tiles from the thirteenth on fade too, and a width of 0 can't be divided by.
      if (at >= MOVING || !from || !to.width) {
        return tile.animate([{ opacity: 0 }, { opacity: 1 }], {
          duration: 280,
          delay: 200 + 12 * Math.min(at, MOVING),
          easing: 'cubic-bezier(.22,1,.36,1)',
          fill: 'backwards',
        });
      }
      // From a row at (40, 300), 600 × 48, to a tile at (100, 100), 150 × 120: translate(-60px,
      // 200px) scale(4, 0.4). This fits only with the origin at the top left.
      const [x, y] = [from.left - to.left, from.top - to.top];
      const scale = `scale(${from.width / to.width}, ${from.height / to.height})`;
      return tile.animate(
        [
          { transformOrigin: 'top left', transform: `translate(${x}px, ${y}px) ${scale}` },
          { transformOrigin: 'top left', transform: 'none' },
        ],
        { duration: 420, delay: 24 * at, easing: 'cubic-bezier(.65,0,.35,1)', fill: 'backwards' },
      );
    });
    return () => {
      for (const motion of motions) motion.cancel();
    };
  }, [card, before]);
}
