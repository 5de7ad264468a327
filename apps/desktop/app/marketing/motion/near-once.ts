// Whether an element has come near what is seen, for what is made only then.
import { useEffect, useState } from 'react';

/** `root` is what scrolls; null for the window. Once true, it stays so. */
export function useNearOnce(element: Element | null, root: Element | null, margin = '400px'): boolean {
  const [isNear, setNear] = useState(false);
  useEffect(() => {
    if (isNear || !element) return;
    if (typeof IntersectionObserver === 'undefined') return setNear(true);
    const observer = new IntersectionObserver(
      (entries) => entries.some(({ isIntersecting }) => isIntersecting) && setNear(true),
      { root, rootMargin: margin },
    );
    observer.observe(element);
    return () => observer.disconnect();
  }, [element, root, margin, isNear]);
  return isNear;
}
