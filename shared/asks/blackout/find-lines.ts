// Lines in which numbers are looked for, and the labels that say what a number is.

import { fold } from '#shared/text/fold.ts';
import { allMatches } from '../text/all-matches.ts';

export interface FindLine {
  text: string;
  page?: number;
}

/** A line with its folded text, in which each character has kept its place. */
export interface ReadLine extends FindLine {
  folded: string;
}

/** Lines read of one document, and characters of one line. */
export const MAX_LINES = 30_000;
export const MAX_LINE = 4000;

/** What may stand between a label and its number without belonging to either: "(last four shown)". */
const ASIDE = /\([^()\n]{0,40}\)/g;
/** The spaces of words whose letters are printed apart: "S S N". */
const SPREAD = /(?<=(?<!\p{L})\p{L}) (?=\p{L}(?!\p{L}))/gu;
const ONLY_MARKS = /^[\s:：#.\-–—|()]*$/;

export function readLine({ text, page }: FindLine): ReadLine {
  const composed = (typeof text === 'string' ? text : '').normalize('NFC').slice(0, MAX_LINE);
  return { text: composed, folded: fold(composed), ...(page !== undefined && { page }) };
}

/** Whether the label stands within so many characters before the number, or above a number that opens its line. */
export function labelBefore(
  lines: readonly ReadLine[],
  line: number,
  at: number,
  label: RegExp,
  window = 48,
): boolean {
  const { folded } = lines[line]!;
  const before = folded.slice(Math.max(0, at - window), at);
  if (label.test(before) || label.test(before.replace(SPREAD, ''))) return true;
  const above = lines[line - 1]?.folded;
  return above !== undefined && /^[:：#\s]*$/.test(folded.slice(0, at)) && label.test(above.slice(-window));
}

/** Whether nothing but marks stands between the label and the number, or the label ends the line above it. */
export function labelRightBefore(
  lines: readonly ReadLine[],
  line: number,
  at: number,
  label: RegExp,
  gap = 24,
): boolean {
  const { folded } = lines[line]!;
  const from = Math.max(0, at - gap - 120);
  const isNext = endsOf(label, folded.slice(from, at)).some((end) => {
    const distance = at - from - end;
    const between = folded.slice(from + end, at).replace(ASIDE, '');
    return distance <= gap + 40 && between.length <= gap && ONLY_MARKS.test(between);
  });
  if (isNext) return true;
  const above = lines[line - 1]?.folded;
  if (above === undefined || /[\p{L}\p{N}]/u.test(folded.slice(0, at))) return false;
  const heading = above.replace(ASIDE, '').replace(/[\s:：#]{1,200}$/, '');
  return endsOf(label, heading.slice(-120)).some((end) => end >= Math.min(heading.length, 120) - 3);
}

/** Labels are compiled once more, to find every one of them on a line. */
const ALL_OF = new WeakMap<RegExp, RegExp>();

function endsOf(label: RegExp, text: string): number[] {
  const all = ALL_OF.get(label) ?? new RegExp(label.source, 'gu');
  ALL_OF.set(label, all);
  return allMatches(all, text).map(({ 0: found, index }) => index + found.length);
}
