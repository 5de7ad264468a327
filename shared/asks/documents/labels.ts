// The value behind a printed label: on the same line, or in the column below.

import { fold } from '#shared/text/fold.ts';
import { phraseRe } from '#shared/text/phrase-patterns.ts';
import { allMatches } from '../fields/value-forms.ts';
import type { DateOrder } from '../records/doc-record.ts';
import { columnBelow, isLabelLine } from './columns.ts';
import { CONCEPT_LABELS, plainApostrophes } from './concept-labels.ts';
import { type LabelledConcept, shapeAt } from './value-shapes.ts';

export interface LabelPattern {
  re: RegExp;
  /** The phrases belong to one of the document's genres. */
  specific: boolean;
  /** So short that they only count at the beginning of a short line, or of a column on one. */
  short: boolean;
}

export interface LabelHit {
  /** As printed. */
  value: string;
  line: number;
  start: number;
  end: number;
  how: 'inline' | 'below';
  specific: boolean;
  iso?: string;
}

/** The longest line that may carry a short label. */
export const LABEL_LINE_MAX = 180;
const LONGEST_LINE = 400;

/** The patterns of a concept's labels on a document of these genres, the genres' own first. */
export function buildLabels(concept: LabelledConcept, genres: readonly string[]): LabelPattern[] {
  const { any, byGenre } = CONCEPT_LABELS[concept];
  return [...genres.flatMap((genre) => patternsOf(byGenre[genre] ?? [], true)), ...patternsOf(any, false)];
}

const LABELS = new Map<string, LabelPattern[]>();

/** The same, made once for each concept and set of genres. */
export function labelsFor(concept: LabelledConcept, genres: readonly string[]): LabelPattern[] {
  const known = genres.filter((genre) => CONCEPT_LABELS[concept].byGenre[genre]);
  const key = [concept, ...known].join();
  let patterns = LABELS.get(key);
  if (!patterns) LABELS.set(key, (patterns = buildLabels(concept, known)));
  return patterns;
}

/** The labelled values of a concept, the best first. */
export function labelled(
  lines: readonly string[],
  concept: LabelledConcept,
  genres: readonly string[],
  order: DateOrder,
): LabelHit[] {
  const patterns = labelsFor(concept, genres);
  const hits = lines.flatMap((line, at) => {
    if (line.length > LONGEST_LINE) return [];
    const folded = plainApostrophes(fold(line));
    return patterns.flatMap((pattern) =>
      allMatches(folded, pattern.re).flatMap(({ start, end }) => {
        if (pattern.short && !isShortLabel(folded.slice(0, start), line)) return [];
        const hit =
          inlineHit(line, at, end, concept, order) ??
          (standsAlone(line, start, end) ? hitBelow(lines, at, concept, order) : undefined);
        return hit ? [{ ...hit, specific: pattern.specific }] : [];
      }),
    );
  });
  const seen = new Set<string>();
  return hits
    .sort((a, b) => rank(a) - rank(b))
    .filter(({ line, start }) => !seen.has(`${line} ${start}`) && seen.add(`${line} ${start}`));
}

type Hit = Omit<LabelHit, 'specific'>;

function inlineHit(
  line: string,
  at: number,
  labelEnd: number,
  concept: LabelledConcept,
  order: DateOrder,
): Hit | undefined {
  const from = restAt(line, labelEnd);
  const value = shapeAt(concept, line.slice(from), order);
  if (!value) return undefined;
  return {
    value: value.value,
    line: at,
    start: from + value.start,
    end: from + value.end,
    how: 'inline',
    ...(value.iso && { iso: value.iso }),
  };
}

/** With nothing beside it but its number and other names for it: "4d Licence No. / N° de permis". */
function standsAlone(line: string, start: number, end: number): boolean {
  const isOther = (text: string): boolean => text.trim() === '' || /^\d{1,2}[a-d]?\.?\s*$|[/|(]\s*$/.test(text);
  return isOther(line.slice(0, start)) && /^[\s:：.#]*(?:$|[/|(])/.test(line.slice(restAt(line, end)));
}

function hitBelow(
  lines: readonly string[],
  at: number,
  concept: LabelledConcept,
  order: DateOrder,
): Hit | undefined {
  const line = lines[at]!;
  if (!isLabelLine(line) && line.length > LABEL_LINE_MAX / 2) return undefined;
  const below = columnBelow(lines, at, concept, order);
  return below && { ...below, how: 'below' };
}

/** Where the text after a label begins; a hint at its form, "(DD/MM/YYYY)", is passed over. */
function restAt(line: string, labelEnd: number): number {
  return labelEnd + (/^\s*\([^()]{1,16}\)/.exec(line.slice(labelEnd))?.[0].length ?? 0);
}

function isShortLabel(before: string, line: string): boolean {
  const beginsField = /^[\s(]*$/.test(before) || before.trimEnd().endsWith('/') || /\s{2}$/.test(before);
  return line.length <= LABEL_LINE_MAX && beginsField;
}

function rank({ specific, how }: LabelHit): number {
  return (specific ? 0 : 2) + (how === 'inline' ? 0 : 1);
}

function patternsOf(phrases: readonly string[], specific: boolean): LabelPattern[] {
  const isShort = (phrase: string): boolean => phrase.length <= 3 || /^\d/.test(phrase);
  return [false, true].flatMap((short) => {
    const group = phrases.filter((phrase) => isShort(phrase) === short);
    return group.length > 0 ? [{ re: phraseRe(group.map(plainApostrophes)), specific, short }] : [];
  });
}
