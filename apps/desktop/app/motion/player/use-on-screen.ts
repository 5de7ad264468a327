// Whether people can see an element: enough of it is in view, and the window is not hidden.
import { type RefObject, useEffect, useState } from 'react';

const ENOUGH = 0.3;

/** `enough`: the part of it that has to be in view. */
export function useOnScreen(element: RefObject<Element | null>, enough = ENOUGH): boolean {
  const [isInView, setInView] = useState(false);
  const [isHidden, setHidden] = useState(() => document.hidden);
  useEffect(() => {
    const look = () => setHidden(document.hidden);
    document.addEventListener('visibilitychange', look);
    return () => document.removeEventListener('visibilitychange', look);
  }, []);
  useEffect(() => {
    if (typeof IntersectionObserver === 'undefined') return setInView(true);
    if (!element.current) return;
    const observer = new IntersectionObserver(
      (entries) => setInView((entries.at(-1)?.intersectionRatio ?? 0) >= enough),
      { threshold: [0, enough, 0.6] },
    );
    observer.observe(element.current);
    return () => observer.disconnect();
  }, [element, enough]);
  return isInView && !isHidden;
}
