// One mark that moves to whatever is chosen in a list.
import { type RefObject, useLayoutEffect, useState } from 'react';

export interface MarkPlace {
  top: number;
  height: number;
}

/** Where the first element of this kind stands in the list; null while there is none. */
export function useMarkPlace(list: RefObject<HTMLElement | null>, chosen: string): MarkPlace | null {
  const [place, setPlace] = useState<MarkPlace | null>(null);
  useLayoutEffect(() => {
    const measure = () => {
      const el = list.current?.querySelector<HTMLElement>(chosen);
      const next = el ? { top: topWithin(el, list.current!), height: el.offsetHeight } : null;
      setPlace((now) => (now?.top === next?.top && now?.height === next?.height ? now : next));
    };
    // Also called once as it begins, when the window has been laid out. To ask before that would lay it out for each letter that is drawn.
    const sizes = new ResizeObserver(measure);
    if (list.current) sizes.observe(list.current);
    return () => sizes.disconnect();
  });
  return place;
}

function topWithin(el: HTMLElement, list: HTMLElement): number {
  return el.getBoundingClientRect().top - list.getBoundingClientRect().top + list.scrollTop;
}
