/** What stands beside the ghost: the hint of an empty line, the ask box, the offer to pause. */
import type { Autocomplete } from '../asking/state.ts';

export function installHints(_partner: Autocomplete): void {}
