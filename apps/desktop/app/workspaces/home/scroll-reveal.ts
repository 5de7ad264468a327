// Blocks of the hub rise into place when they are first scrolled to. A block asks for it with an empty `data-reveal`,
// which becomes "wait" while it is out of sight and "shown" for good once it has been seen.
import { type RefObject, useEffect, useRef } from 'react';

/** For the element that scrolls. Without motion, and where nobody can watch, all blocks simply stand there. */
export function useScrollReveal(reducedMotion: boolean): RefObject<HTMLDivElement | null> {
  const container = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const root = container.current;
    if (reducedMotion || !root || typeof IntersectionObserver === 'undefined') return;
    const seen = new IntersectionObserver(
      (reports) => {
        for (const { target, isIntersecting } of reports) {
          if (isIntersecting) {
            target.setAttribute('data-reveal', 'shown');
            seen.unobserve(target);
          } else if (target.getAttribute('data-reveal') === '') target.setAttribute('data-reveal', 'wait');
        }
      },
      { root, rootMargin: '0px 0px -8% 0px', threshold: 0 },
    );
    const watch = (): void => {
      for (const block of root.querySelectorAll('[data-reveal=""]')) seen.observe(block);
    };
    const added = new MutationObserver(watch);
    added.observe(root, { childList: true, subtree: true });
    watch();
    return () => {
      seen.disconnect();
      added.disconnect();
      // What still waits is not left out of sight.
      for (const block of root.querySelectorAll('[data-reveal="wait"]')) block.setAttribute('data-reveal', '');
    };
  }, [reducedMotion]);
  return container;
}
