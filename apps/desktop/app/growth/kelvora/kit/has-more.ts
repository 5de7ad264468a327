// Whether a place that scrolls holds more below than it shows. It then carries "kl-light-hasmore", which fades its lower edge.
import { type RefObject, useLayoutEffect, useRef, useState } from 'react';

/** Measures whenever the place or what lies in it changes its size; anew with another `about`. */
export function useHasMore<Place extends HTMLElement = HTMLDivElement>(
  about: unknown,
): [ref: RefObject<Place | null>, hasMore: boolean] {
  const ref = useRef<Place>(null);
  const [hasMore, setHasMore] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: with something else in it, it is another place.
  useLayoutEffect(() => {
    const place = ref.current;
    if (!place) return setHasMore(false);
    const measure = (): void => {
      const hidden = place.scrollHeight - place.clientHeight;
      setHasMore(hidden > 2 && place.scrollTop < hidden - 2);
    };
    measure();
    const sizes = new ResizeObserver(measure);
    for (const each of [place, ...place.children]) sizes.observe(each);
    place.addEventListener('scroll', measure, { passive: true });
    return () => {
      sizes.disconnect();
      place.removeEventListener('scroll', measure);
    };
  }, [about]);
  return [ref, hasMore];
}
