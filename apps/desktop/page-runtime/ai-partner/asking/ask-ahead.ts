/**
 * Asks before the person is there: for the next block while they finish one, and for what follows the suggestion on screen.
 * What has come by then is shown at once.
 */
import { type DocAutocompleteRequest, WRITER_ROUTES } from '#shared/page/making/writer-ask.ts';
import { frameLog } from '../../core/frame/frame-log.ts';
import { asksThisComputer } from '../ai-connection.ts';
import { joinEntries, type PageEntry } from '../reading/page-entries.ts';
import { post } from './ai-fetch.ts';
import { beforeFor, lastWritten } from './before-text.ts';
import { here, isOff } from './caret-spot.ts';
import { ensureContext } from './context-record.ts';
import { declinedAt } from './outcomes.ts';
import { readWhole } from './read-reply.ts';
import { nextText, requestFor } from './request.ts';
import type { AheadEntry, Autocomplete, AutocompleteContext, CaretSpot, LiveAsk } from './state.ts';

/**
 * Within this time the same question isn't asked again, and its answer may still be shown.
 */
export const AHEAD_MS = 60_000;
const MOST_AHEAD = 12;
const MOST_AFTER_TAKE = 8;
/**
 * Closing quotes, brackets and spaces may follow the mark: `He said "no." ` has ended, `He said`
 * hasn't.
 */
