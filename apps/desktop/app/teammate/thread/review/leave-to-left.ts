// A card that the person has said no to goes off to the left, while the next one stands there already.
import { prefersReducedMotion } from '../../../core/kit/movement/reduced-motion.ts';

const LEAVE = { duration: 240, easing: 'cubic-bezier(.4,0,.8,.4)' };

export function leaveToLeft(card: Element | null | undefined): void {
  if (!card || prefersReducedMotion()) return;
  const copy = card.cloneNode(true) as HTMLElement;
  for (const part of [copy, ...copy.querySelectorAll('[data-testid], [id]')]) {
    part.removeAttribute('data-testid');
    part.removeAttribute('id');
  }
  copy.setAttribute('aria-hidden', 'true');
  copy.inert = true;
  copy.dataset.leaving = '';
  card.parentElement!.append(copy);
  const gone = copy.animate(
    [
      { transform: getComputedStyle(card).transform },
      { transform: 'translateX(-110%) rotate(-5deg)', opacity: 0 },
    ],
    LEAVE,
  );
  gone.finished.catch(() => {}).finally(() => copy.remove());
}
