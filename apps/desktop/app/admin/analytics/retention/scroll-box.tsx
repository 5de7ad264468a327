// What may be wider than its place. While there is more to the right, its edge fades and a hint says so.
import { type ReactNode, useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';
import './retention.css';

export interface ScrollBoxProps {
  hint?: string;
  /** May depend on whether the box is scrolled. */
  children: ReactNode | ((isScrolled: boolean) => ReactNode);
}

const SCROLLED_PX = 2;
const MORE_PX = 4;

export function ScrollBox({ hint, children }: ScrollBoxProps): ReactNode {
  const box = useRef<HTMLDivElement>(null);
  const [{ isScrolled, hasMore, isWider }, setPlace] = useState({
    isScrolled: false,
    hasMore: false,
    isWider: false,
  });
  const measure = useCallback(() => {
    const { scrollLeft, scrollWidth, clientWidth } = box.current!;
    const next = {
      isScrolled: scrollLeft > SCROLLED_PX,
      hasMore: scrollWidth - clientWidth - scrollLeft > MORE_PX,
      isWider: scrollWidth - clientWidth > MORE_PX,
    };
    setPlace((now) =>
      now.isScrolled === next.isScrolled && now.hasMore === next.hasMore && now.isWider === next.isWider
        ? now
        : next,
    );
  }, []);
  // After every update: what is in it may have changed its width.
  useLayoutEffect(measure);
  useEffect(() => {
    addEventListener('resize', measure);
    return () => removeEventListener('resize', measure);
  }, [measure]);
  return (
    <div className="rt-scroll" data-more={hasMore || undefined}>
      {/* Arrow keys scroll it, where there is something to scroll. */}
      <div ref={box} onScroll={measure} tabIndex={isWider ? 0 : undefined}>
        {typeof children === 'function' ? children(isScrolled) : children}
      </div>
      {hasMore && hint && <p>{hint}</p>}
    </div>
  );
}