const SENTENCE_ENDED = /[.!?…。！？]["'”’)\]]*\s*$/;
const SOON_MS = 30;

/** Asks for the block after the caret's. This computer's own model does one thing at a time. */
export function aheadNow(partner: Autocomplete): void {
  const { state } = partner;
  if (!state.hasAi || isOff(partner)) return;
  setTimeout(async () => {
    // The model is busy, so the wish is only noted; `askOnwards` takes it up once nothing is in
    // flight.
    if (state.inflight && asksThisComputer()) {
      state.aheadWanted = true;
      return;
    }
    const spot = here(partner);
    // Getting the context can take a while. If the person has typed by then, the number differs
    // and the spot is outdated, so nothing is asked.
    const seq = state.inputSeq;
    if (!spot || !endsBlock(spot)) return;
    const ctx = await ensureContext(partner, spot);
    if (ctx && seq === state.inputSeq) askAhead(partner, spot, ctx, nextText(spot), declinedAt(partner, spot));
  }, SOON_MS);
}

export function askAhead(
  partner: Autocomplete,
  spot: CaretSpot,
  ctx: AutocompleteContext,
  next: string,
  declined: NonNullable<DocAutocompleteRequest['declined']>,
): void {
  if (!endsBlock(spot)) return;
  const { ahead } = partner.state;
  // The question is put as though the caret already stood in the next block, so the one being
  // finished counts as written.
  const before = blocksBefore(spot.entries, spot.idx + 1);
  // With the caret in block 4 the key starts with 5. Once the person is in the empty block 5,
  // `aheadFor` builds the same key from there.
  const key = aheadKey(before, next, spot.idx + 1);
  // A key that was never asked counts as infinitely old and passes.
  if (Date.now() - (ahead.get(key)?.at ?? Number.NEGATIVE_INFINITY) < AHEAD_MS) return;
  const body: DocAutocompleteRequest = {
    contextId: ctx.id,
    before,
    after: '',
    ...(next && { next }),
    ...(declined.length > 0 && { declined }),
  };
  const ctl = new AbortController();
  const reply = post(partner, WRITER_ROUTES.stream, body, { signal: ctl.signal, ahead: true });
  const entry: AheadEntry = { at: Date.now(), ctl, p: answerOf(reply, ['expired']) };
  // From now on there is nothing to abort, and `abortAheads` leaves the finished answer in place.
  void entry.p!.then(() => {
    entry.ctl = null;
  });
  keep(ahead, key, entry, MOST_AHEAD);
  frameLog.debug('[doc-ac] ahead: asked for the next block');
}

/** Somebody who types on writes that block themselves. */
export function abortAheads({ state }: Autocomplete): boolean {
  // Tells whether a request was still running. Answers that have come stay, as they may still fit.
  let found = false;
  for (const [key, { ctl }] of state.ahead) {
    if (!ctl) continue;
    ctl.abort();
    state.ahead.delete(key);
    found = true;
  }
  return found;
}

export function askAfterTake(partner: Autocomplete, key: string, body: DocAutocompleteRequest): void {
  const { afterTake } = partner.state;
  // No age is looked at here: an entry holds until newer ones push it out.
  if (afterTake.has(key)) return;
  const reply = post(partner, WRITER_ROUTES.stream, body, { ahead: true });
  // Without a controller, so neither typing on nor making room stops this request. An answer with
  // the reason `lookup` is no use here, while `askAhead` accepts it.
  keep(
    afterTake,
    key,
    { at: Date.now(), ctl: null, p: answerOf(reply, ['expired', 'lookup']) },
    MOST_AFTER_TAKE,
  );
  frameLog.debug('[doc-ac] after-take: asked for what follows the suggestion on screen');
}

/** What to ask while a whole suggestion waits to be taken. */
export async function askOnwards(
  partner: Autocomplete,
  live: LiveAsk,
  spot: CaretSpot,
  ctx: AutocompleteContext,
): Promise<void> {
  const { state } = partner;
  // A suggestion with a line that starts with `:::` or `|` isn't plain words, and nothing is asked
  // to follow it.
  const isWords = live.mode !== 'word' && !/(?:^|\n)\s*(?::::|\|)/.test(live.text);
  const goesOn = isWords && spot.surface !== 'deck' && !spot.cell;
  if (goesOn && state.ghost?.live === live) {
    // The text as it will be once the suggestion is taken: `The cat` and ` sat.` give `The cat
    // sat.`
    const key = live.before + live.text;
    const { contextId, next, declined } = requestFor(partner, spot, ctx);
    askAfterTake(partner, key, {
      contextId,
      before: key,
      after: '',
      taken: true,
      ...(next && { next }),
      ...(declined && { declined }),
    });
    // The computer's own model does one thing at a time, so this answer is awaited before the next
    // block is asked for below.
    if (asksThisComputer()) await state.afterTake.get(key)?.p;
  }
  if (!state.aheadWanted || state.inflight) return;
  // Cleared first, as `aheadNow` may set it again when the model is busy.
  state.aheadWanted = false;
  aheadNow(partner);
}

/** What was asked ahead for the empty block that the caret is in now. */
export function aheadFor({ state }: Autocomplete, spot: CaretSpot): AheadEntry | undefined {
  if (spot.surface === 'deck' || spot.idx < 0 || spot.before.trim() || spot.after.trim()) return undefined;
  const entry = state.ahead.get(aheadKey(blocksBefore(spot.entries, spot.idx), nextText(spot), spot.idx));
  // The answer may still be on its way; `showAnswer` waits for it.
  return entry && Date.now() - entry.at < AHEAD_MS ? entry : undefined;
}

/** Shows what was asked ahead, when it has come and the person is still there. */
export async function showAnswer(partner: Autocomplete, spot: CaretSpot, entry: AheadEntry): Promise<boolean> {
  const { state, asking, ghost } = partner;
  const seq = state.inputSeq;
  const answer = await entry.p;
  // True although nothing is shown: there has been new input, and this answer belongs to what was
  // there before.
  if (seq !== state.inputSeq) return true;
  // In an empty block, line breaks at the start would only push the words down: `\n\nThen` becomes
  // `Then`. After words they stay.
  const text = spot.before.trim() ? answer?.text : answer?.text.replace(/^\n+/, '');
  if (!text?.trim() || !asking.atSpot(spot.block, spot.before)) return false;
  const meta = { askedAt: entry.at };
  return ghost.show({ block: spot.block, before: beforeFor(spot), text, mode: answer!.mode, meta });
}

function endsBlock({ entries, idx, surface, before, after }: CaretSpot): boolean {
  // There is no entry where the caret is in none of the listed blocks.
  const entry = entries[idx];
  if (!entry || surface === 'deck' || after.trim() || !SENTENCE_ENDED.test(before)) return false;
  return !entry.list && !entry.heading && !entry.quote && !/^!?> /.test(entry.line);
}

function blocksBefore(entries: readonly PageEntry[], end: number): string {
  // The blank line at the end tells that a new block starts here.
  return `${joinEntries(lastWritten(entries, end))}\n\n`;
}

function aheadKey(before: string, next: string, following: number): string {
  return `${following}|${next}|${before}`;
}

async function answerOf(reply: Promise<Response>, useless: readonly string[]): AheadEntry['p'] {
  const last = await readWhole(reply);
  // An answer that rewrites what is there can't serve as a continuation.
  if (!last || last.rewrite || useless.includes(last.reason ?? '')) return null;
  return { text: last.suggestion ?? '', mode: last.mode ?? '' };
}

/** The one that was put there first makes room. */
function keep(cache: Map<string, AheadEntry>, key: string, entry: AheadEntry, most: number): void {
  // Setting a key that is there would leave it at its old place in the map; deleted first, it
  // moves to the end and counts as the newest.
  cache.delete(key);
  cache.set(key, entry);
  while (cache.size > most) {
    const [first] = cache.keys();
    // Nobody could find the answer any more, so a request that is still running is stopped.
    cache.get(first!)!.ctl?.abort();
    cache.delete(first!);
  }
}
