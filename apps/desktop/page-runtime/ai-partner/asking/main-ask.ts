/** Asks the writer at the caret, and shows what comes while it comes. */
import { AiUnavailableError } from '#shared/device-ai/ai-unavailable.ts';
import { type DocAutocompleteReply, WRITER_ROUTES } from '#shared/page/making/writer-ask.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { asksThisComputer } from '../ai-connection.ts';
import { canBoxesFollow } from './after-heading.ts';
import { post } from './ai-fetch.ts';
import { abortAheads, askOnwards } from './ask-ahead.ts';
import { atSpot, here, spotAtCaret, spotOf } from './caret-spot.ts';
import { ensureContext } from './context-record.ts';
import { addLive, cancel, dropLive, surfaceLive } from './live-asks.ts';
import { readEvents } from './read-reply.ts';
import { type AskHow, requestFor } from './request.ts';
import type { Asking, Autocomplete, AutocompleteContext, CaretSpot, LiveAsk } from './state.ts';

/** "left": the person has gone on, or knows already why nothing comes. */
type Ended = 'shown' | 'nothing' | 'left';

/**
 * Makes this the one main ask in flight: finds the caret, gets the page's context, then leaves
 * request and display to answerAt. A newer ask or cancel aborts its controller, which is looked at
 * after each wait.
 */
export async function ask(partner: Autocomplete, how: AskHow = {}): Promise<Ended> {
  const { state } = partner;
  // Run again after the context has come, so the same rules decide where the caret may be both
  // times. Skipped letters or an instruction loosen them.
  const find = () => (how.instruction ? spotAtCaret(partner, true) : here(partner, Boolean(how.skip)));
  let spot = find();
  if (!spot || !state.hasAi) return 'left';
  state.inflight?.abort();
  const ctl = new AbortController();
  state.inflight = ctl;
  state.askedFor = spot.block;
  if (asksThisComputer() && abortAheads(partner)) state.aheadWanted = true;
  // Does nothing unless an answer leaves a live suggestion, so the end can call it without asking.
  let next = async () => {};
  try {
    // The second round is only for a context that the writer calls expired; any other outcome
    // returns in the first.
    for (let tries = 0; tries < 2; tries++) {
      const ctx = await ensureContext(partner, spot);
      if (ctl.signal.aborted) return 'left';
      if (!ctx) return 'nothing';
      // The person may have typed on meanwhile.
      const now = find();
      // The same block is enough. Its text may have grown, so the request is made from the new
      // spot and not from the one found at the start.
      if (now?.block !== spot.block) return 'left';
      spot = now;
      const { reason, live } = await answerAt(partner, spot, ctx, ctl, how);
      if (reason !== 'expired') {
        const at = spot;
        // Only prepared here. It starts once this ask has cleared state.inflight.
        if (live) next = () => askOnwards(partner, live, at, ctx);
        return reason ? 'nothing' : 'shown';
      }
      // The context just used is dropped before ensureContext is called again, or the second try
      // could send the same expired id.
      state.ctx = null;
    }
    return 'nothing';
  } catch (error) {
    const isTold = error instanceof AiUnavailableError && error.reason !== 'offline';
    return ctl.signal.aborted || isTold ? 'left' : 'nothing';
  } finally {
    // After a newer ask or a cancel, state.inflight is no longer this controller. Clearing it then
    // would take the newer ask's place away, and going onwards would follow an answer that was
    // given up.
    if (state.inflight === ctl) {
      state.inflight = null;
      state.askedFor = null;
      void next();
    }
  }
}

/**
 * Asks on demand and passes text on through state.ghostListener, which is set only while the ask
 * runs. The caller's signal ends it early.
 */
export const forceHere = async (
  partner: Autocomplete,
  ...[onText, signal, skip = 0]: Parameters<Asking['forceHere']>
): Promise<void> => {
  const { state } = partner;
  if (!state.enabled || !state.hasAi || signal.aborted || !here(partner, skip > 0)) return;
  prepareForced(partner);
  state.ghostListener = onText;
  const drop = () => {
    // A later call may have put its own listener here, which must stay.
    if (state.ghostListener === onText) state.ghostListener = null;
  };
  const giveUp = () => {
    drop();
    cancel(partner);
  };
  signal.addEventListener('abort', giveUp, { once: true });
  await ask(partner, { forced: true, skip });
  // Without this, an abort after the end would still run giveUp and cancel asks that have nothing
  // to do with this one.
  signal.removeEventListener('abort', giveUp);
  drop();
};

/** Who says what to write is told also when nothing comes of it. */
export async function askHere(partner: Autocomplete, instruction: string): Promise<void> {
  const { state, hints, host } = partner;
  const wish = instruction.trim();
  if (!wish) return;
  // Its line may be gone by now.
  state.unanswered = wish;
  // With no AI or no caret it stops here, and the wish stays in state.unanswered.
  const spot = state.hasAi ? spotAtCaret(partner, true) : null;
  if (!spot) return;
  prepareForced(partner);
  partner.ghost.hide();
  hints.showWorking(spot.block);
  const ended = await ask(partner, { forced: true, instruction: wish });
  hints.removeWorking();
  // A wish that was left or got nothing is kept.
  if (ended === 'shown') state.unanswered = '';
  if (ended === 'nothing') host.toast(tr('toolDialogs.autocomplete.noAnswer'));
}

/**
 * Streams suggestions for one kind of element to onText. It stays out of state.inflight and
 * state.live, so cancel doesn't end it; only the caller's signal does.
 */
