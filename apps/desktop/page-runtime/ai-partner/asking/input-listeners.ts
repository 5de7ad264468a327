/**
 * What a key, a caret that moves and an undo mean for suggestions. A key reads the caret's block alone; whatever looks at
 * the page runs from a timer.
 */
import { straightQuotes } from '#shared/page/suggestion/lines.ts';
import { onHostMessage } from '../../core/frame/host-link.ts';
import { afterHistoryStep } from '../../core/history/undo-history.ts';
import { splitAtCaret } from '../reading/caret-text.ts';
import { abortAheads, aheadNow } from './ask-ahead.ts';
import { atSpot, caretPlace, here, isOff, typedIn } from './caret-spot.ts';
import { BACKOFF_MS, ensureContext, prefetchSection } from './context-record.ts';
import { cancel, surfaceLive } from './live-asks.ts';
import { learn, learnBlockAbove, loadWords, localSuggest } from './local-words.ts';
import { noteDeclined } from './outcomes.ts';
import { schedule } from './scheduler.ts';
import type { Autocomplete, GhostSuggestion } from './state.ts';

export const SEEN_MS = 600;
const ONE_RUN_MS = 1500;
const IGNORED_BEFORE_BACKOFF = 5;
const SENTENCE_ENDED = /[.!?…。！？]\s?$/;
const SOON_MS = 150;

export function installInputListeners(partner: Autocomplete): void {
  document.addEventListener('beforeinput', (event) => hearBeforeInput(partner, event));
  document.addEventListener('input', (event) => hearInput(partner, event as InputEvent));
  document.addEventListener('selectionchange', () => hearCaret(partner));
  // The last letters of a composition come while it is still open.
  document.addEventListener('compositionend', () => setTimeout(() => schedule(partner)));
  // The editor's own undo comes without an input event.
  afterHistoryStep(() => partner.asking.recorder.undo());
  onHostMessage('set-content', () => queueMicrotask(() => leaveReplaced(partner)));
  // While Vyr writes the page, nobody can take anything.
  onHostMessage('gen-lock:set', ({ locked }) => {
    if (!locked) return;
    cancel(partner);
    partner.ghost.hide();
  });
}

/** Where a newer version of the page has taken the place of the words before a suggestion, it no longer follows them. */
function leaveReplaced(partner: Autocomplete): void {
  const { ghost } = partner.state;
  if (!ghost) return;
  if (atSpot(ghost.block, ghost.typed)) partner.ghost.redraw();
  else partner.ghost.hide();
}

function hearBeforeInput(partner: Autocomplete, event: InputEvent): void {
  const { state, asking, boxes } = partner;
  if (state.applying || !isWriting(partner, event)) return;
  const { inputType } = event;
  if (inputType === 'historyUndo') asking.recorder.undo();
  else asking.recorder.disarmUndo();
  state.lastInputDelete = inputType.startsWith('delete');
  if (inputType === 'insertText') abortAheads(partner);
  const now = Date.now();
  const gap = now - state.lastInputAt;
  if (gap < ONE_RUN_MS) state.typingGap = 0.8 * state.typingGap + 0.2 * gap;
  state.lastInputAt = now;
  if (boxes.isShown()) boxes.settle('typed_past');
  const { ghost, offer } = state;
  if (!ghost) return;
  if (partner.ghost.typeThrough(event)) return;
  // Enter has told of its kinds already.
  countPassed(partner, ghost, offer !== null);
}

/** What the page itself writes for a key, such as a quotation mark, comes without a "beforeinput". */
function hearUnannounced(partner: Autocomplete): void {
  const { ghost } = partner.state;
  const now = ghost && typedIn(ghost.block);
  const data = now?.slice(ghost!.typed.length);
  if (!data || !straightQuotes(now!).startsWith(straightQuotes(ghost!.typed))) return;
  partner.ghost.typeThrough(new InputEvent('beforeinput', { inputType: 'insertText', data }));
}

