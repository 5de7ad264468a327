/** When to ask: once the person pauses, and not where they have just shown that they would rather write alone. */
import { inOpenTex } from '#shared/page/suggestion/open-tex.ts';
import { aheadFor, showAnswer } from './ask-ahead.ts';
import { caretPlace, here, isOff } from './caret-spot.ts';
import { isCovered } from './live-asks.ts';
import { ask } from './main-ask.ts';
import type { Autocomplete, CaretSpot } from './state.ts';

const LEAST_MS = 250;
const MOST_MS = 700;
/** Long enough for the caret to have arrived in a new line. */
const READY_MS = 20;
const LEFT_BEFORE_SLOWER = 2;

export interface ScheduleHow {
  afterTake?: boolean;
  /** A word is being completed, which the person may take first. */
  localShown?: boolean;
  /** The answer may be here already. */
  ready?: boolean;
}

export function schedule(partner: Autocomplete, how: ScheduleHow = {}): void {
  const { state } = partner;
  clearTimeout(state.timer);
  state.timer = 0;
  if (!state.hasAi || isOff(partner)) return;
  const place = caretPlace(partner);
  if (!place) return;
  state.askedFor = place.block;
  const pause = how.ready || how.afterTake ? READY_MS : pauseFor(partner, place.block, how.localShown);
  state.timer = window.setTimeout(() => {
    state.timer = 0;
    void due(partner, how);
  }, pause);
}

/** How long to wait after a key. */
export function pauseFor({ state }: Autocomplete, block: Element, localShown = false): number {
  const pause = Math.min(MOST_MS, Math.max(LEAST_MS, 1.5 * state.typingGap));
  const isSlower = (state.ignoredInBlock.get(block) ?? 0) >= LEFT_BEFORE_SLOWER;
  return (localShown ? MOST_MS : pause) * (isSlower ? 2 : 1);
}

async function due(partner: Autocomplete, { afterTake = false, ready = false }: ScheduleHow): Promise<void> {
  const { state } = partner;
  const spot = here(partner);
  if (!spot || !isWelcome(partner, spot, afterTake)) return;
  const known = afterTake ? state.afterTake.get(state.takenBefore ?? '') : aheadFor(partner, spot);
  if (known && (await showAnswer(partner, spot, known))) return;
  if (known || !(ready || afterTake)) {
    await ask(partner, { taken: afterTake });
    return;
  }
  // Nothing was there yet: the usual pause goes on.
  const seq = state.inputSeq;
  clearTimeout(state.timer);
  state.timer = window.setTimeout(
    () => {
      state.timer = 0;
      if (seq === state.inputSeq) void ask(partner, { taken: afterTake });
    },
    pauseFor(partner, spot.block),
  );
}

function isWelcome(partner: Autocomplete, spot: CaretSpot, afterTake: boolean): boolean {
  const { state, boxes } = partner;
  const now = Date.now();
  if (state.suppressed || (state.lastInputDelete && !afterTake)) return false;
  if (now < state.backoffUntil || (now < state.quietUntil && state.quietBlock === spot.block)) return false;
  if (state.ghost?.source === 'model' || boxes.isShown()) return false;
  if (inOpenTex(spot.before) || isCovered(partner)) return false;
  // An empty page gives nothing to go on with.
  return spot.cell !== undefined || spot.before.trim() !== '' || spot.entries.some(({ el }) => hasWords(el));
}

function hasWords(el: Element): boolean {
  return /[\p{L}\p{N}]/u.test(el.textContent);
}
