// Of the values that papers have for a question, the one that it means: each of its words is said beside the value, by the
// paper's title or, at the least, somewhere on it. Where two different values fit alike, none is told.

import { fold } from '#shared/text/fold.ts';
import { phraseRe } from '#shared/text/phrase-patterns.ts';
import { datesWithRoles, statedMonth } from '../documents/date-roles.ts';
import { namedMonths } from '../documents/literals/month-keys.ts';
import { fieldWords } from '../fields/field-words.ts';
import { isoDate, valueKey } from '../fields/value-forms.ts';
import type { DateRange } from '../records/date-range.ts';
import { type FoundValue, sentenceAt, valuesOn } from './found-values.ts';
import type { Paper } from './paper.ts';
import type { ValueQuestion } from './question.ts';
import { isCalled, isSaid, wordPattern } from './said-words.ts';
import { sameThings } from './same-things.ts';

export interface Asking {
  /** Folded names of whoever asks for what is theirs. */
  own?: readonly string[];
  /** It is theirs that is wanted: "your phone number". */
  isOwn?: boolean;
  range?: DateRange;
  /** The papers were chosen for the question, so it needn't say which it means. */
  isFocused?: boolean;
  /** From 1 to 12, where months are named without a year. */
  months?: readonly number[];
  /** The fields of a form and the texts of an electronic invoice, by the paper's id. */
  more?: (paper: Paper) => Parameters<typeof valuesOn>[2];
}

export interface Told {
  /** Nothing where several fit alike, or where something is missing. */
  values: FoundValue[];
  /** Those that fit best, told or not: their papers speak of it. */
  nearest: FoundValue[];
}

/** How surely a word belongs to a value that stands so near. */
const BESIDE = 4;
const ABOVE = 3;
const IN_HEAD = 3;
const SOMEWHERE = 1;
const LITERAL = 0.6;
const LINES_ABOVE = 2;
/** Anybody may stand on the same paper. */
const OF_SOMEBODY =
  /^(?:phone|email|address|birth\.date|passport\.number|licence\.number|vn\.cccd|us\.ssn|us\.itin)$/;
/** Every second paper has one. */
const OF_ANYBODY = /^(?:phone|email|address)$/;
/** Of these, a person has several, and each is right. */
const OF_SEVERAL = /^(?:bank\.|customer\.number|policy\.number|passport|licence|us\.|vn\.)/;
const MOST_TOLD = 3;
const OF_CARS = phraseRe(
  [
    ...fieldWords('plate.number').filter((word) => word.length > 5),
    ...'toyota|honda|ford|volkswagen|vw|bmw|audi|mercedes|subaru|mazda|hyundai|kia|nissan|renault|peugeot|citroën|opel|vauxhall|škoda|fiat|volvo|tesla|dacia|chevrolet|jeep'.split(
      '|',
    ),
  ],
  'u',
);

/** A licence to play or to sell is no driver's. */
const OF_DRIVERS = phraseRe(
  sameThings('driving licence').filter((word) => !/^(?:licen[cs]e|permis|patente)$/.test(word)),
  'u',
);

export function answerTo(asked: ValueQuestion, papers: readonly Paper[], asking: Asking = {}): Told {
  const question = { ...asked, isOwn: asked.isOwn || asking.isOwn === true };
  const { wanted, numbers } = question;
  const isBill =
    wanted.form === 'money' ||
    (wanted.form === 'date' && wanted.role === 'due') ||
    (wanted.form === 'field' && wanted.fields[0] === 'invoice.number');
  const isDrivers =
    wanted.form === 'field' && wanted.fields[0] === 'licence.number' && question.about.length === 0;
  const meant = papers.filter(
    (paper) =>
      numbers.every((number) => isSaid(number, paper.around)) && (!isDrivers || OF_DRIVERS.test(paper.around)),
  );
  const found = meant
    .flatMap((paper) => valuesOn(paper, question, asking.more?.(paper)))
    .flatMap((value) => {
      const fit = fitOf(value, question, asking.own ?? []);
      return fit === null ? [] : [{ value, fit }];
    });
  const timely = isBill ? ofTime(found, question.text, asking) : found;
  const best = Math.max(...timely.map(({ fit }) => fit));
  const nearest = timely.filter(({ fit }) => fit > best - 0.5).map(({ value }) => value);
  if (nearest.length === 0) return { values: [], nearest: [] };
  const latest = isBill ? ofLatest(nearest) : nearest;
  const distinct = [...new Map(latest.toReversed().map((value) => [keyOf(value), value])).values()].reverse();
  // "Kundennummer" is what a paper calls so, and not "Vertragskonto".
  const typed = fold(question.text);
  const called = distinct.filter(({ label }) => label && typed.includes(fold(label)));
  if (called.length === 1 && new Set(distinct.map(({ paper }) => paper)).size === 1)
    return { values: called, nearest };
  const isClear = distinct.length === 1 || distinct.every(({ field }) => OF_SEVERAL.test(field));
  // One item of a bill says the word, and another paper may be about the thing itself.
  const isItem = wanted.form === 'money' && !wanted.role && distinct.every((value) => isInList(value));
  const isRivalled =
    isItem && timely.some(({ value }) => !isInList(value) && value.paper !== distinct[0]!.paper);
  const isMeant = !isRivalled && (asking.isFocused === true || saysWhich(question));
  return { values: isClear && isMeant ? distinct.slice(0, MOST_TOLD) : [], nearest };
}

