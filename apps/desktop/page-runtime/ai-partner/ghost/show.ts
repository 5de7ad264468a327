/** Puts a suggestion on screen, lets the person type along with it, and takes it away. */
import { lineText, plainOf, straightQuotes } from '#shared/page/suggestion/lines.ts';
import { parseSuggestion } from '#shared/page/suggestion/parse-suggestion.ts';
import { splitSuggestion } from '#shared/page/suggestion/split-suggestion.ts';
import { restMarkdown } from '#shared/page/suggestion/to-markdown.ts';
import { frameLog } from '../../core/frame/frame-log.ts';
import { chromeElement } from '../../core/frame/runtime-chrome.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { suggestingAs } from '../../editing/review/suggestions.ts';
import type { Autocomplete, Ghost, GhostSuggestion } from '../asking/state.ts';
import { atLineStart, plainText, splitAtCaret } from '../reading/caret-text.ts';
import { forgetCards } from './cards.ts';
import { redrawSoon, removeDrawn } from './draw.ts';
import { caretIn } from './line-place.ts';
import { ensureCss, GHOST_ATTR } from './look.ts';
import { settleOffer } from './offers.ts';
import { removeReplaced } from './replaced-line.ts';
import { REWRITE_UNSAFE, restated, rewriteChanges } from './restated.ts';
import { clearRoom } from './room.ts';
import { linesOf, plainTextOf } from './shown-lines.ts';
import { forgetLandings } from './spacing.ts';

const QUIET_MS = 3000;
const ESCAPES_WITHIN_MS = 120_000;
const ESCAPES_TO_ASK = 3;
const SPOKEN = 200;

/**
 * Answers whether the suggestion was taken up. The earlier one is hidden before any check, so a
 * refusal still clears the screen.
 */
export function show(partner: Autocomplete, shown: Parameters<Ghost['show']>[0]): boolean {
  const { state, host, asking } = partner;
  const { block, before, mode, source = 'model', word, live, meta = {} } = shown;
  // An offer that is handed on must leave the state before hide runs, for hide settles whatever
  // offer it finds there. It is put back further down, and the new suggestion goes on under it.
  const carried = meta.carry ?? null;
  if (carried && carried === state.offer) state.offer = null;
  partner.ghost.hide();
  let { text } = shown;
  if (!text || host.keysElsewhere?.()) return false;
  const caret = caretIn(block);
  const editing = host.editingHost();
  const surface = editing && host.surfaceOf(editing);
  if (!caret || !surface || !editing.contains(caret.startContainer)) {
    frameLog.debug('[doc-ac] show: not at the spot');
    return false;
  }
  ensureCss();
  const typed = splitAtCaret(block, caret).before;
  // What opened a menu at the start of a line goes before the suggestion lands.
  const fresh = !typed.trim() || (live?.fresh === true && live.typed === typed);
  // A title box takes the first line alone. A text such as "\nMore" has nothing before its break,
  // so it is refused.
  if (surface === 'deck' && isHeadingBox(block)) {
    text = text.split('\n')[0]!;
    if (!text.trim()) {
      frameLog.debug('[doc-ac] show: a new line in a title box');
      return false;
    }
  }
  // At the start of a line the gap before the words has no use: " rises" becomes "rises". A text
  // of nothing but spaces ends up empty and is refused below.
  if (/^[ \t\u00A0]/.test(text) && atLineStart(block, caret)) text = text.replace(/^[ \t\u00A0]+/, '');
  if (!text) return false;
  const old = plainText(block.textContent);
  if (shown.rewrite) {
    // A rewrite puts the whole line anew, so it is refused on a slide, while changes are being
    // suggested, and where the block holds something that words can't carry.
    const changes = surface !== 'deck' && suggestingAs === null && !block.querySelector(REWRITE_UNSAFE);
    if (!changes || !rewriteChanges(parseSuggestion(text, false), old)) {
      frameLog.debug('[doc-ac] show: rewrite not here');
      return false;
    }
  }
  const ghost: GhostSuggestion = {
    text,
    block,
    before,
    typed,
    fresh,
    surface,
    mode,
    source,
    at: Date.now(),
    ...(word === undefined ? {} : { word }),
    ...(shown.rewrite ? { rewrite: { old } } : {}),
    ...(live ? { live } : {}),
  };
  // The last refusal. The block is marked and the state filled only after it, so an answer of
  // false leaves no mark behind.
  if (suggestingAs !== null && !keepOneLine(ghost)) return false;
  findReplaced(ghost, caret, editing);

  block.setAttribute(GHOST_ATTR, '');
  state.ghost = ghost;
  state.typedSinceShow = false;
  // An offer handed on continues, a local suggestion is merely reported to the recorder, and any
  // other opens a new offer. Without a time of asking, the moment of showing stands in for it.
  if (carried) state.offer = carried;
  else if (source === 'local') asking.recorder.localShown();
  else {
    const { forced, gapAsk, askedAt = ghost.at } = meta;
    const flags = {
      ...(forced ? { forced } : {}),
      ...(shown.rewrite ? { rewrite: true } : {}),
      ...(gapAsk ? { gapAsk } : {}),
    };
    state.offer = asking.recorder.offer(flags, surface, askedAt);
  }
  redrawSoon(partner);
  state.ghostListener?.(ghost.text);
  speak(plainTextOf(ghost).slice(0, SPOKEN));
  return true;
}

