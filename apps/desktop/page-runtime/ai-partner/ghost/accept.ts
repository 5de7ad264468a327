/** Takes the suggestion on screen, or its next word, and places elements at the caret. Each is one undo step. */
import { plainOf, type SuggestionLine } from '#shared/page/suggestion/lines.ts';
import { splitSuggestion } from '#shared/page/suggestion/split-suggestion.ts';
import { restMarkdown } from '#shared/page/suggestion/to-markdown.ts';
import { frameLog } from '../../core/frame/frame-log.ts';
import type { Autocomplete, GhostSuggestion } from '../asking/state.ts';
import { BOX, SLIDE } from '../boxes/geometry.ts';
import { drawGhost } from './draw.ts';
import { noteHintSeen } from './key-hints.ts';
import { asOneStep, blockAtCaret, closeSpaceBefore, landLines } from './landing.ts';
import { settleOffer } from './offers.ts';
import { acceptReplacing, acceptRewrite } from './replacing.ts';
import { linesOf } from './shown-lines.ts';
import { boxFor, landOnSlide } from './slide-blocks.ts';

/**
 * Takes the whole suggestion. The lines are read while the ghost is still up, then it is settled
 * and hidden, and only then do the lines land as one step.
 */
export function acceptAll(partner: Autocomplete): void {
  const { state, asking } = partner;
  const { ghost } = state;
  if (!ghost || acceptInstead(partner, ghost)) return;
  const lines = linesOf(ghost);
  taken(partner, ghost, lines);
  let cards: HTMLElement[] = [];
  asOneStep(partner, () => {
    closeSpaceBefore(lines);
    cards = landLines(partner, lines, ghost);
  });
  // A card was put in, so it is opened and no further suggestion is asked for.
  if (state.insertedCard) {
    openCards(partner, cards);
    return;
  }
  if (ghost.source === 'local') {
    asking.forgetTaken();
    // After a local suggestion the next local one is tried at once, and a question is scheduled
    // only if there is none.
    if (!asking.localSuggest()) asking.schedule({ afterTake: true });
  } else {
    asking.markTaken(lines, ghost);
    asking.schedule({ afterTake: true });
  }
  asking.aheadNow();
}

/** The rest stays on screen under the same offer. */
export function acceptWord(partner: Autocomplete): void {
  const { state, asking } = partner;
  const { ghost, offer } = state;
  if (!ghost || acceptInstead(partner, ghost)) return;
  const lines = linesOf(ghost);
  // Leading space belongs to the word: from " more text" this takes " more", 5 characters, and
  // leaves " text".
  const word = /^\s*\S+/.exec(plainOf(lines))?.[0];
  // Nothing but white space is left, so there is no word to split off.
  if (!word) {
    acceptAll(partner);
    return;
  }
  const { head, rest } = splitSuggestion(lines, word.length);
  if (ghost.source === 'local') asking.recorder.localAccepted();
  else if (offer) asking.recorder.settle(offer, 'accepted_word', { chars: word.length });
  // It stays open for the rest.
  state.offer = null;
  partner.ghost.hide();
  let cards: HTMLElement[] = [];
  asOneStep(partner, () => {
    closeSpaceBefore(head);
    // Only the head lands; the rest is shown again from the new caret further down.
    cards = landLines(partner, head, ghost);
  });
  openCards(partner, cards);
  state.ignoredStreak = 0;
  const text = restMarkdown(rest);
  // That was the last word, so there is nothing to show again.
  if (!text.trim()) return;
  const { live, mode, before } = ghost;
  const block = blockAtCaret(partner, ghost.block);
  const meta = offer ? { carry: offer } : {};
  // The text before the caret now includes the word taken, and the offer travels along as carry,
  // so later words count towards it. If the rest cannot be shown, nothing is drawn.
  if (!partner.ghost.show({ block, before: before + word, text, mode, meta, ...(live ? { live } : {}) }))
    return;
  state.typedSinceShow = true;
  drawGhost(partner);
}

/**
 * Runs the caller's change and lands the suggestion in the same undo step. Answers false, with
 * nothing touched, if there is no suggestion or it is a rewrite.
 */
