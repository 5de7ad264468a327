// A table that may be wider than its place: it scrolls sideways, and its edge shows that there is more.
import { type ReactNode, useEffect, useRef } from 'react';
import './table.css';

/** Layouts stack below this width, in pixels. */
export const STACK_BELOW_PX = 600;

export function TableScroll({
  className = '',
  children,
}: {
  className?: string;
  children: ReactNode;
}): ReactNode {
  const outer = useRef<HTMLDivElement>(null);
  const inner = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const [frame, box] = [outer.current, inner.current];
    if (!frame || !box) return;
    const measure = (): void => {
      const beyond = box.scrollWidth - box.clientWidth;
      frame.toggleAttribute('data-more', beyond - Math.abs(box.scrollLeft) > 2);
      // Where nothing in it takes the keyboard, it takes it itself: arrow keys scroll it.
      if (beyond > 2 && !box.querySelector('a, button, input, select')) box.tabIndex = 0;
      else box.removeAttribute('tabindex');
    };
    measure();
    box.addEventListener('scroll', measure, { passive: true });
    const sizes = typeof ResizeObserver === 'function' ? new ResizeObserver(measure) : null;
    sizes?.observe(box);
    if (box.firstElementChild) sizes?.observe(box.firstElementChild);
    return () => {
      box.removeEventListener('scroll', measure);
      sizes?.disconnect();
    };
  }, []);
  return (
    <div ref={outer} className={`ds-table-scroll ${className}`.trim()}>
      <div ref={inner} className="ds-table-scroll-box">
        {children}
      </div>
    </div>
  );
}
