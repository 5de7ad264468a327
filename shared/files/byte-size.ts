// A file's size as people read it: "512 B", "1.5 KB", "12 MB". Lists are content with whole kilobytes; where one file stands
// alone, more is said.

export interface SizeLook {
  /** Whether the figure has a decimal place. */
  hasDecimal(figure: number, unit: SizeUnit): boolean;
  /** What is larger stays in this unit. */
  largest: SizeUnit;
}

export type SizeUnit = (typeof UNITS)[number];
const UNITS = ['KB', 'MB', 'GB', 'TB'] as const;

/** Only what isn't whole, below ten of a unit: "1 KB", "1.5 KB", "11 KB". */
export const FULL_SIZE: SizeLook = {
  largest: 'TB',
  hasDecimal: (figure) => figure < 10 && !Number.isInteger(figure),
};

/** Two digits that count: "1.0 KB", "1.5 MB", "12 MB". */
export const SHORT_SIZE: SizeLook = { largest: 'GB', hasDecimal: (figure) => figure < 10 };

/** Whole kilobytes, megabytes from ten on whole: "2 KB", "1.5 MB", "12 MB", "3.0 GB". */
export const ROUND_SIZE: SizeLook = {
  largest: 'GB',
  hasDecimal: (figure, unit) => unit === 'GB' || (unit === 'MB' && figure < 10),
};

/** "—" for what isn't known. `locale` says how figures are written: "1,5 KB" in German. */
export function byteSize(
  bytes: number | null | undefined,
  { hasDecimal, largest }: SizeLook,
  locale = 'en',
): string {
  if (typeof bytes !== 'number' || !Number.isFinite(bytes)) return '—';
  if (bytes < 1024) return `${written(bytes, 0, locale)} B`;
  let figure = bytes / 1024;
  let unit: SizeUnit = 'KB';
  for (const next of UNITS.slice(1, UNITS.indexOf(largest) + 1)) {
    if (figure < 1024) break;
    figure /= 1024;
    unit = next;
  }
  return `${written(figure, hasDecimal(figure, unit) ? 1 : 0, locale)} ${unit}`;
}

function written(figure: number, digits: number, locale: string): string {
  const text = figure.toFixed(digits);
  if (locale === 'en') return text;
  return Number(text).toLocaleString(locale, { minimumFractionDigits: digits, useGrouping: false });
}