/** "How much is the total", "when does it expire": every second paper says that. */
function saysWhich({ wanted, about, loose, numbers, isOwn }: ValueQuestion): boolean {
  if (about.length + loose.length + numbers.length > 0) return true;
  switch (wanted.form) {
    case 'money':
      return wanted.role !== undefined && wanted.role !== 'due';
    case 'date':
      return wanted.role === 'birth' && isOwn;
    case 'labelled':
      return wanted.names.length > 0;
    case 'field':
      return isOwn || !/^(?:customer|booking|invoice|phone|email|address)/.test(wanted.fields[0]!);
  }
}

function isInList({ paper, line }: FoundValue): boolean {
  return paper.lines[line]?.row !== undefined;
}

function keyOf({ field, value, date }: FoundValue): string {
  return date ?? valueKey(field, value);
}

/** How near the question's words stand to a value; null where one is missing. */
function fitOf(
  value: FoundValue,
  { about, loose, isOwn, wanted }: ValueQuestion,
  own: readonly string[],
): number | null {
  const { paper, line, start, field } = value;
  const at = paper.lines[line];
  const beside = at ? (at.row ? `${at.row} ${at.folded}` : sentenceAt(at, start)) : '';
  const above = at?.row
    ? ''
    : paper.lines
        .slice(Math.max(0, line - LINES_ABOVE), Math.max(0, line))
        .filter(({ row, folded }) => !row && folded.length < 50 && !/[.!?,]$/.test(folded))
        .map(({ folded }) => folded)
        .join('\n');
  const isPersonal = OF_SOMEBODY.test(field);
  // "Tenants: Anna and Hugo", beside the landlord's number
  const title = OF_ANYBODY.test(field) ? paper.head.replace(/^.*:.*$/gmu, '') : paper.head;
  const nearnessOf = (word: string): number => {
    // "Strom" is rather "Strom" than "luz", where a household has both.
    const nearer = isCalled(word, paper.around) || isCalled(word, beside) ? LITERAL : 0;
    if (isSaid(word, beside)) return BESIDE + closeness(word, beside, start) + nearer;
    if (isSaid(word, above)) return ABOVE + nearer;
    if (isSaid(word, title)) return IN_HEAD + nearer;
    // A lease is mostly one of a home.
    if (/^(?:flat|home)$/.test(homeOf(word)) && isSaid('lease', paper.head)) return SOMEWHERE;
    // What has a plate or a maker of cars is about one.
    if (sameThings(word).includes('car') && OF_CARS.test(paper.around)) return SOMEWHERE;
    return !isPersonal && isSaid(word, paper.around) ? SOMEWHERE + nearer : 0;
  };
  // One's own birthday stands on a paper with one's own name.
  const isStrangers = isOwn && about.length === 0 && !own.some((name) => isSaid(name, paper.around));
  if (field === 'birth.date' && own.length > 0 && isStrangers) return null;
  const near = about.map(nearnessOf);
  if (near.includes(0) || (OF_ANYBODY.test(field) && about.length === 0 && !isOwn)) return null;
  const named = loose.filter((word) => isSaid(word, `${paper.head}\n${beside}`)).length;
  const mine = isOwn
    ? own.filter((word) =>
        isSaid(word, `${above}\n${at?.row ? beside : beside.slice(0, start)}\n${paper.head}`),
      ).length
    : 0;
  const said = wanted.form === 'money' ? wanted.said : undefined;
  const called = said && isCalled(said, fold(value.label)) ? LITERAL : 0;
  return near.reduce((sum, one) => sum + one, 0) + called + named * 0.5 + Math.min(mine, 2) * 0.5;
}

