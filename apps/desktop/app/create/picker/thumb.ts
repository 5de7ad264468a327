// The frame around what is selected glides from one thing to the next.
import { type CSSProperties, type RefObject, useLayoutEffect, useState } from 'react';
import { useMedia } from '../../core/kit/media-query.ts';

const HIDDEN: CSSProperties = { opacity: 0 };

/** The style of an element that lies over the one in `box` that matches. `dependency` changes with the selection. */
export function useThumb(
  box: RefObject<HTMLElement | null>,
  selector: string,
  dependency: unknown,
): CSSProperties {
  const [style, setStyle] = useState(HIDDEN);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another thing is selected.
  useLayoutEffect(() => {
    const holder = box.current;
    if (!holder) return;
    const measure = () => {
      const selected = holder.querySelector<HTMLElement>(selector);
      if (!selected) return setStyle(HIDDEN);
      const { offsetLeft: left, offsetTop: top, offsetWidth: width, offsetHeight: height } = selected;
      setStyle({ opacity: 1, width, height, transform: `translate(${left}px, ${top}px)` });
    };
    measure();
    if (typeof ResizeObserver === 'undefined') return;
    const sizes = new ResizeObserver(measure);
    sizes.observe(holder);
    return () => sizes.disconnect();
  }, [box, selector, dependency]);
  return style;
}

const NARROW = '(max-width: 640px)';

export function useNarrowStream(): boolean {
  return useMedia(NARROW);
}
