/** A short message at the foot of the frame. One at a time, and never the same words twice at once. */
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { prefersReducedMotion } from '../frame/reduced-motion.ts';
import { chromeElement } from '../frame/runtime-chrome.ts';

export function showToast(message: string): void {
  for (const shown of document.querySelectorAll<HTMLElement>(`[${OVERLAY_ATTR}="toast"]`)) {
    if (shown.textContent === message && shown.style.opacity !== '0') return;
  }
  const toast = chromeElement('div', 'toast');
  toast.setAttribute('role', 'status');
  toast.textContent = message;
  toast.style.cssText = TOAST_CSS;
  if (!prefersReducedMotion()) {
    toast.style.opacity = '0';
    toast.style.transform = 'translate(-50%, 8px)';
    requestAnimationFrame(() => {
      toast.style.opacity = '1';
      toast.style.transform = 'translate(-50%, 0)';
    });
  }
  document.body.append(toast);
  setTimeout(() => {
    toast.style.opacity = '0';
    setTimeout(() => toast.remove(), FADES_MS);
  }, STAYS_MS);
}

const STAYS_MS = 2500;
const FADES_MS = 300;

const TOAST_CSS = [
  'all:initial',
  'position:fixed',
  'left:50%',
  'bottom:calc(24px + var(--lx-stage-reserve-b, 0px))',
  'transform:translate(-50%, 0)',
  'z-index:2147483647',
  'box-sizing:border-box',
  'width:max-content',
  'max-width:min(420px, calc(100vw - 32px))',
  'padding:10px 16px',
  'border-radius:10px',
  'background:#1c1f23',
  'color:#f5f6f7',
  'font:14px/1.45 system-ui,sans-serif',
  'text-align:center',
  'box-shadow:0 6px 24px rgba(0,0,0,0.24)',
  'pointer-events:none',
  'transition:opacity 0.18s,transform 0.18s cubic-bezier(0.22, 1, 0.36, 1)',
].join(';');