export function acceptSuggestionReplacing(partner: Autocomplete, prepare: () => void): boolean {
  const { ghost } = partner.state;
  if (!ghost || ghost.rewrite) return false;
  const lines = linesOf(ghost);
  taken(partner, ghost, lines);
  let cards: HTMLElement[] = [];
  asOneStep(partner, () => {
    // A failing preparation is logged and goes no further: by now the suggestion is settled as
    // accepted, so its lines still land.
    try {
      prepare();
    } catch (error) {
      frameLog.debug('[doc-ac] accept: prep failed', String(error).slice(0, 80));
    }
    cards = landLines(partner, lines, ghost);
  });
  openCards(partner, cards);
  partner.asking.schedule({ afterTake: true });
  return true;
}

/** Makes the boxes that are offered on a slide part of it. */
export function acceptBoxes({ state, boxes }: Autocomplete): void {
  boxes.accept();
  noteHintSeen();
  state.ignoredStreak = 0;
}

/** Answers whether the element is in the page now. */
export function placeElement(partner: Autocomplete, el: HTMLElement): boolean {
  const { host, state } = partner;
  const editing = host.editingHost();
  const surface = editing && host.surfaceOf(editing);
  const node = getSelection()?.anchorNode;
  // The caret must be inside the element being edited, as the landing works from it. Every refusal
  // comes before the undo step begins, so false leaves the page unchanged.
  if (!editing || !surface || !node || !editing.contains(node)) return false;
  if (surface === 'deck' && !editing.closest(SLIDE)) return false;
  asOneStep(partner, () => {
    const block = blockAtCaret(partner, editing);
    const slide = surface === 'deck' ? block.closest<HTMLElement>(SLIDE) : null;
    // On a slide the element gets a box of its own instead of going in among the lines of the
    // caret's box.
    if (slide) {
      landOnSlide(partner, boxFor(el, slide, block.closest<HTMLElement>(BOX)), slide);
      return;
    }
    // When the block is the whole editing host, the caret stays where it is, since its end would
    // be the end of the document.
    if (block !== editing) leaveSentence(block);
    // landLines takes lines, so the element travels as a special line whose maker hands back the
    // element itself.
    const line: SuggestionLine = {
      kind: 'special',
      runs: [{ text: '·' }],
      special: { kind: 'element', attrs: {} },
    };
    landLines(partner, [line], { block, surface, make: () => el });
  });
  // Set back so that a later acceptAll does not take this element for a card of its own.
  state.insertedCard = false;
  return el.isConnected;
}

/**
 * Handles suggestions that change existing text, with a rewrite going before a replacement. True
 * means the work is done and the caller must stop.
 */
function acceptInstead(partner: Autocomplete, ghost: GhostSuggestion): boolean {
  if (ghost.rewrite) acceptRewrite(partner, ghost);
  else if (ghost.replaces) acceptReplacing(partner, ghost);
  return Boolean(ghost.rewrite || ghost.replaces);
}

/**
 * Does the bookkeeping for a suggestion taken in full. Local ones are merely counted, while others
 * report their kinds and settle their offer with the number of characters. The ghost is hidden
 * after that.
 */
function taken(partner: Autocomplete, ghost: GhostSuggestion, lines: readonly SuggestionLine[]): void {
  const { state, asking } = partner;
  if (ghost.source === 'local') asking.recorder.localAccepted();
  else {
    asking.reportOutcome(asking.offeredKinds(ghost.text), 'accepted');
    settleOffer(partner, 'accepted', { chars: plainOf(lines).length });
  }
  partner.ghost.hide();
  noteHintSeen();
  state.ignoredStreak = 0;
}

/** Taking an element is asking for it. */
function openCards({ host }: Autocomplete, cards: readonly HTMLElement[]): void {
  for (const card of cards) host.openPending?.(card);
}

/** An element never parts a sentence: it stands behind the whole block. */
function leaveSentence(block: HTMLElement): void {
  const selection = getSelection()!;
  // Selecting the block's content and collapsing to its end puts the caret behind the last word.
  // The selection exists, because placeElement has already found a node in it.
  selection.selectAllChildren(block);
  selection.collapseToEnd();
}
