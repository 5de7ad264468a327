import { formatNumber } from '../../../core/words/figures.ts';

/** In English where the platform doesn't know the language. */
export function tileNumber(value: number, locale: string): string {
  try {
    return formatNumber(value, locale);
  } catch {
    return formatNumber(value, 'en');
  }
}
