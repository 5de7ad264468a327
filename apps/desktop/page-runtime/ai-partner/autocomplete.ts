/** Vyr's suggestions at the caret: one instance for a frame, made of its parts. */
import { installAsking } from './asking/install-asking.ts';
import { quietParts } from './asking/quiet-parts.ts';
import {
  type Autocomplete,
  type DocAutocompleteApi,
  type DocAutocompleteHost,
  newState,
} from './asking/state.ts';
import { installBoxes } from './boxes/install-boxes.ts';
import { installGhost } from './ghost/install-ghost.ts';
import { installHints } from './hints/install-hints.ts';

/**
 * Nothing is shown or asked at first, since `newState()` starts with `enabled` and `hasAi` false
 * until `configure` is called.
 */
export function initDocAutocomplete(host: DocAutocompleteHost): DocAutocompleteApi {
  const state = newState();
  const partner: Autocomplete = { host, state, ...quietParts() };
  installAsking(partner);
  installGhost(partner);
  installHints(partner);
  installBoxes(partner);
  return {
    placeElement: (el) => partner.ghost.placeElement(el),
    forceHere: (onText, signal, skip) => partner.asking.forceHere(onText, signal, skip),
    askHere: (instruction) => partner.asking.askHere(instruction),
    suggestElements: (...asked) => partner.asking.suggestElements(...asked),
    acceptShown: () => partner.ghost.acceptAll(),
    acceptShownReplacing: (prepare) => partner.ghost.acceptSuggestionReplacing(prepare),
    dismiss: () => partner.ghost.hide(),
    suppress(isOn) {
      state.suppressed = isOn;
      // While `ghostListener` is set, a forced ask is reading the suggestions, so the one on
      // screen stays.
      if (isOn && !state.ghostListener) partner.ghost.hide();
      partner.hints.syncWait();
    },
    configure({ enabled, hasAi }) {
      state.enabled = enabled;
      state.hasAi = hasAi;
      if (enabled) delete state.disabledReason;
      if (enabled) return;
      // Asks end before the ghost goes, so that a scheduled one does not bring up another.
      partner.asking.cancel();
      partner.ghost.hide();
    },
  };
}
