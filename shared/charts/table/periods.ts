// Months, quarters and the like among labels, and their order.
import type { PeriodShape } from './chart-types.ts';

const MONTHS = 'january february march april may june july august september october november december'.split(
  ' ',
);
const SHORT_MONTHS = MONTHS.map((month) => month.slice(0, 3));
const WEEKDAYS = 'monday tuesday wednesday thursday friday saturday sunday'.split(' ');
const SHORT_WEEKDAYS = WEEKDAYS.map((day) => day.slice(0, 3));

const RULES: [PeriodShape, (text: string) => boolean][] = [
  ['months', (text) => MONTHS.includes(text)],
  ['months', (text) => text.length <= 4 && SHORT_MONTHS.includes(text.slice(0, 3))],
  ['quarters', (text) => /^q[1-4]$/.test(text)],
  ['weekdays', (text) => WEEKDAYS.includes(text) || SHORT_WEEKDAYS.includes(text)],
  ['years', (text) => /^(?:19|20)\d\d$/.test(text)],
  ['iso', (text) => /^\d{4}-\d\d(?:-\d\d)?$/.test(text)],
];

/** What all the labels are; null when they are no periods, or of several kinds. */
export function timeShape(texts: readonly string[]): PeriodShape | null {
  const values = texts.map((text) => text.trim().toLowerCase()).filter(Boolean);
  if (!values.length) return null;
  return RULES.find(([, fits]) => values.every(fits))?.[0] ?? null;
}

/** Compares two labels by their place in time; null for a shape without an order. */
export function periodOrder(shape: PeriodShape | null): ((a: string, b: string) => number) | null {
  if (shape === null) return null;
  if (shape === 'months') return byPlace(SHORT_MONTHS);
  if (shape === 'weekdays') return byPlace(SHORT_WEEKDAYS);
  // Made here: a browser takes long for its first one, and every page would wait for it.
  const collator = new Intl.Collator('en', { numeric: true });
  return (a, b) => collator.compare(a, b);
}

function byPlace(names: readonly string[]): (a: string, b: string) => number {
  const place = (text: string) => names.indexOf(text.trim().toLowerCase().slice(0, 3));
  return (a, b) => place(a) - place(b);
}
