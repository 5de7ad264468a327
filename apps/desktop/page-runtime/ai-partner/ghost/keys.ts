/** The keys and presses that take a suggestion, its next word or boxes, or do without them. */
import { isAppleSystem } from '#shared/frame/zoom-keys.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { frameLog } from '../../core/frame/frame-log.ts';
import { elementOf } from '../../core/frame/runtime-chrome.ts';
import { TOOL_ROOT_ATTR } from '../../core/tool-kit/tool-styles.ts';
import type { Autocomplete, GhostSuggestion } from '../asking/state.ts';
import { acceptAll, acceptBoxes, acceptWord } from './accept.ts';
import { settleOffer } from './offers.ts';
import { keepRoomForPress } from './room.ts';

export function listenForKeys(partner: Autocomplete): void {
  // On the window: whoever writes in the page hears of a taken key as little as the page does.
  addEventListener('keydown', (event) => onKey(partner, event), true);
  for (const type of ['pointerdown', 'mousedown', 'touchstart'] as const)
    addEventListener(type, (event) => onPress(partner, event), { capture: true, passive: false });
}

const QUIET_MS = 3000;
const READ_MS = 400;
/** On a slide, a table's row is one block. */
const LED_BY_TAB = 'td, th, tr, li';
const CARET_KEYS = new Set([
  'ArrowLeft',
  'ArrowRight',
  'ArrowUp',
  'ArrowDown',
  'Home',
  'End',
  'PageUp',
  'PageDown',
]);

function onKey(partner: Autocomplete, event: KeyboardEvent): void {
  const { state, host, hints, boxes } = partner;
  const { ghost } = state;
  // Also while the hint is still on its way.
  if (event.key === 'Escape' && !ghost && !boxes.isShown()) hints.declineWait();
  // An open menu has the keys, those for its suggestion too.
  if (state.suppressed || (!ghost && !boxes.isShown() && !hints.isWaitShown())) return;
  if (host.keysElsewhere?.() || isForeign(partner, event)) return;
  const isComposing = event.isComposing || event.keyCode === 229;
  if (ghost) {
    if (!isComposing) keyAtGhost(partner, ghost, event);
  } else if (boxes.isShown()) keyAtBoxes(partner, event);
  else if (isBare(event, 'Tab') && !isComposing) {
    take(event);
    hints.openAskHere();
  }
}

function keyAtGhost(partner: Autocomplete, ghost: GhostSuggestion, event: KeyboardEvent): void {
  if (isBare(event, 'Tab')) {
    // There it also leads on: nobody has read what has come with the very same press.
    if (ghost.block.closest(LED_BY_TAB) && Date.now() - ghost.at < READ_MS) {
      partner.ghost.dismiss(false, 'caret');
      return;
    }
    take(event);
    acceptAll(partner);
  } else if (event.key === 'ArrowRight' && takesWord(event)) {
    take(event);
    acceptWord(partner);
  } else if (event.key === 'Escape') {
    take(event);
    partner.ghost.dismiss(true);
  } else if (isBare(event, 'Enter')) {
    partner.asking.noteDeclined('typed-past');
    settleOffer(partner, 'typed_past');
  } else if (leavesPlace(event)) partner.ghost.dismiss(false, 'caret');
}

function keyAtBoxes(partner: Autocomplete, event: KeyboardEvent): void {
  const { state, boxes } = partner;
  if (isBare(event, 'Tab')) {
    take(event);
    acceptBoxes(partner);
  } else if (event.key === 'Escape') {
    take(event);
    state.quietBlock = boxes.block();
    state.quietUntil = Date.now() + QUIET_MS;
    boxes.settle('dismissed', 'escape');
  } else if (leavesPlace(event)) boxes.settle('left', 'caret');
}

function isBare({ key, shiftKey, ctrlKey, altKey, metaKey }: KeyboardEvent, wanted: string): boolean {
  return key === wanted && !shiftKey && !ctrlKey && !altKey && !metaKey;
}

/** The caret goes elsewhere, or a shortcut changes the text. */
function leavesPlace({ key, ctrlKey, metaKey }: KeyboardEvent): boolean {
  return CARET_KEYS.has(key) || ((ctrlKey || metaKey) && key.length === 1);
}

function onPress(partner: Autocomplete, event: Event): void {
  const { state, asking, boxes, hints } = partner;
  const target = elementOf(event.target);
  const part = target?.closest(`[${OVERLAY_ATTR}^="ac-"]`)?.getAttribute(OVERLAY_ATTR);
  if (target?.closest(`[${OVERLAY_ATTR}="ac-off-offer"], [${OVERLAY_ATTR}="ac-ask"]`)) return;
  if (part === 'ac-more') {
    take(event);
    if (event.type === 'pointerdown') hints.offerOff(target!.getBoundingClientRect());
    return;
  }
  if (part === 'ac-accept') {
    if (event instanceof PointerEvent && event.pointerType === 'mouse') {
      // Its second event takes the suggestion: taken by the first, it would leave that one to the page below.
      event.stopImmediatePropagation();
      return;
    }
    take(event);
    if (event.type === 'touchstart' || (event as MouseEvent).button !== 0) return;
    swallowClick();
    if (state.ghost) acceptAll(partner);
    else acceptBoxes(partner);
    frameLog.debug('[doc-ac] press: accepted');
    return;
  }
  // The insert menu takes the suggestion by a press of its own.
  if (state.suppressed && target?.closest(`[${TOOL_ROOT_ATTR}]`)) return;
  if (event.type !== 'pointerdown') return;
  keepRoomForPress();
  asking.cancel();
  if (!state.ghost && !boxes.isShown()) return;
  partner.ghost.dismiss(false, 'click');
  if (boxes.isShown()) boxes.settle('left', 'click');
  frameLog.debug('[doc-ac] press: dismissed', event.type);
}

/** A key for a field or a tool in the page is none of ours. */
function isForeign({ host }: Autocomplete, { target }: Event): boolean {
  const at = elementOf(target);
  return !at || !host.editingHost()?.contains(at) || at.matches('input, textarea, select');
}

function takesWord(event: KeyboardEvent): boolean {
  if (event.shiftKey) return false;
  return isAppleSystem(navigator) ? event.metaKey || event.altKey : event.ctrlKey;
}

function take(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

/** What the browser sends after the press belongs to it. */
function swallowClick(): void {
  const heard = new AbortController();
  const swallow = (event: Event) => {
    take(event);
    if (event.type === 'click') heard.abort();
  };
  for (const type of ['pointerup', 'mouseup', 'click'])
    addEventListener(type, swallow, { capture: true, signal: heard.signal });
  setTimeout(() => heard.abort(), 600);
}
