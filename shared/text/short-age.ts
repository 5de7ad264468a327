/**
 * How an age is written where there is little room. Months are shortened in English only: in several other languages they would be
 * an "m", which reads as metres or as minutes.
 */
export function shortAgeStyle(unit: Intl.RelativeTimeFormatUnit, language: string): 'short' | 'long' {
  return unit === 'month' && !/^en\b/i.test(language) ? 'long' : 'short';
}
