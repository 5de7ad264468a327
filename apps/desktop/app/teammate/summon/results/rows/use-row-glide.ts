// Rows that change places glide there, so that the eye can follow them.
import { type RefObject, useLayoutEffect, useRef } from 'react';
import { prefersReducedMotion } from '../../../../core/kit/movement/reduced-motion.ts';

const RISE_MS = 140;
const MOVE_MS = 180;
const RISING_ROWS = 12;
const STEP_MS = 8;
const EASE = 'cubic-bezier(0.2, 0.7, 0.2, 1)';
const GLIDE_ID = 'row-glide';

type Tops = ReadonlyMap<string, number>;

/** `sig`: the order of the rows. `answer`: what they answer; within one answer nothing moves. */
export function useRowGlide(box: RefObject<HTMLElement | null>, sig: string, answer?: unknown): void {
  const before = useRef<{ tops: Tops; answer: unknown } | null>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the rows are read from the page.
  useLayoutEffect(() => {
    const rows = rowsOf(box.current);
    const known = before.current;
    if (rows.size === 0) {
      before.current = null;
      return;
    }
    const tops = new Map([...rows].map(([ref, row]) => [ref, row.offsetTop]));
    before.current = { tops, answer };
    const isSame = answer !== undefined && known?.answer === answer;
    if (isSame || prefersReducedMotion()) return;
    if (known) slide(rows, flipDeltas(known.tops, tops));
    else rise([...rows.values()]);
  }, [box, sig, answer]);
}

/** How far each row that was there before has come from its old place. */
export function flipDeltas(before: Tops, now: Tops): Map<string, number> {
  const moved = [...now].map(([ref, top]) => [ref, (before.get(ref) ?? top) - top] as const);
  return new Map(moved.filter(([, by]) => by !== 0));
}

function rowsOf(box: HTMLElement | null): Map<string, HTMLElement> {
  const rows = [...(box?.children ?? [])].filter(
    (row): row is HTMLElement => row instanceof HTMLElement && row.dataset.ref !== undefined,
  );
  return new Map(rows.map((row) => [row.dataset.ref!, row]));
}

function rise(rows: readonly HTMLElement[]): void {
  for (const [at, row] of rows.slice(0, RISING_ROWS).entries()) {
    row.animate(
      [
        { transform: 'translateY(4px)', opacity: 0.9 },
        { transform: 'none', opacity: 1 },
      ],
      {
        duration: RISE_MS,
        delay: at * STEP_MS,
        easing: EASE,
        fill: 'backwards',
      },
    );
  }
}

function slide(rows: ReadonlyMap<string, HTMLElement>, deltas: ReadonlyMap<string, number>): void {
  for (const [ref, by] of deltas) {
    const row = rows.get(ref)!;
    const running = row.getAnimations().find(({ id }) => id === GLIDE_ID);
    // It goes on from where it is on the screen.
    const from = by + (running ? new DOMMatrix(getComputedStyle(row).transform).m42 : 0);
    running?.cancel();
    row.animate([{ transform: `translateY(${from}px)` }, { transform: 'none' }], {
      id: GLIDE_ID,
      duration: MOVE_MS,
      easing: EASE,
    });
  }
}
