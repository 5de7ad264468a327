/** Decides when the autocomplete asks and what it asks, and learns from the page. */
import { postToHost } from '../../core/frame/host-link.ts';
import { aiFetch } from './ai-fetch.ts';
import { aheadNow } from './ask-ahead.ts';
import { atSpot, here, isPaused } from './caret-spot.ts';
import { installInputListeners } from './input-listeners.ts';
import { cancel, surfaceLive } from './live-asks.ts';
import { localSuggest } from './local-words.ts';
import { askHere, forceHere, suggestElements } from './main-ask.ts';
import { noteDeclined, offeredKinds, reportOutcome } from './outcomes.ts';
import { createRecorder } from './recorder.ts';
import { schedule } from './scheduler.ts';
import type { Autocomplete } from './state.ts';

/**
 * Puts a new object in partner.asking whose methods carry the partner along, so callers pass only
 * what varies from call to call. One partner.asking has to be there already, since its recorder is
 * read while the new object is built.
 */
export function installAsking(partner: Autocomplete): void {
  const { state, host } = partner;
  partner.asking = {
    here: (anywhere) => here(partner, anywhere),
    atSpot,
    schedule: (how) => schedule(partner, how),
    cancel: () => cancel(partner),
    paused: () => isPaused(host.pagePath()),
    // Keeps the whole text up to the end of what was taken: "Hel" with "lo" taken leaves "Hello".
    markTaken(_lines, { before, text }) {
      state.takenBefore = before + text;
    },
    forgetTaken() {
      state.takenBefore = null;
    },
    aheadNow: () => aheadNow(partner),
    surfaceLive: () => surfaceLive(partner),
    localSuggest: () => localSuggest(partner),
    reportOutcome: (kinds, outcome) => reportOutcome(partner, kinds, outcome),
    noteDeclined: (how) => noteDeclined(partner, how),
    offeredKinds,
    aiFetch: (url, options) => aiFetch(partner, url, options),
    recorder: partner.asking.recorder,
    forceHere: (onText, signal, skip) => forceHere(partner, onText, signal, skip),
    askHere: (instruction) => askHere(partner, instruction),
    suggestElements: (...asked) => suggestElements(partner, ...asked),
  };
  // createRecorder picks asking out of the partner when it is called and later asks it for
  // offeredKinds, so the new object must be in place first.
  partner.asking.recorder = createRecorder(partner, (event) => postToHost('editor-ai:event', event));
  // Comes last, so that the listeners find asking and its recorder complete.
  installInputListeners(partner);
}
