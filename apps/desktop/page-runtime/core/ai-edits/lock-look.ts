/** What a person sees of an AI edit lock: a pulsing badge, and a dashed outline around a locked element. */
import { chromeElement, chromeStyle } from '../frame/runtime-chrome.ts';

/** On a locked element, with the session that holds it. */
export const AI_LOCK_ATTR = 'data-lxp-ai-lock';

/** Shows the badge of a lock. A lock whose selector finds nothing has none. */
export function showAILockIndicator(selector: string, sessionId: string): void {
  const target = selector === 'body' ? null : elementAt(selector);
  if (selector !== 'body' && !target) return;
  ensureAILockStyle();
  const badge = chromeElement('div', 'ai-lock');
  badge.setAttribute(SESSION_ATTR, sessionId);
  badge.textContent = '🔒';
  badge.title = 'AI Edit in progress';
  if (target) {
    const box = target.getBoundingClientRect();
    target.setAttribute(AI_LOCK_ATTR, sessionId);
    badge.style.cssText = `top:${box.top - 14}px;left:${box.right - 14}px;width:22px;height:22px;border-radius:50%;font-size:11px`;
  } else {
    badge.style.cssText = 'top:8px;right:8px;width:28px;height:28px;border-radius:6px;font-size:14px';
  }
  document.body.append(badge);
}

export function removeAILockIndicator(sessionId: string, selector: string): void {
  for (const badge of document.querySelectorAll(`[${SESSION_ATTR}]`)) {
    if (badge.getAttribute(SESSION_ATTR) === sessionId) badge.remove();
  }
  if (selector === 'body') return;
  for (const el of document.querySelectorAll(`[${AI_LOCK_ATTR}]`)) {
    if (el.getAttribute(AI_LOCK_ATTR) === sessionId) el.removeAttribute(AI_LOCK_ATTR);
  }
}

/** The pulse and the outline, once per page. */
export function ensureAILockStyle(): void {
  chromeStyle(STYLE_ID, 'ai-lock-css', LOCK_CSS);
}

/** Takes off the outline that earlier versions wrote on a locked element itself. Any other outline stays. */
export function stripInlineAILockOutline(node: Element): void {
  const { style } = node as HTMLElement;
  if (style?.outlineStyle !== 'dashed' || style.outlineWidth !== '2px') return;
  const colour = style.outlineColor.toLowerCase().replace(/\s+/g, '');
  if (colour !== 'rgb(15,118,110)' && colour !== '#0f766e') return;
  style.removeProperty('outline');
  if (style.outlineOffset === '2px') style.removeProperty('outline-offset');
  if (!node.getAttribute('style')) node.removeAttribute('style');
}

/** What a selector of the shell finds; one that cannot be read finds nothing. */
export function elementAt(selector: string): HTMLElement | null {
  try {
    return document.querySelector<HTMLElement>(selector);
  } catch {
    return null;
  }
}

const SESSION_ATTR = 'data-lock-session';
const STYLE_ID = 'lx-ai-lock-style';

const LOCK_CSS = `
[data-veskarune-overlay="ai-lock"] {
  position: fixed;
  z-index: 2147483646;
  display: flex;
  align-items: center;
  justify-content: center;
  background: #0f766e;
  color: #fff;
  box-shadow: 0 2px 8px rgba(99, 102, 241, 0.4);
  pointer-events: none;
  animation: lx-ai-lock-pulse 2s ease-in-out infinite;
}
[${AI_LOCK_ATTR}] {
  outline: 2px dashed #0f766e !important;
  outline-offset: 2px !important;
}
@keyframes lx-ai-lock-pulse {
  50% { opacity: 0.6; }
}
@media (prefers-reduced-motion: reduce) {
  [data-veskarune-overlay="ai-lock"] { animation: none; }
}
`;