export async function suggestElements(
  partner: Autocomplete,
  ...[element, onText, signal, place]: Parameters<Asking['suggestElements']>
): Promise<void> {
  const { state } = partner;
  if (!state.hasAi) return;
  const spot = place ? spotOf(partner, place) : spotAtCaret(partner, true);
  if (!spot) return;
  for (let tries = 0; tries < 2; tries++) {
    const ctx = await ensureContext(partner, spot);
    if (!ctx || signal.aborted) return;
    const request = requestFor(partner, spot, ctx);
    // "See /tab" becomes "See ", while "and/or" stays whole, because the sign must stand at the
    // start or after a space.
    const before = request.before!.replace(TRIGGER, '');
    let reason: DocAutocompleteReply['reason'];
    try {
      const answer = await post(partner, WRITER_ROUTES.stream, { ...request, before, element }, { signal });
      await readEvents(answer, (event) => {
        const text = event.done ? event.suggestion : event.text;
        reason = event.reason;
        if (text && !signal.aborted) onText(text);
      });
    } catch {
      return;
    }
    if (reason !== 'expired') return;
    state.ctx = null;
  }
}

/** What opened the menu, with the words that were typed to search it. */
const TRIGGER = /(?<![^\s])[/@][^/@\n]{0,60}$/;

/**
 * Has to run before ask, since cancel aborts whatever is in flight and empties state.live.
 */
function prepareForced(partner: Autocomplete): void {
  const { state } = partner;
  cancel(partner);
  state.quietUntil = 0;
  state.lastInputDelete = false;
}

interface Answered {
  /** Why there is nothing to show. */
  reason?: DocAutocompleteReply['reason'];
  live?: LiveAsk;
}

/**
 * The reply goes one of three ways: to the boxes, to the ghost as a rewrite, or into a live
 * suggestion that surfaceLive shows while it grows.
 */
async function answerAt(
  partner: Autocomplete,
  spot: CaretSpot,
  ctx: AutocompleteContext,
  ctl: AbortController,
  how: AskHow,
): Promise<Answered> {
  const { signal } = ctl;
  const { forced = false, instruction, skip = 0 } = how;
  const request = requestFor(partner, spot, ctx, how);
  const askedAt = Date.now();
  // With skip 3, "Plan /ta" counts as "Plan ". Zero is handled apart, because slice(0, -0) would
  // give an empty text.
  const typed = skip ? spot.before.slice(0, -skip) : spot.before;
  const meta = {
    askedAt,
    ...(forced && { forced }),
    ...(instruction && { asked: true }),
    ...(request.next && !typed.trim() && { gapAsk: true }),
  };
  const boxes = !forced && canBoxesFollow(spot) ? partner.boxes.boxesFor(spot) : null;
  if (boxes) {
    // Stands if the stream stops before its ending event, so that a cut reply doesn't pass for a
    // shown one.
    let reason: Answered['reason'] = 'empty';
    const answer = await post(partner, WRITER_ROUTES.stream, { ...request, boxes }, { signal });
    await readEvents(answer, (event) => {
      const text = event.done ? event.suggestion : event.text;
      if (event.done) reason = text ? undefined : (event.reason ?? 'empty');
      if (text && atSpot(spot.block, spot.before)) partner.boxes.showReply(spot, text, meta);
    });
    return reason ? { reason } : {};
  }

  // Holds two texts: before is what the writer was sent, typed is the block's own text at that
  // time. surfaceLive measures what was typed since by the length of typed and adds it to before.
  const live: LiveAsk = {
    block: spot.block,
    before: request.before!,
    typed: spot.before,
    fresh: !typed.trim(),
    text: '',
    mode: '',
    done: false,
    at: askedAt,
    ctl,
    meta,
  };
  // Registered before the request goes out, so that isCovered can count it and cancel can end it.
  // The oldest is aborted if there are now too many.
  addLive(partner, live);
  let last: DocAutocompleteReply = { reason: 'error' };
  try {
    const answer = await post(partner, WRITER_ROUTES.stream, request, { signal });
    await readEvents(answer, (event) => {
      if (event.done) last = event;
      else if (event.text) {
        // Each text replaces the one before it, so an event has to carry all of the suggestion so
        // far.
        Object.assign(live, { text: event.text, mode: event.mode ?? '' });
        surfaceLive(partner);
      }
    });
  } catch (error) {
    dropLive(partner, live);
    throw error;
  }
  const { suggestion = '', mode = '', reason, rewrite, block } = last;
  if (rewrite && suggestion) {
    // A rewrite goes straight to the ghost, so surfaceLive must no longer find this entry and show
    // its text as a continuation.
    forget(partner, live);
    if (!atSpot(spot.block, spot.before)) return {};
    const shown = { block: spot.block, before: request.before!, text: suggestion, mode, rewrite, meta };
    return partner.ghost.show(shown) ? {} : { reason: 'empty' };
  }
  // An element never goes on in a line of text.
  const text = block && !live.fresh ? `\n${suggestion}` : suggestion;
  Object.assign(live, { text, mode, done: true });
  if (!suggestion) {
    forget(partner, live);
    // Part of the text may be on screen already although the ending event brings no suggestion.
    if (partner.state.ghost?.live === live) partner.ghost.hide();
    return { reason: reason ?? 'empty' };
  }
  surfaceLive(partner);
  return { live };
}

/** Without ending the request, which has ended by itself. */
function forget({ state }: Autocomplete, live: LiveAsk): void {
  state.live = state.live.filter((other) => other !== live);
}
