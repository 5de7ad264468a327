// Puts the stylesheet of Vyr's mark into a document, once. In the application's own one the marks blink now and then.

import { AI_MARK_BLINKS_ATTR, AI_MARK_CSS, AI_MARK_STYLE_ID } from '../ai-mark.ts';

const BLINKS_EVERY_MS = 7000;
const BLINKS_FOR_MS = 130;
const APART_MS = 250;

let isInOwnDocument = false;

/** Without a document given, the application's own. */
export function ensureAiMarkStyles(into?: Document): void {
  const own = typeof document === 'undefined' ? undefined : document;
  const target = into ?? own;
  if (!target || (target === own && isInOwnDocument)) return;
  if (target === own) {
    isInOwnDocument = true;
    setInterval(blink, BLINKS_EVERY_MS);
  }
  if (target.getElementById(AI_MARK_STYLE_ID)) return;
  const style = target.createElement('style');
  style.id = AI_MARK_STYLE_ID;
  style.textContent = AI_MARK_CSS;
  (target.head ?? target.documentElement).append(style);
}

/** Of marks that stand side by side, one after the other. */
function blink(): void {
  if (document.hidden || matchMedia('(prefers-reduced-motion: reduce)').matches) return;
  for (const [place, mark] of document.querySelectorAll('.aim[data-state="idle"]').entries()) {
    const from = (place % 3) * APART_MS;
    setTimeout(() => mark.setAttribute(AI_MARK_BLINKS_ATTR, ''), from);
    setTimeout(() => mark.removeAttribute(AI_MARK_BLINKS_ATTR), from + BLINKS_FOR_MS);
  }
}
