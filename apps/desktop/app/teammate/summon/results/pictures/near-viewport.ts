// Whether an element is on the screen, or will be soon. One observer watches all of them.
import { type RefObject, useLayoutEffect, useState } from 'react';

const NEAR_MARGIN_PX = 300;
const watched = new Map<Element, () => void>();
let observer: IntersectionObserver | null | undefined;

/** Once near, it stays so. */
export function useNearViewport(element: RefObject<Element | null>): boolean {
  const [isNear, setNear] = useState(false);
  useLayoutEffect(() => {
    const here = element.current;
    if (!here || isNear) return;
    const shared = sharedObserver();
    // Before the first paint: what is on the screen waits for nobody.
    if (!shared || isInReach(here)) {
      setNear(true);
      return;
    }
    watched.set(here, () => setNear(true));
    shared.observe(here);
    return () => {
      watched.delete(here);
      shared.unobserve(here);
    };
  }, [element, isNear]);
  return isNear;
}

function sharedObserver(): IntersectionObserver | null {
  if (observer !== undefined) return observer;
  observer =
    typeof IntersectionObserver === 'undefined'
      ? null
      : new IntersectionObserver(
          (entries) => {
            for (const { isIntersecting, target } of entries) if (isIntersecting) watched.get(target)?.();
          },
          { rootMargin: `${NEAR_MARGIN_PX}px` },
        );
  return observer;
}

function isInReach(element: Element): boolean {
  const { top, bottom, left, right, width } = element.getBoundingClientRect();
  if (width <= 0) return false;
  const [down, across] = [innerHeight + NEAR_MARGIN_PX, innerWidth + NEAR_MARGIN_PX];
  return bottom > -NEAR_MARGIN_PX && top < down && right > -NEAR_MARGIN_PX && left < across;
}
