/**
 * The shell may ask for the spotlight, and asks more than once until the page is ready for it: requests with the same
 * nonce show it once in a document. When the person then selects or writes something, the card says that this was it.
 */
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { frameLog } from '../frame/frame-log.ts';
import {
  __EDITOR_MODE_DETECT__,
  __EDITOR_READONLY,
  __IS_TOUCH,
  __LX_LIVE_CANVAS__,
  __mobileEditingEngaged,
} from '../frame/frame-state.ts';
import { i18n } from '../frame/frame-strings.ts';
import { onHostMessage } from '../frame/host-link.ts';
import { multiSelectedElements } from '../multi-selection/selected-elements.ts';
import { aiPartner } from '../neighbours/ai-partner.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { selectedElement } from '../selection/selected-element.ts';
import { __discoverIsHintable } from './discover-hint.ts';
import { confirmSpotlight, showSpotlight, spotlightShows } from './spotlight.ts';

export function installSpotlight(): void {
  onHostMessage('discover:spotlight', (request) => {
    try {
      const { body, nonce } = (request ?? {}) as { body?: unknown; nonce?: unknown };
      requestSpotlight(
        typeof body === 'string' ? body.slice(0, 280) : null,
        typeof nonce === 'string' ? nonce.slice(0, 32) : 'whats-new',
      );
    } catch (error) {
      frameLog.debug('[discover] spotlight request failed', String(error).slice(0, 80));
    }
  });
  const notePress = () => {
    if (spotlightShows()) setTimeout(praiseEditing);
  };
  // No click follows where a rectangle was drawn from one element to another.
  for (const type of ['mouseup', 'click']) addEventListener(type, notePress, true);
}

/** Not on a document page: there, people write without picking anything first. */
export function __maybeShowDiscoverSpotlight(body: string | null, isNews = body !== null): boolean {
  if (!__EDITOR_MODE_DETECT__ || __EDITOR_READONLY || document.querySelector('[data-lx-doc]')) return false;
  const key = textKey();
  return showSpotlight(document, {
    id: 'lx-discover-spotlight',
    overlayAttr: OVERLAY_ATTR,
    body: body || i18n(key),
    bodyKey: body ? 'custom' : key,
    glyph: __IS_TOUCH ? 'pencil' : 'pointer',
    dismissLabel: i18n('discover.spotlightDismiss'),
    isHintable: __discoverIsHintable,
    // What can be put into a page.
    picture: (isNews && aiPartner.insertMenuPicture('discover-spotlight')?.el) || undefined,
    onDebug: (...words) => frameLog.debug('[discover]', ...words),
  });
}

let lastNonce: string | null = null;

function requestSpotlight(body: string | null, nonce: string): void {
  if (nonce === lastNonce) return;
  requestAnimationFrame(() => {
    if (nonce === lastNonce) return;
    try {
      // A tip of the shell's speaks of what stands in the page already.
      if (__maybeShowDiscoverSpotlight(body, Boolean(body) && !nonce.startsWith('tip-'))) lastNonce = nonce;
    } catch (error) {
      frameLog.debug('[discover] spotlight failed', String(error).slice(0, 80));
    }
  });
}

function textKey(): string {
  if (__IS_TOUCH)
    return __mobileEditingEngaged ? 'discover.spotlightTouchEngaged' : 'discover.spotlightBodyTouch';
  return __LX_LIVE_CANVAS__ ? 'discover.spotlightBodyLive' : 'discover.spotlightBody';
}

function praiseEditing(): void {
  if (spotlightShows() && (selectedElement || multiSelectedElements.length || textEditing.editingElement()))
    confirmSpotlight(i18n('discover.spotlightDone'));
}
