/** Shows a suggestion at the caret, and lands it. */
import type { Autocomplete } from '../asking/state.ts';

export function installGhost(_partner: Autocomplete): void {}
