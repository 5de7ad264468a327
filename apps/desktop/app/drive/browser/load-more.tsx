// Asks for the next batch about two screens before the end of a long listing.

import { type ReactNode, type RefObject, useEffect, useRef } from 'react';

const DRIVE_PREFETCH_PX = 1600;

interface LoadMoreProps {
  scroller: RefObject<HTMLElement | null>;
  onLoadMore(): void;
}

export function LoadMore({ scroller, onLoadMore }: LoadMoreProps): ReactNode {
  const sentinel = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (!sentinel.current || typeof IntersectionObserver === 'undefined') return;
    const watch = new IntersectionObserver(
      (seen) => seen.some((entry) => entry.isIntersecting) && onLoadMore(),
      { root: scroller.current, rootMargin: `${DRIVE_PREFETCH_PX}px 0px` },
    );
    watch.observe(sentinel.current);
    return () => watch.disconnect();
  }, [scroller, onLoadMore]);
  return <div ref={sentinel} />;
}
