// Lets a loop live with its component, and holds it while nobody can see it.
import { type RefObject, useEffect } from 'react';
import type { Loop } from './loop-clock.ts';

/** It plays while at least one of the elements is in view. Without any, wherever the window is seen. */
export function useLoopLife(loop: Loop<unknown>, watched: readonly RefObject<Element | null>[]): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: references stay, only their list is new each time.
  useEffect(() => {
    loop.mount(true);
    const look = (): void => loop.hold('hidden', document.hidden);
    look();
    document.addEventListener('visibilitychange', look);
    const elements = watched.flatMap(({ current }) => current ?? []);
    const observer = elements.length > 0 ? watch(elements, (inView) => loop.hold('offscreen', !inView)) : null;
    // Until it has looked, nothing is in view.
    loop.hold('offscreen', observer !== null);
    return () => {
      observer?.disconnect();
      document.removeEventListener('visibilitychange', look);
      loop.mount(false);
    };
  }, [loop]);
}

function watch(elements: readonly Element[], hear: (anyInView: boolean) => void): IntersectionObserver | null {
  if (typeof IntersectionObserver === 'undefined') return null;
  const inView = new Set<Element>();
  const observer = new IntersectionObserver((entries) => {
    for (const { target, isIntersecting } of entries) {
      if (isIntersecting) inView.add(target);
      else inView.delete(target);
    }
    hear(inView.size > 0);
  });
  for (const element of elements) observer.observe(element);
  return observer;
}
