// What visitors do on the public pages, section by section: which of them are looked at, and what is pressed there.
import { type RefObject, useEffect } from 'react';
import { track } from './track.ts';

/** A glance in passing is no view. */
const VIEWED_AFTER_MS = 1000;
const ENOUGH = 0.5;

export function trackFeedSection(
  section: string,
  action: string,
  item: string,
  target?: string | null,
  value?: string | number,
): void {
  track('feed_section', {
    surface: 'feed',
    properties: { section, action, item, ...(target && { target }), ...(value !== undefined && { value }) },
  });
}

/** Counts a view once half of the box, or a window full of it, has been on screen for a moment. */
export function useFeedSectionView(box: RefObject<Element | null>, section: string, item: string): void {
  useEffect(() => {
    if (!box.current || typeof IntersectionObserver === 'undefined') return;
    let timer = 0;
    const observer = new IntersectionObserver(
      (entries) => {
        const { intersectionRatio, intersectionRect, rootBounds } = entries.at(-1)!;
        const isSeen =
          intersectionRatio >= ENOUGH || intersectionRect.height >= ENOUGH * (rootBounds?.height ?? Infinity);
        clearTimeout(timer);
        if (isSeen) timer = window.setTimeout(count, VIEWED_AFTER_MS);
      },
      { threshold: [0, 0.1, 0.25, ENOUGH] },
    );
    const count = () => {
      observer.disconnect();
      trackFeedSection(section, 'view', item);
    };
    observer.observe(box.current);
    return () => {
      clearTimeout(timer);
      observer.disconnect();
    };
  }, [box, section, item]);
}