export function hide(partner: Autocomplete): void {
  const { state, hints, boxes, asking } = partner;
  hints.removeWorking();
  hints.removeWait();
  hints.deferWait();
  if (boxes.isShown()) boxes.settle('left');
  removeDrawn();
  removeReplaced();
  // Both are read before the state is emptied: the mark has to come off the right block, and the
  // offer is settled last.
  const { ghost, offer } = state;
  ghost?.block.removeAttribute(GHOST_ATTR);
  forgetLandings();
  forgetCards();
  clearRoom();
  state.ghost = null;
  state.offer = null;
  // Callers that know the outcome settle the offer before they hide. What is still open here is
  // told whether the caret has left the spot, which also holds when there is no suggestion.
  if (offer) asking.recorder.settleOtherwise(offer, !ghost || !asking.atSpot(ghost.block, ghost.typed));
}

/** What has come of the suggestion meanwhile. */
export function retext(partner: Autocomplete, text: string): void {
  const { ghost } = partner.state;
  if (!ghost) return;
  // The replaced line can change while the text stays the same: once a live suggestion is done, it
  // may take the place of a written line that it had to leave alone before. That needs drawing
  // too, but the listener hears only of new text.
  const was = { text: ghost.text, el: ghost.replaces?.el };
  ghost.text = text;
  const caret = caretIn(ghost.block);
  const editing = partner.host.editingHost();
  if (caret && editing) findReplaced(ghost, caret, editing);
  if (was.text === text && was.el === ghost.replaces?.el) return;
  redrawSoon(partner);
  if (was.text !== text) partner.state.ghostListener?.(text);
}

/**
 * True means that the suggestion may stay, or that there is none. Input other than inserted text,
 * such as a deletion, counts as no data and ends it.
 */
export function typeThrough(partner: Autocomplete, event: InputEvent): boolean {
  const { state } = partner;
  const { ghost } = state;
  if (!ghost) return true;
  const data = event.inputType === 'insertText' ? plainText(event.data ?? '') : '';
  if (data && !ghost.rewrite && !ghost.replaces && typedAlong(ghost, data)) {
    state.typedSinceShow = true;
    return true;
  }
  // The outcome is settled before hiding, or hide would settle the offer in its own way.
  settleOffer(partner, 'typed_past');
  partner.ghost.hide();
  return false;
}

