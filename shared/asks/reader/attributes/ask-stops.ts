import { askLocales } from '../../words/ask-locales.ts';
import { CLOSED_ASK } from '../../words/lexicons.ts';
import { genericStop, stopFold } from '../../words/stop-words.ts';
import { VI_ONLY } from '../ask-words.ts';

const REFUSES = (): boolean => false;

/**
 * Tells the stop words of an ask by the ask's own languages. English and Vietnamese have finer lists, so in their asks no
 * word passes. `fallback`: the languages of an ask that gives none away.
 */
export function askStops(ask: string, fallback: readonly string[] = []): (word: string) => boolean {
  if (VI_ONLY.test(ask) || fallback.includes('vi')) return REFUSES;
  const read = askLocales(ask);
  const locales = read.length > 0 ? read : fallback;
  if (locales.includes('en')) return REFUSES;
  const known = [...new Set(locales)].filter((locale) => CLOSED_ASK[locale]);
  if (known.length === 0) return REFUSES;
  const stops = genericStop(known);
  return (word) => stops.has(stopFold(word));
}
