// Puts the stylesheet of Vyr's mark into a document, once. In the application's own one the marks blink now and then.

import { AI_MARK_BLINKS_ATTR, AI_MARK_CSS, AI_MARK_STYLE_ID } from '../ai-mark.ts';

const BLINKS_EVERY_MS = 7000;
/** Longer than the longest delay with its blink. */
const BLINKS_FOR_MS = 1000;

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

function blink(): void {
  if (document.hidden) return;
  const root = document.documentElement;
  root.setAttribute(AI_MARK_BLINKS_ATTR, '');
  setTimeout(() => root.removeAttribute(AI_MARK_BLINKS_ATTR), BLINKS_FOR_MS);
}
