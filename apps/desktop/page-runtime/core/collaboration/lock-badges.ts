/** Shows which elements others hold: a badge with a padlock and the person's name. */
import type { HostToFrame } from '#shared/frame/frame-channels.ts';
import { onHostMessage } from '../frame/host-link.ts';
import { chromeElement, chromeStyle } from '../frame/runtime-chrome.ts';
import { liveElementsByIds } from '../identity/live-elements.ts';
import { dropEmptyStyle } from '../operations/clean-markup.ts';

export type RemoteElementLock = HostToFrame['lock:indicators'][0][number];

/**
 * The next paint finds the elements to unlock by this attribute, and the stylesheet positions them
 * by it, so both follow when it changes.
 */
export const REMOTE_LOCK_ATTR = 'data-veska-rune-locked';

export function installLockBadges(): void {
  onHostMessage('lock:indicators', paintLockBadges);
}

/** Shows these locks and no others. */
export function paintLockBadges(locks: readonly RemoteElementLock[]): void {
  // Clearing comes before the check for an empty list, so that an empty list, or something that is
  // no list, takes away all that was shown. Nothing is compared with the last paint: each one
  // starts anew.
  for (const badge of document.querySelectorAll(`.${BADGE_CLASS}`)) badge.remove();
  for (const el of document.querySelectorAll<HTMLElement>(`[${REMOTE_LOCK_ATTR}]`)) unlock(el);
  if (!Array.isArray(locks) || !locks.length) return;
  chromeStyle('lx-lock-badge-style', 'lock-badge-css', BADGE_CSS);
  for (const { elementId, displayName } of locks) {
    const el = elementId ? liveElementsByIds([elementId])[0] : undefined;
    // An id that the page has no HTML element for is passed over, and the other locks are still
    // shown.
    if (!(el instanceof HTMLElement)) continue;
    el.setAttribute(REMOTE_LOCK_ATTR, 'true');
    const badge = chromeElement('div', 'lock-badge');
    badge.className = BADGE_CLASS;
    badge.innerHTML = PADLOCK;
    // A string that is appended becomes a text node, so a name with angle brackets in it is shown
    // as written. Only the constant padlock goes in as markup.
    badge.append(` ${displayName ?? ''}`);
    el.append(badge);
  }
}

/**
 * Must stand above the stylesheet's text, which is put together with it when the module loads.
 */
const BADGE_CLASS = 'veska-rune-lock-indicator';

const PADLOCK =
  '<svg width="9" height="9" viewBox="0 0 16 16" fill="none" stroke="currentColor" stroke-width="2" aria-hidden="true">' +
  '<rect x="3" y="7" width="10" height="7" rx="1.5" fill="currentColor"/><path d="M5 7V5a3 3 0 0 1 6 0v2"/></svg>';

/** The badge is placed against its element, unless the page places that element itself. */
const BADGE_CSS = `
:where([${REMOTE_LOCK_ATTR}]) { position: relative; }
.${BADGE_CLASS} {
  position: absolute;
  top: -20px;
  right: 0;
  z-index: 99999;
  display: inline-flex;
  align-items: center;
  gap: 3px;
  padding: 2px 6px;
  border: 1px solid #4b5563;
  border-radius: 3px;
  background: #374151;
  color: #fbbf24;
  font: 10px/1.4 system-ui, sans-serif;
  white-space: nowrap;
  pointer-events: none;
}
`;

function unlock(el: HTMLElement): void {
  el.removeAttribute(REMOTE_LOCK_ATTR);
  el.style.removeProperty('pointer-events');
  dropEmptyStyle(el);
}
