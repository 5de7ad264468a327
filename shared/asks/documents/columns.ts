// Forms put labels above their values, often several labels in a block and their values in the block below. A label
// and its value are then found by their places in the two blocks.

import { datesOn } from './dates.ts';
import { isKnownLabel } from './known-labels.ts';

const LONGEST_LABEL = 48;
const MOST_INVERSE = 12;

/** Whether a line reads as a label. One in capitals without a colon counts as a value, unless it is a known label. */
export function isLabelLine(line: string): boolean {
  const text = line.trim();
  if (!text || text.length > LONGEST_LABEL) return false;
  if (isKnownLabel(text)) return true;
  if (/\d/.test(text) && !isNumberedBox(text)) return false;
  return /\p{Ll}/u.test(text) || /[:：]$/.test(text);
}

/** "4d License No"; but "10 May 1989" is a date. */
function isNumberedBox(text: string): boolean {
  return /^\d{1,2}[a-d]?\.?\s+\p{L}/u.test(text) && datesOn(text, 'dmy').length === 0;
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
