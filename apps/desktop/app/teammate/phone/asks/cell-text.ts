import type { PhoneAsk } from './read-phone-ask.ts';

/** A part of the calendar: some months, of some years; none stands for any. */
export interface AskCell {
  ys: readonly number[];
  ms: readonly number[];
}

const MONTHS = [
  'january',
  'february',
  'march',
  'april',
  // By itself it is a verb.
  'in may',
  'june',
  'july',
  'august',
  'september',
  'october',
  'november',
  'december',
];

/** The words by which a search that reads no filters finds what the ask wants of that time. */
export function cellText(
  { text, wire: { kinds } }: Pick<PhoneAsk, 'text' | 'wire'>,
  { ys, ms }: AskCell,
): string {
  const kind = kinds?.[0] === 'video' ? 'videos' : kinds?.[0] === 'screenshot' ? 'screenshots' : '';
  const years = [...ys].sort((a, b) => b - a).map(String);
  const months = [...ms].sort((a, b) => a - b).map((month) => MONTHS[month - 1]!);
  return [text, kind, ...years, ...months].filter(Boolean).join(' ');
}
