// A few words of a text, for places that have room for no more.
import { wordsOf } from './fit-text.ts';

/** Ends with a sentence where one ends late enough, else with "…". */
export function clamp(text: string | null | undefined, count = 20): string {
  const whole = (text ?? '').trim();
  const words = wordsOf(whole);
  if (words.length <= count) return whole;
  const first = words.slice(0, count).join(' ');
  const stop = first.lastIndexOf('. ');
  return stop > 40 ? first.slice(0, stop + 1) : `${first.replace(/[,;:—-]$/, '')}…`;
}
