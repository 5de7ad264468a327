// Pictures of pages that are drawn when their place comes near. Once drawn, they stay.
import { type ReactNode, type RefObject, useEffect, useRef, useState } from 'react';

/** True from the moment when the element first comes within a screen's height of the window. */
export function useNearViewport(element: RefObject<Element | null>): boolean {
  const [isNear, setNear] = useState(() => typeof IntersectionObserver === 'undefined');
  useEffect(() => {
    const place = element.current;
    if (isNear || !place) return;
    const watch = new IntersectionObserver(
      (entries) => {
        if (!entries.some(({ isIntersecting }) => isIntersecting)) return;
        watch.disconnect();
        setNear(true);
      },
      // Within a box that scrolls, only its own margin reaches further than what can be seen.
      { rootMargin: '100% 0px', scrollMargin: '100% 0px' } as IntersectionObserverInit,
    );
    watch.observe(place);
    return () => watch.disconnect();
  }, [element, isNear]);
  return isNear;
}

export function LazyPreview({ render }: { render(): ReactNode }): ReactNode {
  const place = useRef<HTMLDivElement>(null);
  const isNear = useNearViewport(place);
  return (
    <div className="tg-place" ref={place}>
      {isNear ? render() : <div className="tg-waiting" aria-hidden="true" />}
    </div>
  );
}
