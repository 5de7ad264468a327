// A number that counts up when it first shows, and glides to each new value.

import { type RefObject, useEffect, useRef, useState } from 'react';
import { countPlan } from '../../words/figures.ts';
import { useReducedMotion } from './reduced-motion.ts';

export interface CountUp {
  /** The number to show now. */
  value: number;
  /** How many times the target has risen, and by how much the last time. */
  bumped: number;
  delta: number;
}

interface CountUpOptions {
  decimals?: number;
  /** A wait before the first count. */
  delayMs?: number;
  /** The element that shows the number. Off screen it doesn't count. */
  ref?: RefObject<Element | null>;
}

export function useCountUp(target: number, { decimals = 0, delayMs = 0, ref }: CountUpOptions = {}): CountUp {
  const reduced = useReducedMotion();
  const [value, setValue] = useState(reduced ? target : 0);
  const [bump, setBump] = useState({ bumped: 0, delta: 0 });
  const count = useRef({
    first: true,
    settled: false,
    shown: reduced ? target : 0,
    previous: undefined as number | undefined,
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: the wait and the element are those of the first count.
  useEffect(() => {
    const state = count.current;
    const show = (next: number): void => {
      state.shown = next;
      setValue(next);
    };
    if (state.first && !reduced && ref && !isOnScreen(ref.current))
      Object.assign(state, { first: false, settled: true, shown: target });
    if (isRise(state.previous, target, state.settled)) {
      const delta = target - state.previous!;
      setBump(({ bumped }) => ({ bumped: bumped + 1, delta }));
    }
    state.previous = target;

    const plan = countPlan(state.first, state.shown, target, reduced);
    if (plan.durationMs === 0) {
      Object.assign(state, { first: false, settled: true });
      show(target);
      return;
    }
    let frame = 0;
    const run = (): void => {
      state.first = false;
      let start: number | undefined;
      const step = (now: number): void => {
        start ??= now;
        show(tweenAt(plan.from, target, now - start, plan.durationMs, decimals));
        state.settled = state.shown === target;
        if (!state.settled) frame = requestAnimationFrame(step);
      };
      frame = requestAnimationFrame(step);
    };
    const wait = setTimeout(run, state.first ? Math.max(0, delayMs) : 0);
    return () => {
      clearTimeout(wait);
      cancelAnimationFrame(frame);
    };
  }, [target, reduced, decimals]);

  return { value, ...bump };
}

/** Does any part of the element lie inside the viewport? A missing one counts as there. */
export function isOnScreen(element: Element | null | undefined): boolean {
  if (!element) return true;
  const box = element.getBoundingClientRect();
  const width = window.innerWidth || document.documentElement.clientWidth;
  const height = window.innerHeight || document.documentElement.clientHeight;
  const inView = box.bottom > 0 && box.right > 0 && box.top < height && box.left < width;
  return inView && (box.width > 0 || box.height > 0);
}

/** The eased value at a time; the target itself once the duration has passed. */
export function tweenAt(
  from: number,
  target: number,
  ms: number,
  durationMs: number,
  decimals: number,
): number {
  if (ms >= durationMs) return target;
  const eased = 1 - (1 - ms / durationMs) ** 3;
  return Number((from + (target - from) * eased).toFixed(decimals));
}

/** A rise is a larger target after a count has ended; the first one is none. */
function isRise(previous: number | undefined, target: number, settled: boolean): boolean {
  return previous !== undefined && settled && target > previous;
}