function countPassed(partner: Autocomplete, ghost: GhostSuggestion, isOpen: boolean): void {
  const { state, hints } = partner;
  if (ghost.source === 'local') {
    if (ghost.word) state.rejected.add(ghost.word.toLowerCase());
    return;
  }
  if (Date.now() - ghost.at < SEEN_MS) return;
  if (isOpen) noteDeclined(partner, 'typed-past', ghost);
  state.ignoredInBlock.set(ghost.block, (state.ignoredInBlock.get(ghost.block) ?? 0) + 1);
  if (++state.ignoredStreak !== IGNORED_BEFORE_BACKOFF) return;
  state.backoffUntil = Date.now() + BACKOFF_MS;
  hints.offerOff();
}

function hearInput(partner: Autocomplete, event: InputEvent): void {
  const { state, hints } = partner;
  if (state.applying || !isWriting(partner, event)) return;
  state.inputSeq++;
  hearUnannounced(partner);
  hints.removeOffOffer();
  lookSoon(partner);
  const place = isOff(partner) ? null : caretPlace(partner);
  const node = place?.r.startContainer;
  const hasEnded =
    node instanceof Text &&
    SENTENCE_ENDED.test(node.data.slice(0, place!.r.startOffset)) &&
    !node.data.slice(place!.r.startOffset).trim();
  if (hasEnded) aheadNow(partner);
  const { ghost } = state;
  if (ghost?.text) {
    if (ghost.source !== 'local' || !surfaceLive(partner)) partner.ghost.redrawTyped();
    return;
  }
  if (ghost) partner.ghost.hide();
  if (hasEnded) learn(partner, splitAtCaret(place!.block, place!.r).before);
  const localShown = localSuggest(partner);
  surfaceLive(partner);
  if (state.ghost?.source === 'model') return;
  const ready = event.inputType === 'insertParagraph' && state.ahead.size > 0;
  schedule(partner, { localShown, ready });
}

function hearCaret(partner: Autocomplete): void {
  const { state, hints, boxes } = partner;
  if (state.applying) return;
  const { ghost } = state;
  if (ghost && !atSpot(ghost.block, ghost.typed)) partner.ghost.dismiss(false, 'caret');
  const boxesFor = boxes.isShown() && boxes.block();
  if (boxesFor && !atSpot(boxesFor)) boxes.settle('left', 'caret');
  if ((state.timer || state.inflight) && state.askedFor && !atSpot(state.askedFor)) cancel(partner);
  if (!state.ghost && !boxes.isShown() && !state.timer && !state.inflight) askOnEmptyLine(partner);
  hints.syncWait();
}

/** Once for each line: what is drawn beside an empty one moves the caret, too. */
function askOnEmptyLine(partner: Autocomplete): void {
  const { state, hints } = partner;
  if (!state.hasAi) return;
  const line = hints.emptyLineAtCaret();
  if (!line || (line === emptyLine && state.inputSeq === emptySeq)) return;
  emptyLine = line;
  emptySeq = state.inputSeq;
  state.lastInputDelete = false;
  schedule(partner);
}

let emptyLine: Element | null = null;
let emptySeq = -1;

/** Loads the words with the first input, and tells the writer of the page when the caret has come to another block. */
function lookSoon(partner: Autocomplete): void {
  const { state } = partner;
  if (isLooking) return;
  isLooking = true;
  setTimeout(() => {
    isLooking = false;
    if (isOff(partner)) return;
    const isFirst = !state.words;
    if (isFirst) void loadWords(partner);
    const place = caretPlace(partner);
    if (!place || (place.block === lookedAt && !isFirst)) return;
    lookedAt = place.block;
    learnBlockAbove(partner, place.block);
    if (!state.hasAi || Date.now() < state.backoffUntil) return;
    if (isFirst && !state.ctxPending) {
      const spot = here(partner);
      if (spot) void ensureContext(partner, spot);
    } else prefetchSection(partner);
  }, SOON_MS);
}

let isLooking = false;
let lookedAt: Element | null = null;

/** Fields and tools in the page have keys of their own. */
function isWriting({ host }: Autocomplete, { target }: Event): boolean {
  const editing = host.editingHost();
  return editing !== null && target instanceof Node && editing.contains(target);
}
