// What is marked "data-reveal" below an element shows as it scrolls into view, also what comes later. What came together
// shows one after the other.
import { type RefObject, useLayoutEffect } from 'react';
import { prefersReducedMotion } from '../../core/kit/movement/reduced-motion.ts';
import './reveal.css';

const STAGGER_MS = 55;
const LAST_STAGGER = 6;

/** Until it works, and for people who ask for less motion, everything shows. */
export function useRevealOnScroll(root: RefObject<HTMLElement | null>): void {
  useLayoutEffect(() => {
    const { current } = root;
    const canWatch = typeof IntersectionObserver !== 'undefined' && typeof MutationObserver !== 'undefined';
    if (current && canWatch && !prefersReducedMotion()) return revealBelow(current);
  }, [root]);
}

function revealBelow(root: HTMLElement): () => void {
  const watched = new WeakSet<Element>();
  const views = new IntersectionObserver(
    (entries) => {
      const arrived = entries.filter(({ isIntersecting }) => isIntersecting);
      for (const [place, { target }] of arrived.entries()) {
        (target as HTMLElement).style.setProperty('--rd', `${Math.min(place, LAST_STAGGER) * STAGGER_MS}ms`);
        target.setAttribute('data-in', '');
        views.unobserve(target);
      }
    },
    { rootMargin: '0px 0px -6% 0px', threshold: 0.08 },
  );
  const scan = (): void => {
    for (const element of root.querySelectorAll('[data-reveal]')) {
      if (watched.has(element)) continue;
      watched.add(element);
      views.observe(element);
    }
  };
  scan();
  root.setAttribute('data-reveal-ready', '');
  const changes = new MutationObserver(scan);
  changes.observe(root, { childList: true, subtree: true });
  return () => {
    views.disconnect();
    changes.disconnect();
  };
}