export function dismiss(partner: Autocomplete, byEscape: boolean, how: 'caret' | 'click' = 'caret'): void {
  const { state, asking, hints } = partner;
  const { ghost } = state;
  if (!ghost) return;
  if (byEscape) asking.noteDeclined('dismissed');
  settleOffer(partner, byEscape ? 'dismissed' : 'left', { how: byEscape ? 'escape' : how });
  partner.ghost.hide();
  asking.cancel();
  // Every dismissal counts against the block, but only Escape goes on to the quiet time and the
  // tally of presses.
  state.ignoredInBlock.set(ghost.block, (state.ignoredInBlock.get(ghost.block) ?? 0) + 1);
  if (!byEscape) return;
  const now = Date.now();
  state.quietUntil = now + QUIET_MS;
  state.quietBlock = ghost.block;
  // Presses at 0, 50 and 110 seconds are all within the two minutes, so the third brings the offer
  // to turn suggestions off. With the third at 130 seconds the first has dropped out, and two
  // remain.
  state.escAt = [...state.escAt.filter((at) => now - at <= ESCAPES_WITHIN_MS), now];
  if (state.escAt.length >= ESCAPES_TO_ASK) hints.offerOff();
}

/** The suggestion loses what was typed of it. A space may be the gap before it, which it came without. */
function typedAlong(ghost: GhostSuggestion, data: string): boolean {
  const lines = linesOf(ghost);
  if (lines[0]?.kind !== 'text') return false;
  const plain = plainOf(lines);
  // Quotation marks are compared in their straight form, so a typed ' goes along with a curly one.
  // The cut counts characters of the lines as they are: typing "ri" leaves "ses" of "rises".
  if (straightQuotes(plain).startsWith(straightQuotes(data))) {
    ghost.text = restMarkdown(splitSuggestion(lines, data.length).rest);
    // The line has words now, so the rest must be read as their continuation and not as the start
    // of a line.
    ghost.fresh = false;
  } else {
    // After "river", a typed space leaves the suggestion "Rises" whole and just moves the caret. A
    // lower-case ending from a local source or in word mode doesn't survive it, because the space
    // has closed the word.
    const isGap = /^\s+$/.test(data) && /^\S/.test(plain) && !/\s$/.test(ghost.before);
    const startsAnew = !/^[\p{Ll}\p{M}]/u.test(plain) || (ghost.source === 'model' && ghost.mode !== 'word');
    if (!isGap || !startsAnew) return false;
  }
  // Both must grow with the typing, since the spot is checked by comparing the typed text with
  // what stands before the caret.
  ghost.before += data;
  ghost.typed += data;
  return true;
}

/** A written line gives way only to one that has come whole: half of it would lose words. */
function findReplaced(ghost: GhostSuggestion, caret: Range, editing: HTMLElement): void {
  const { text, block, source, rewrite, live } = ghost;
  // A suggestion that isn't live counts as whole; a live one has to be done.
  const mayReplace = source === 'model' && !rewrite && suggestingAs === null && live?.done !== false;
  const replaces = mayReplace && restated(text, block, caret, editing);
  if (replaces) ghost.replaces = replaces;
  else delete ghost.replaces;
}

/** While the person suggests changes themselves, only words can be offered. */
function keepOneLine(ghost: GhostSuggestion): boolean {
  // Further lines are dropped from the text itself. A first line that is blank or of another kind
  // leaves nothing to offer.
  const [first] = linesOf(ghost);
  if (first?.kind !== 'text' || !lineText(first).trim()) return false;
  ghost.text = restMarkdown([first]);
  return true;
}

/** The box that names the slide is one line. */
function isHeadingBox(block: HTMLElement): boolean {
  const box = block.closest('[data-lumivex-box]');
  return block.matches('h1, h2, h3') || box?.matches('h1, h2, h3') === true;
}

function speak(text: string): void {
  // The region is made once and reused, and made again if the page's body was replaced. Being a
  // polite live region, it has its new text read out without interrupting.
  if (!region?.isConnected) {
    region = chromeElement('div', 'ac-sr');
    region.className = 'ac-sr';
    region.setAttribute('aria-live', 'polite');
    document.body.append(region);
  }
  region.textContent = tr('toolDialogs.autocomplete.srSuggestion', { text });
}

let region: HTMLElement | null = null;
