// A value that is chosen rises from the line in which it was found into the card that goes out.
import { type RefObject, useLayoutEffect, useRef } from 'react';
import { prefersReducedMotion } from '../../../core/kit/movement/reduced-motion.ts';
import { createLogger } from '../../../core/log/logger.ts';

type Place = RefObject<HTMLElement | null>;

const LIFT_MS = 680;
const EASE = 'cubic-bezier(.22,1,.36,1)';
/** Until then the value rests on its mark. */
const REST = 0.35;
/** Until then what follows the value can't be seen. */
const FOLLOW = 0.6;

const log = createLogger('teammate');

/** Once each time that `active` turns on. */
export function useLifted(value: Place, mark: Place, pill: Place, active: boolean): void {
  const hasPlayed = useRef(false);
  useLayoutEffect(() => {
    if (!active) hasPlayed.current = false;
    if (!active || hasPlayed.current) return;
    hasPlayed.current = true;
    try {
      lift(value.current, mark.current, pill.current);
    } catch (error) {
      log.warn('[teammate-answer] lift failed', error instanceof Error ? error.message : String(error));
    }
  }, [active, value, mark, pill]);
}

function lift(value: HTMLElement | null, mark: HTMLElement | null, pill: HTMLElement | null): void {
  if (!value?.animate || !mark || prefersReducedMotion()) return;
  const [to, from] = [value.getBoundingClientRect(), mark.getBoundingClientRect()];
  if (!to.width || !from.width) return;
  const move = `translate(${from.left - to.left}px, ${from.top - to.top}px)`;
  const start = {
    transform: `${move} scale(${from.width / to.width}, ${from.height / to.height})`,
    transformOrigin: '0 0',
    opacity: 0.6,
  };
  value.animate(
    [start, { ...start, offset: REST }, { transform: 'none', transformOrigin: '0 0', opacity: 1 }],
    { duration: LIFT_MS, easing: EASE, fill: 'backwards' },
  );
  pill?.animate([{ opacity: 0 }, { opacity: 0, offset: FOLLOW, easing: 'ease-out' }, { opacity: 1 }], {
    duration: LIFT_MS,
    fill: 'backwards',
  });
}
