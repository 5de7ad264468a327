// Whether people can see an element: enough of it is in view, and the window is not hidden.
import { type RefObject, useEffect, useState } from 'react';

const ENOUGH = 0.3;

export function useOnScreen(element: RefObject<Element | null>): boolean {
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
      (entries) => setInView((entries.at(-1)?.intersectionRatio ?? 0) >= ENOUGH),
      { threshold: [0, ENOUGH, 0.6] },
    );
    observer.observe(element.current);
    return () => observer.disconnect();
  }, [element]);
  return isInView && !isHidden;
}
