// The room that a scrolling stage has, and what keeps the reader's place in it when its content changes size.
import { type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react';

export interface Size {
  width: number;
  height: number;
}

const NARROW_PX = 639;
const MARGIN_PX = 48;
const NARROW_MARGIN_PX = 24;

/** The stage's size, less the space about what it shows. Null until it is measured. */
export function useRoom(stage: RefObject<HTMLElement | null>): Size | null {
  const [room, setRoom] = useState<Size | null>(null);
  useLayoutEffect(() => {
    const box = stage.current;
    if (!box) return;
    const measure = (): void => {
      // Without the scroll bars, which come and go with the zoom.
      const { offsetWidth, offsetHeight } = box;
      const margin = offsetWidth <= NARROW_PX ? NARROW_MARGIN_PX : MARGIN_PX;
      setRoom({ width: Math.max(1, offsetWidth - margin), height: Math.max(1, offsetHeight - margin) });
    };
    measure();
    const size = new ResizeObserver(measure);
    size.observe(box);
    return () => size.disconnect();
  }, [stage]);
  return room;
}

/** After a change of the scale the same line is at the top of the stage, and the same column in its middle. */
export function useSteadyPlace(stage: RefObject<HTMLElement | null>, scale: number): void {
  const place = useRef<ReadingPlace>({ across: 0.5, down: 0 });
  useEffect(() => {
    const box = stage.current;
    if (!box) return;
    const note = (): void => {
      place.current = placeIn(box);
    };
    box.addEventListener('scroll', note, { passive: true });
    return () => box.removeEventListener('scroll', note);
  }, [stage]);
  useLayoutEffect(() => {
    if (stage.current && scale) returnTo(stage.current, place.current);
  }, [stage, scale]);
}

/** As fractions of all that scrolls. */
export interface ReadingPlace {
  across: number;
  down: number;
}

export function placeIn(box: Element): ReadingPlace {
  return {
    across: (box.scrollLeft + box.clientWidth / 2) / box.scrollWidth,
    down: box.scrollTop / box.scrollHeight,
  };
}

export function returnTo(box: Element, { across, down }: ReadingPlace): void {
  const left = across * box.scrollWidth - box.clientWidth / 2;
  box.scrollTo({ left, top: down * box.scrollHeight, behavior: 'instant' });
}
