// Forms put labels above their values, often several labels in a block and their values in the block below. A label
// and its value are then found by their places in the two blocks.

import type { DateOrder } from '../records/doc-record.ts';
import { KNOWN_LABELS, labelForm } from './concept-labels.ts';
import { datesOn } from './dates.ts';
import { type LabelledConcept, valueIn } from './value-shapes.ts';

export interface ColumnHit {
  value: string;
  line: number;
  start: number;
  end: number;
  iso?: string;
}

const LONGEST_LABEL = 48;
const MOST_LABELS = 8;
const MOST_VALUES = 10;
const MOST_INVERSE = 12;

/** Whether a line reads as a label. One in capitals without a colon counts as a value, unless it is a known label. */
export function isLabelLine(line: string): boolean {
  const text = line.trim();
  if (!text || text.length > LONGEST_LABEL) return false;
  if (KNOWN_LABELS.has(labelForm(text))) return true;
  if (/\d/.test(text) && !isNumberedBox(text)) return false;
  return /\p{Ll}/u.test(text) || /[:：]$/.test(text);
}

/** "4d License No"; but "10 May 1989" is a date. */
function isNumberedBox(text: string): boolean {
  return /^\d{1,2}[a-d]?\.?\s+\p{L}/u.test(text) && datesOn(text, 'dmy').length === 0;
}

/** The value of a label that stands on a line of its own. */
export function columnBelow(
  lines: readonly string[],
  label: number,
  concept: LabelledConcept,
  order: DateOrder,
): ColumnHit | undefined {
  const isLabel = (at: number): boolean => at >= 0 && at < lines.length && isLabelLine(lines[at]!);
  let first = label;
  while (label - first < MOST_LABELS && isLabel(first - 1) && !valueIn(concept, lines[first - 1]!, order)) {
    first--;
  }
  let last = label;
  while (last - label < MOST_LABELS && isLabel(last + 1)) last++;
  let values = 0;
  while (values < MOST_VALUES && last + 1 + values < lines.length && !isLabel(last + 1 + values)) values++;

  for (const place of placesToTry(label - first, last - first + 1, values)) {
    const line = last + 1 + place;
    const value = valueIn(concept, lines[line]!, order);
    if (value && !hasOwnLabel(lines[line]!, value.start)) return { ...value, line };
  }
  return undefined;
}

/** The line that labels a value by its place in the block above, or -1. */
export function columnLabelOf(lines: readonly string[], value: number): number {
  const isValue = (at: number): boolean =>
    at >= 0 && at < lines.length && lines[at]!.trim() !== '' && !isLabelLine(lines[at]!);
  let first = value;
  while (value - first < MOST_INVERSE && isValue(first - 1)) first--;
  let last = value;
  while (last - value < MOST_INVERSE && isValue(last + 1)) last++;
  let labels = 0;
  while (labels < MOST_INVERSE && first - 1 - labels >= 0 && isLabelLine(lines[first - 1 - labels]!)) labels++;
  if (labels === 0) return -1;
  const place = value - first + (labels - (last - first + 1));
  return place >= 0 && place < labels ? first - labels + place : -1;
}

function hasOwnLabel(line: string, value: number): boolean {
  const before = line.slice(0, value).trimEnd();
  return /[:：]$/.test(before) && /\p{L}{2}/u.test(before);
}

/** Where the blocks differ in length, a value was left out or a line broken: they are held together at both ends. */
function placesToTry(place: number, labels: number, values: number): number[] {
  if (values === labels) return [place];
  const tries = [place, place - (labels - values), 0, 1, 2, 3];
  return [...new Set(tries)].filter((at) => at >= 0 && at < values);
}
