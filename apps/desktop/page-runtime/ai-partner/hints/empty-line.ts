/** On an empty line a faint hint says that Vyr can write there, too; Tab opens the ask box in its place. */

import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { __IS_TOUCH } from '../../core/frame/frame-state.ts';
import { chromeElement, elementOf, onceScrolled } from '../../core/frame/runtime-chrome.ts';
import { writeAt } from '../../core/input/write-at.ts';
import { EMPTY_LINE } from '../../core/teaching/document-hints.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import type { Autocomplete } from '../asking/state.ts';
import { caretBox, caretIn, linePlace } from '../ghost/line-place.ts';
import { ensureCss, pixels } from '../ghost/look.ts';
import { isAskBoxOpen, openAskBox } from './ask-box.ts';

/** On the line that has the hint. */
export const WAIT_ATTR = 'data-lxp-ac-wait';

const LINES = 'p, h1, h2, h3, h4, h5, h6, li, blockquote, pre, td, th, div, section, article';
const CAPTIONED = 'figure, figcaption, caption';
const NO_HINT = `td, th, li, ${EMPTY_LINE}`;
const BACK_AFTER_MS = 400;

/** The empty line in which the caret stands. */
export function emptyLineAtCaret({ state, host }: Autocomplete): HTMLElement | null {
  // Nothing counts as an empty line while suggestions are off or suppressed, or while one is being
  // applied.
  if (!state.enabled || state.applying || state.suppressed) return null;
  const editing = host.editingHost();
  const caret = editing && host.surfaceOf(editing) ? caretIn(editing) : null;
  const at = caret && elementOf(caret.startContainer);
  if (!editing || !at || at.closest(CAPTIONED)) return null;
  // With the caret directly in the editing host, the host itself is the line. Otherwise closest()
  // could climb past the host to a block around it, which contains() rules out.
  const line = at === editing ? editing : at.closest<HTMLElement>(LINES);
  return line && editing.contains(line) && !hasWords(line) ? line : null;
}

/** Shows or removes the hint as things stand. */
export function syncWait(partner: Autocomplete): void {
  // Brings the hint into line with the present state and may be called at any time: it removes a
  // hint that no longer fits, leaves one that stands on the right line alone and draws it
  // otherwise.
  const { state, host } = partner;
  const editing = host.editingHost();
  const at = emptyLineAtCaret(partner);
  // Escape counts for one line only. As soon as the caret is anywhere else, or on no empty line,
  // the refusal is forgotten.
  if (at !== declinedFor) declinedFor = null;
  const line = isBusy(partner) || !document.hasFocus() || !state.hasAi ? null : at;
  // A phone's keys have no Tab.
  if (
    !line ||
    line === declinedFor ||
    __IS_TOUCH ||
    line.closest(NO_HINT) ||
    host.surfaceOf(editing!) === 'deck' ||
    partner.asking.paused()
  )
    removeWait();
  else if (waitFor !== line || !waitEl?.isConnected) showWait(partner, line);
}

export function isWaitShown(): boolean {
  return waitEl?.isConnected === true;
}

export function removeWait(): void {
  // Clears the element, the mark on the line and both variables together, so whoever still needs
  // the line must read `waitFor` before calling this.
  if (!waitEl) return;
  waitEl.remove();
  waitFor?.removeAttribute(WAIT_ATTR);
  waitEl = waitFor = null;
}

/** Until they go to another line: Tab leads out of the text after Escape. */
export function declineWait(partner: Autocomplete): void {
  // Remembers the line even if no hint is shown yet, so that one on its way doesn't appear after
  // Escape.
  declinedFor = emptyLineAtCaret(partner);
  removeWait();
}

/** Places it again with the next picture. */
export function rewait(partner: Autocomplete): void {
  // However many calls come before the next frame, `isWaiting` lets only one redraw be scheduled.
  if (!isWaitShown() || isWaiting) return;
  isWaiting = true;
  requestAnimationFrame(() => {
    isWaiting = false;
    // Read before removeWait(), which sets `waitFor` to null.
    const line = waitFor;
    removeWait();
    if (isBusy(partner)) return;
    // The same line is drawn again directly; if the caret has moved or the line has gone,
    // syncWait() decides afresh.
    if (line?.isConnected && emptyLineAtCaret(partner) === line) showWait(partner, line);
    else syncWait(partner);
  });
}

/** It comes back once things are quiet. */
export function deferWait(partner: Autocomplete): void {
  // Each call starts the 400 ms again, so a run of calls ends in a single syncWait().
  clearTimeout(coming);
  coming = setTimeout(() => syncWait(partner), BACK_AFTER_MS);
}

