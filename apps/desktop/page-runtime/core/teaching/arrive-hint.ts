/** How a hint comes in that is centred by `translate: -50%`. */
import { prefersReducedMotion } from '../frame/reduced-motion.ts';

export function arriveHint(el: Element): void {
  if (prefersReducedMotion()) return;
  try {
    el.animate(
      [
        { opacity: 0, translate: '-50% -6px' },
        { opacity: 1, translate: '-50% 0' },
      ],
      { duration: 220, easing: 'cubic-bezier(.22,1,.36,1)' },
    );
  } catch {
    // It is there without having arrived.
  }
}
