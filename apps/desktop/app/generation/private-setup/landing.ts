// When everything is on this computer, the sheet flies into the switch that turns Private Mode on, so that people find it there
// again.
import { prefersReducedMotion } from '../../core/kit/movement/reduced-motion.ts';
import { PRIVATE_LANDED_EVENT, sendWindowEvent } from '../../core/window-events.ts';

const LEAST_SCALE = 0.06;
const FLIGHT: KeyframeAnimationOptions = {
  duration: 460,
  easing: 'cubic-bezier(.16,1,.3,1)',
  fill: 'forwards',
};

/** Settles when it has landed. */
export async function flyToSwitch(): Promise<void> {
  const sheet = document.querySelector<HTMLElement>('[data-testid="private-setup"]');
  const goal = document.querySelector('[data-testid="topbar-private-mode"]');
  if (sheet && goal && 'animate' in sheet && !prefersReducedMotion()) {
    const [from, to] = [sheet.getBoundingClientRect(), goal.getBoundingClientRect()];
    const x = to.x + to.width / 2 - (from.x + from.width / 2);
    const y = to.y + to.height / 2 - (from.y + from.height / 2);
    const scale = Math.max(LEAST_SCALE, Math.min(to.width / from.width, to.height / from.height));
    const flight = sheet.animate(
      [
        { transform: 'none', opacity: 1, borderRadius: '28px' },
        { transform: `translate(${x}px, ${y}px) scale(${scale})`, opacity: 0, borderRadius: '999px' },
      ],
      FLIGHT,
    );
    sheet.parentElement?.animate([{ opacity: 1 }, { opacity: 0 }], {
      duration: 360,
      easing: 'ease-out',
      fill: 'forwards',
    });
    await flight.finished.catch(() => {});
  }
  sendWindowEvent(PRIVATE_LANDED_EVENT);
}
