/** Decides when the autocomplete asks and what it asks, and learns from the page. */
import type { Autocomplete } from './state.ts';

export function installAsking(_partner: Autocomplete): void {}
