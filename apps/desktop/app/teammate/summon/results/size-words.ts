// How large files are, in the person's language.
import { toBcp47 } from '../../../core/words/locales.ts';

const UNITS = [
  [1e9, 'gigabyte'],
  [1e6, 'megabyte'],
  [1e3, 'kilobyte'],
  [1, 'byte'],
] as const;

/** "0.5 kB", "12 MB"; empty where nobody knows it. */
export function size(bytes: number | undefined, locale: string): string {
  if (!bytes) return '';
  const [each, unit] = UNITS.find(([least]) => bytes >= least && least > 1) ?? UNITS[2];
  return written(bytes / each, unit, 10, locale);
}

/** Finer than `size`: "150 MB", "15.2 MB", "999 byte". */
export function sizeWords(bytes: number, locale: string): string {
  const [each, unit] = UNITS.find(([least]) => bytes >= least) ?? UNITS[3];
  return written(bytes / each, unit, 100, locale);
}

/** From `whole` on there are no fractions. */
function written(value: number, unit: string, whole: number, locale: string): string {
  const maximumFractionDigits = value < whole ? 1 : 0;
  try {
    const style = { style: 'unit', unit, unitDisplay: 'short', maximumFractionDigits } as const;
    return new Intl.NumberFormat(toBcp47(locale), style).format(value);
  } catch {
    return String(Math.round(value));
  }
}
