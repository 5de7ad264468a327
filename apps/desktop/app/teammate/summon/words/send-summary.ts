// The files that are about to be sent: which of them go, and what they are together.
import type { FindRow } from '#shared/asks/records/find-row.ts';
import { toBcp47 } from '../../../core/words/locales.ts';
import { type FileNoun, mediaGroup, nounOf } from './file-noun.ts';

export interface SendSelection {
  /** In the order of the list. */
  picked: readonly string[];
  /** Taken out by the person. */
  leftOut: readonly string[];
}

export interface SendSummary {
  count: number;
  bytes: number;
  leftOut: number;
  noun: FileNoun | 'screenshots';
  /** When the oldest and the newest were changed. */
  from: string | null;
  to: string | null;
}

/** Puts one of the files in, or takes it out. `order`: the refs of the list. */
export function review(
  selection: SendSelection,
  ref: string,
  include: boolean,
  order: readonly string[],
): SendSelection {
  const { picked, leftOut } = selection;
  if (!picked.includes(ref) && !leftOut.includes(ref)) return selection;
  const others = leftOut.filter((one) => one !== ref);
  return {
    picked: order.filter((one) => (one === ref ? include : picked.includes(one))),
    leftOut: include ? others : [...others, ref],
  };
}

export function summary({ picked, leftOut }: SendSelection, rows: readonly FindRow[]): SendSummary {
  const found = new Map(rows.map((row) => [row.ref, row]));
  const going = picked.flatMap((ref) => found.get(ref) ?? []);
  const times = going.map(({ modifiedAt }) => Date.parse(modifiedAt ?? '')).filter(Number.isFinite);
  const isScreens = going.every((row) => mediaGroup(row) === 'image' && isScreenshot(row));
  return {
    count: going.length,
    bytes: going.reduce((sum, { sizeBytes = 0 }) => sum + (Number.isFinite(sizeBytes) ? sizeBytes : 0), 0),
    leftOut: leftOut.length,
    noun: going.length > 0 && isScreens ? 'screenshots' : nounOf(going.map(mediaGroup)),
    from: times.length > 0 ? new Date(Math.min(...times)).toISOString() : null,
    to: times.length > 0 ? new Date(Math.max(...times)).toISOString() : null,
  };
}

function isScreenshot({ screenshot, look }: FindRow): boolean {
  return screenshot === true || look?.screenshot === true;
}

const UNITS = [
  [1e9, 'gigabyte', 'GB'],
  [1e6, 'megabyte', 'MB'],
  [1e3, 'kilobyte', 'KB'],
] as const;

/** "1.5 MB", "12 MB". */
export function sizeWords(bytes: number, locale: string): string {
  const size = Number.isFinite(bytes) && bytes > 0 ? bytes : 0;
  const [each, unit, short] = UNITS.find(([least]) => size >= least) ?? ([1, 'byte', 'B'] as const);
  const value = size / each;
  const digits = each > 1 && value < 10 ? 1 : 0;
  try {
    return new Intl.NumberFormat(toBcp47(locale), {
      style: 'unit',
      unit,
      unitDisplay: 'short',
      maximumFractionDigits: digits,
    }).format(value);
  } catch {
    return `${value.toFixed(digits)} ${short}`;
  }
}

/** "3 – 9 Feb 2024"; null where there are no days to name. */
export function dayRange(from: string | null, to: string | null, locale: string): string | null {
  const [first, last] = [new Date(from ?? ''), new Date(to ?? '')];
  if (Number.isNaN(first.getTime()) || Number.isNaN(last.getTime())) return null;
  try {
    const days = new Intl.DateTimeFormat(toBcp47(locale), { month: 'short', day: 'numeric', year: 'numeric' });
    return first.toDateString() === last.toDateString() ? days.format(first) : days.formatRange(first, last);
  } catch {
    return null;
  }
}
