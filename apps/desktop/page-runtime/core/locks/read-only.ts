import { __EDITOR_READONLY, __READONLY_REASON } from '../frame/frame-state.ts';
import { i18n } from '../frame/frame-strings.ts';
import { postToHost } from '../frame/host-link.ts';
import { showToast } from '../tool-kit/toast.ts';

/**
 * Whoever is about to change the page for the person asks this first. In a read-only frame it answers true, tells the
 * shell, and shows the reason, though not again and again.
 */
export function blockedByReadOnly(): boolean {
  if (!__EDITOR_READONLY) return false;
  const isDeckView = __READONLY_REASON === 'deck-view';
  postToHost(isDeckView ? 'deck-edit-blocked' : 'offline-edit-blocked');
  const now = performance.now();
  if (now - lastToastAt > TOAST_EVERY_MS) {
    lastToastAt = now;
    showToast(i18n(isDeckView ? 'deckViewEditingDisabled' : 'offlineEditingDisabled'));
  }
  return true;
}

const TOAST_EVERY_MS = 1500;

let lastToastAt = Number.NEGATIVE_INFINITY;