function homeOf(word: string): string {
  const things = sameThings(word);
  return things.includes('flat') ? 'flat' : things.includes('home') ? 'home' : '';
}

/** Of two people in one sentence, a number belongs to the one right before it. */
function closeness(word: string, text: string, place: number): number {
  const before = text.slice(0, place);
  const last = Array.from(before.matchAll(new RegExp(wordPattern(word).source, 'gu'))).at(-1);
  return last ? 1 - Math.min(1, (before.length - last.index) / 200) : 0;
}

function ofTime<T extends { value: FoundValue }>(found: readonly T[], text: string, asking: Asking): T[] {
  const timely = found.filter(({ value }) => isOfTime(value, asking));
  const range = asking.range && yearAhead(asking.range, text);
  return timely.length > 0 || !range ? timely : found.filter(({ value }) => isOfTime(value, { range }));
}

function isOfTime(value: FoundValue, { range, months = [] }: Asking): boolean {
  const date = dateOf(value.paper);
  if (range) return isWithin(date, range) || (value.date !== undefined && isWithin(value.date, range));
  // Those of a season may be a play's name.
  return months.length === 0 || months.length === 3 || months.includes(Number(date.slice(5, 7)));
}

/** Two bills of one month are as new: some state the month alone. */
function ofLatest(values: readonly FoundValue[]): FoundValue[] {
  const monthOf = ({ paper }: FoundValue): string => dateOf(paper).slice(0, 7);
  const latest = values.map(monthOf).sort().at(-1);
  return values.filter((value) => monthOf(value) === latest);
}

/** "Set", "out" and "mar" are months, too. */
const SHORT_WORDS =
  /(?<!\p{L})(?!(?:jan|feb|apr|jun|jul|aug|sep|oct|okt|nov|dec|dez)(?!\p{L}))\p{L}{1,3}(?!\p{L})/giu;

/** The months that a question or the name of a file says, without a year. */
export function monthsSaid(text: string): number[] {
  return namedMonths(text.replace(SHORT_WORDS, ' '));
}

const DATES = new WeakMap<Paper, string>();

/** The month that a bill or its name states, or else the day on which it was written or falls due. */
function dateOf(paper: Paper): string {
  let date = DATES.get(paper);
  if (!date) DATES.set(paper, (date = readDate(paper)));
  return date;
}

function readDate({ lines, order, rec }: Paper): string {
  const texts = lines.map(({ text }) => text);
  const stated = statedMonth([rec.name, ...texts]);
  if (stated) return stated;
  const dates = datesWithRoles(texts, order);
  const dated = (...roles: string[]) =>
    roles.flatMap((wanted) => dates.findLast(({ role }) => role === wanted)?.iso ?? [])[0];
  const day = new Date(rec.mtimeMs);
  const date =
    dated('period') ??
    rec.docDate ??
    dated('issued', 'paid', 'due') ??
    isoDate(day.getFullYear(), day.getMonth() + 1, day.getDate()) ??
    '';
  const [month, ...others] = monthsSaid(rec.name);
  if (!month || others.length > 0) return date;
  // The bill of December is written in January.
  const year = Number(date.slice(0, 4)) + Math.round((Number(date.slice(5, 7)) - month) / 12);
  return `${year}-${String(month).padStart(2, '0')}-01`;
}

/** In October, "the rent for November" is that of last year, or else the one to come. */
function yearAhead({ from, to }: DateRange, text: string): DateRange | undefined {
  if (from.slice(0, 7) !== to.slice(0, 7) || /\d{4}/.test(text)) return undefined;
  const next = (day: string): string => `${Number(day.slice(0, 4)) + 1}${day.slice(4)}`;
  return { from: next(from), to: next(to) };
}

/** A month that was stated stands for all of its days. */
function isWithin(date: string, { from, to }: DateRange): boolean {
  return date.endsWith('-01') ? date.slice(0, 7) >= from.slice(0, 7) && date <= to : date >= from && date <= to;
}
