// Whether somebody has had an element before their eyes.
import { type RefObject, useEffect, useState } from 'react';

const ENOUGH = 0.2;

/** Once true, it stays so. What comes into view in a hidden window isn't seen. */
export function useSeen(element: RefObject<Element | null>): boolean {
  const [isSeen, setSeen] = useState(false);
  useEffect(() => {
    if (isSeen || !element.current) return;
    if (typeof IntersectionObserver === 'undefined') return setSeen(true);
    const observer = new IntersectionObserver(
      (entries) => {
        const isInView = entries.some(({ isIntersecting }) => isIntersecting);
        if (isInView && document.visibilityState !== 'hidden') setSeen(true);
      },
      { threshold: ENOUGH },
    );
    observer.observe(element.current);
    return () => observer.disconnect();
  }, [element, isSeen]);
  return isSeen;
}
