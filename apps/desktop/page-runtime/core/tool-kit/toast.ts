/** A short message at the foot of the frame. One at a time, and never the same words twice at once. */
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { prefersReducedMotion } from '../frame/reduced-motion.ts';
import { tkRoot } from './tool-elements.ts';
import { defineToolCss } from './tool-styles.ts';

export function showToast(message: string): void {
  // A toast already fading out has opacity 0 and does not count, so the same words may be shown
  // again while the old one goes.
  for (const shown of document.querySelectorAll<HTMLElement>(`[${OVERLAY_ATTR}="toast"]`)) {
    if (shown.textContent === message && shown.style.opacity !== '0') return;
  }
  defineToolCss('toast', CSS_TEXT);
  const toast = tkRoot('lxk-toast', 'toast');
  toast.setAttribute('role', 'status');
  toast.textContent = message;
  // The start values stand before the toast is in the page and the end values follow in the next
  // frame, so the browser has a change to animate. Both transforms keep the -50%, which centres
  // the toast.
  if (!prefersReducedMotion()) {
    toast.style.opacity = '0';
    toast.style.transform = 'translate(-50%, 8px)';
    requestAnimationFrame(() => {
      toast.style.opacity = '1';
      toast.style.transform = 'translate(-50%, 0)';
    });
  }
  document.body.append(toast);
  // Up to 41 letters stay 2500 ms, since 41 × 60 is 2460; 100 letters stay 6000 ms.
  setTimeout(
    () => {
      toast.style.opacity = '0';
      setTimeout(() => toast.remove(), FADES_MS);
    },
    Math.max(STAYS_MS, message.length * READS_LETTER_MS),
  );
}

const STAYS_MS = 2500;
/** Whoever looks up from their work reads two sentences in six seconds. */
const READS_LETTER_MS = 60;
/**
 * Must outlast the 0.18s transition in the stylesheet, or the toast vanishes mid-fade.
 */
const FADES_MS = 300;

const CSS_TEXT = `
.lxk-toast {
  position: fixed;
  left: 50%;
  bottom: calc(24px + var(--lx-stage-reserve-b, 0px) / var(--lx-ui-zoom, 1));
  z-index: 2147483647;
  width: max-content;
  max-width: min(420px, calc(100vw / var(--lx-ui-zoom, 1) - 32px));
  padding: 10px 16px;
  border-radius: var(--ds-radius);
  background: light-dark(#1c2321, #eceae4);
  color: light-dark(#f5f4f0, #161918);
  box-shadow: var(--ds-shadow-2);
  text-align: center;
  text-wrap: balance;
  overflow-wrap: anywhere;
  transform: translate(-50%, 0);
  pointer-events: none;
  transition: opacity 0.18s, transform 0.18s cubic-bezier(0.22, 1, 0.36, 1);
}
`;
