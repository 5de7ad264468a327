/** Asks somebody who keeps turning suggestions away whether they want a pause from them, on this page or for good. */

import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { frameLog } from '../../core/frame/frame-log.ts';
import { seenFoot } from '../../core/tool-kit/seen-foot.ts';
import { h, tkButton, tkRoot } from '../../core/tool-kit/tool-elements.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { tkCss, toolSize } from '../../core/tool-kit/tool-styles.ts';
import type { Autocomplete, Surface } from '../asking/state.ts';
import { caretBox, caretIn } from '../ghost/line-place.ts';
import { ensureCss } from '../ghost/look.ts';

/** In the frame's session storage, with the page's path behind it: "1" while suggestions pause there. */
export const PAUSE_KEY = 'lx-ac-pause:';

const STAYS_MS = 12_000;
const EDGE = 12;

/**
 * Without an anchor the offer comes by itself, at the caret and once for each page path. With one,
 * somebody asked for it, so it comes every time and doesn't use up that single turn. In neither
 * case is a second put beside one that still stands.
 */
export function offerOff(partner: Autocomplete, anchor?: DOMRect): void {
  const { host, state, asking } = partner;
  const page = host.pagePath();
  if (offer?.isConnected || (!anchor && shownFor.has(page))) return;
  if (!anchor) shownFor.add(page);
  ensureCss();
  // Without a ghost the editing host serves as the block. If no caret is found either, the fixed
  // numbers below give the place.
  const at = anchor ?? caretPlace(state.ghost?.block ?? host.editingHost());
  const panel = tkRoot('lxk-acoff', 'ac-off-offer');
  panel.setAttribute('role', 'group');
  const question = tr('toolDialogs.autocomplete.annoyed');
  panel.setAttribute('aria-label', question);
  const pause = tkButton({ label: tr('toolDialogs.autocomplete.pause'), onClick: () => pauseHere(partner) });
  pause.setAttribute(OVERLAY_ATTR, 'ac-off-pause');
  const turnOff = tkButton({
    kind: 'primary',
    label: tr('toolDialogs.autocomplete.turnOff'),
    onClick() {
      removeOffOffer();
      setOff(partner);
    },
  });
  turnOff.setAttribute(OVERLAY_ATTR, 'ac-off-turnoff');
  panel.append(h('span', 'lxk-acoff-q', question), pause, turnOff);
  // The caret stays in the text.
  panel.addEventListener('mousedown', (event) => event.preventDefault());
  document.body.append(panel);
  // Measured only after it is in the document, as the place depends on its size.
  const { width, height } = toolSize(panel);
  // Stands 10 under the caret unless that is too low: with the caret's bottom at 700, a foot at
  // 720 and a height of 60, it moves up from 710 to 648.
  const top = Math.min((at?.bottom ?? 80) + 10, seenFoot() - height - EDGE);
  // The left edge wins over the right one, so in a very narrow window the start of the offer stays
  // in view.
  const left = Math.max(EDGE, Math.min((at?.left ?? 40) - 20, innerWidth - width - EDGE));
  tkCss(panel, { left: `${left}px`, top: `${top}px` });
  offer = panel;
  asking.recorder.offOffered(surfaceNow(partner));
  // The timer isn't cancelled when the offer goes early; the comparison keeps it from removing a
  // later one.
  setTimeout(() => offer === panel && removeOffOffer(), STAYS_MS);
}

export function removeOffOffer(): void {
  offer?.remove();
  offer = null;
}

/** The shell keeps the choice. */
export function setOff(partner: Autocomplete): void {
  const { state, asking, host } = partner;
  asking.recorder.turnedOff(surfaceNow(partner));
  state.enabled = false;
  state.disabledReason = 'user-off';
  quieten(partner);
  host.preferenceChanged(false);
  host.toast(tr('toolDialogs.autocomplete.off'));
}

let offer: HTMLElement | null = null;
/** The pages on which it came by itself. */
const shownFor = new Set<string>();

function pauseHere(partner: Autocomplete): void {
  try {
    // The path is part of the key, so a pause on one page leaves the others alone. Storage can
    // throw, and then the failure is only logged.
    sessionStorage.setItem(PAUSE_KEY + partner.host.pagePath(), '1');
  } catch (error) {
    frameLog.debug('[doc-ac] pause: not kept', String(error).slice(0, 80));
  }
  removeOffOffer();
  quieten(partner);
  partner.host.toast(tr('toolDialogs.autocomplete.paused'));
}

/**
 * Takes away the suggestion that is shown and also cancels the request under way, which could
 * otherwise still bring a new one.
 */
function quieten(partner: Autocomplete): void {
  partner.ghost.hide();
  partner.asking.cancel();
}

/**
 * Null if there is no block or no caret in it.
 */
function caretPlace(block: HTMLElement | null): DOMRect | null {
  const caret = block && caretIn(block);
  return caret && caretBox(caret, block);
}

function surfaceNow({ host }: Autocomplete): Surface | null {
  const editing = host.editingHost();
  return editing && host.surfaceOf(editing);
}
