/** Boxes that Vyr offers on a slide after a heading. */
import type { Autocomplete } from '../asking/state.ts';

export function installBoxes(_partner: Autocomplete): void {}
