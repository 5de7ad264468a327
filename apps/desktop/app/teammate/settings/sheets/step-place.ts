// Steps take turns in one frame. Whoever comes back to one finds it as they left it: scrolled as it was, with the keyboard at
// what had opened the next one.
import { type RefObject, useLayoutEffect, useRef } from 'react';
import { focusables } from '../../../core/kit/dialogs/focus.ts';

interface Left {
  top: number;
  /** Which of its places had the keyboard. */
  at: number;
}

/** To be given to the element that holds the step. */
export function useStepPlace(
  box: RefObject<HTMLElement | null>,
  stepKey: string,
  dir: 1 | -1,
): RefObject<HTMLDivElement | null> {
  const element = useRef<HTMLDivElement>(null);
  const left = useRef(new Map<string, Left>());
  const isFirst = useRef(true);
  useLayoutEffect(() => {
    const step = element.current!;
    const before = dir < 0 ? left.current.get(stepKey) : undefined;
    if (before) {
      step.scrollTop = before.top;
      focusables(step)[before.at]?.focus({ preventScroll: true });
    } else if (!isFirst.current && !step.contains(document.activeElement)) {
      box.current?.focus({ preventScroll: true });
    }
    isFirst.current = false;
    const places = left.current;
    const note = (): void => {
      const at = focusables(step).indexOf(document.activeElement as HTMLElement);
      places.set(stepKey, { top: step.scrollTop, at: at < 0 ? (places.get(stepKey)?.at ?? -1) : at });
    };
    step.addEventListener('focusin', note);
    step.addEventListener('scroll', note, { passive: true });
    return () => {
      step.removeEventListener('focusin', note);
      step.removeEventListener('scroll', note);
    };
  }, [box, stepKey, dir]);
  return element;
}
