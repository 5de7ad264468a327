// How the console's own words are written for people.
import { SIGNAL_ORDER, type Signal } from '#shared/service/growth/kelvora.ts';

/** "Paid pilot" for "PAID_PILOT"; empty for none. Every word of the records reads well like this. */
export function labelOf(word: string | null | undefined): string {
  const text = (word ?? '').toLowerCase().replaceAll('_', ' ');
  return text.charAt(0).toUpperCase() + text.slice(1);
}

/** From 1 to 6. What nobody knows anything of stands on the first. */
export function rungOf(signal: Signal | null | undefined): number {
  return SIGNAL_ORDER.indexOf(signal ?? 'UNKNOWN') + 1;
}