export function openAskHere(partner: Autocomplete): void {
  const { host, asking, ghost, state } = partner;
  const line = waitFor;
  const editing = host.editingHost();
  // A copy of the caret is taken before the box opens, because its field takes the focus and the
  // selection. Without a hint or a caret in the text, nothing opens.
  const kept = line && editing && caretIn(editing)?.cloneRange();
  if (!line || !kept) return;
  removeWait();
  asking.cancel();
  const putCaretBack = () => {
    // If the caret's node has left the document there is nowhere to go back to. If host.editAt
    // exists and returns true, it has done the work; otherwise the selection is set here by hand.
    if (!kept.startContainer.isConnected || host.editAt?.(kept)) return;
    writeAt(editing);
    const selection = getSelection();
    selection?.removeAllRanges();
    selection?.addRange(kept);
  };
  openAskBox(line, state.unanswered, {
    room: (bottom) => ghost.makeRoom(line, bottom),
    onCancel(text) {
      // Kept for the next box, which opens with it. An emptied field stores an empty text and so
      // forgets the old one.
      state.unanswered = text;
      putCaretBack();
      deferWait(partner);
    },
    onSend(text) {
      putCaretBack();
      void asking.askHere(text);
    },
  });
}

let waitEl: HTMLElement | null = null;
let waitFor: HTMLElement | null = null;
let declinedFor: HTMLElement | null = null;
let isWaiting = false;
let coming: ReturnType<typeof setTimeout> | undefined;

/**
 * While any of these holds, the place or the keys belong to something else and no hint is shown. A
 * host without keysElsewhere counts as not busy.
 */
function isBusy({ state, boxes, host }: Autocomplete): boolean {
  return state.ghost !== null || boxes.isShown() || isAskBoxOpen() || host.keysElsewhere?.() === true;
}

function showWait(partner: Autocomplete, line: HTMLElement): void {
  removeWait();
  const place = linePlace(line);
  // A line without any size isn't drawn, so there is nothing to stand on. The former hint is
  // already gone by then.
  if (!place.rect.width && !place.rect.height) return;
  ensureCss();
  const { style, rtl, scale } = place;
  const hint = chromeElement('div', 'ac-wait');
  hint.className = 'ac-wait';
  hint.setAttribute('aria-hidden', 'true');
  hint.append(
    tr('toolDialogs.autocomplete.waitHint'),
    partner.ghost.keyHint('ac-tx-hint', 'toolDialogs.autocomplete.tabAlone'),
  );
  const size = pixels(style.fontSize) || 16;
  // "normal" has no length to read, so it is taken as 1.4 times the font size: 16px gives 22.4px.
  const height = style.lineHeight === 'normal' ? size * 1.4 : pixels(style.lineHeight);
  hint.dir = rtl ? 'rtl' : 'ltr';
  Object.assign(hint.style, {
    fontFamily: style.fontFamily,
    fontSize: style.fontSize,
    fontWeight: style.fontWeight,
    fontStyle: style.fontStyle,
    letterSpacing: style.letterSpacing,
    lineHeight: `${height}px`,
    color: `color-mix(in srgb, ${style.color} 38%, transparent)`,
  });
  hint.style.setProperty('--ac-ink', style.color);
  const caret = caretIn(line);
  const at = caret && caretBox(caret, line);
  // The computed indent knows nothing of the zoom, while the other measures are those of the
  // window, hence the factor.
  const indent = pixels(style.textIndent) * scale;
  // The caret's box gives the place if it has a height; otherwise the line's own starting edge
  // does, which is the right one in right-to-left text.
  const x = at?.height ? (rtl ? at.right : at.left) : rtl ? place.right : place.left + indent;
  // Centred on the caret: with its top at 100, a height of 20 and a hint 24 high, the hint starts
  // at 98.
  const y = at?.height ? at.top + at.height / 2 - height / 2 : place.top;
  document.body.append(hint);
  // The hint has to be in the document before it can be measured.
  const drawn = hint.getBoundingClientRect();
  // Left to right this comes to x itself; right to left, to x less the hint's width, so 500 and a
  // width of 120 give 380. The scroll offset turns window coordinates into those of the document.
  hint.style.left = `${x - (rtl ? drawn.right : drawn.left) + drawn.left + scrollX}px`;
  hint.style.top = `${y + scrollY}px`;
  line.setAttribute(WAIT_ATTR, '');
  waitEl = hint;
  waitFor = line;
  onceScrolled(() => {
    // A scroll that comes after this hint was replaced must not take away its successor.
    if (waitEl !== hint) return;
    removeWait();
    deferWait(partner);
  });
}

/** Found at the first word: the line may be a whole document. */
function hasWords(line: Element): boolean {
  const texts = document.createTreeWalker(line, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const text = texts.currentNode as Text;
    // Spaces and zero-width spaces leave a line empty, and so does text inside an overlay, which
    // isn't the document's own.
    if (/[^\s\u200B]/.test(text.data) && !text.parentElement?.closest(`[${OVERLAY_ATTR}]`)) return true;
  }
  // A picture, table, rule or object fills a line without any text.
  return line.querySelector('img, video, iframe, table, hr, [data-lx-object], [data-lx-equation]') !== null;
}
