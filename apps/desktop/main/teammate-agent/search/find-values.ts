// Values that answer an ask for one: "what's our EIN", "when does my passport expire". They are read in the files that speak
// of them. What may be somebody else's stays in its file, and only that is offered.

import { personTokens } from '#shared/asks/documents/holders/person-tokens.ts';
import { sourceOf } from '#shared/asks/documents/source-line.ts';
import { parseFieldAsk } from '#shared/asks/fields/parse-field-ask.ts';
import { valueKey } from '#shared/asks/fields/value-forms.ts';
import type { FactPick } from '#shared/asks/records/doc-record.ts';
import { detectDateRange } from '#shared/asks/request/date-range.ts';
import { sensitiveGate } from '#shared/asks/sensitive/gate.ts';
import { answerTo, monthsSaid } from '#shared/asks/values/answer.ts';
import type { FoundValue as ReadValue } from '#shared/asks/values/found-values.ts';
import { valueQuestion } from '#shared/asks/values/question.ts';
import { TEAMMATE_LIMITS } from '#shared/crypto/teammate-limits.ts';
import type { FieldAsk, OfferAnswer } from '#shared/teammate/records/offers.ts';
import type { FoundFile } from '../agent-core.ts';
import type { FileIndex, IndexedFile } from './file-index.ts';
import { type FindOptions, findFiles } from './find-files.ts';
import { rowOf } from './found-row.ts';
import { answerOf, type FoundValue, isTold, mayBeOwn } from './told-values.ts';
import type { UnderstoodAsk } from './understood-ask.ts';
import { mayShow, papersFor, type ValuePaper } from './value-papers.ts';

export interface FoundValues {
  /** Null for a value that can't be sent by itself: the line that says it comes with its file. */
  fieldAsk: FieldAsk | null;
  answers: OfferAnswer[];
  /** Those that speak of it: where it was found first, then the newest. */
  files: FoundFile[];
}

const MOST_FILES = 20;
/** The file speaks of what was asked for, and nobody has asked for the file. */
const FILE_SCORE = 0.6;

/** Null for an ask that wants a file. */
export function findValues(
  index: FileIndex,
  ask: UnderstoodAsk,
  options: Omit<FindOptions, 'limit'>,
): FoundValues | null {
  const question = valueQuestion(ask.text);
  const [first, ...alsoAsked] = parseFieldAsk(ask.text);
  const isSure = ask.asked.value || first !== undefined;
  if (!isSure && !question?.isSure) return null;
  const files = findFiles(index, ask, { ...options, limit: MOST_FILES });
  if (!question) return { fieldAsk: null, answers: [], files };
  const found = index.byRefs(files.map(({ ref }) => ref));
  const { papers, asked } = papersFor(index, ask, question, { found, ...options });
  const { asker = '' } = options.people ?? {};
  const months = ask.times.flatMap(({ months = [] }) => months);
  const range = detectDateRange(withoutNumbers(ask.text, question.numbers), new Date(ask.at));
  const { values, nearest } = answerTo(
    question,
    papers.map(({ paper }) => paper),
    {
      own:
        asked.wanted.who === 'asked'
          ? (personTokens(options.people?.asked ?? '') ?? [])
          : (personTokens(asker) ?? []),
      ...(range && { range }),
      // "Mehlrechnung August Betrag" could be about an August Betrag, and hardly ever is.
      months: months.length > 0 || range ? months : monthsSaid(ask.text),
      more: (paper) => formOf(papers.find((one) => one.paper === paper)!.file),
    },
  );
  const read = values.map((value) => foundIn(value, papers));
  const isShown = options.isOwn ? mayBeOwn : isTold;
  const told = agreeing(read, nearest).filter((value) => !isKept(value) && isShown(value, asked));
  const isWithheld = read.length > 0 && told.length === 0;
  const answers = told.slice(0, TEAMMATE_LIMITS.answersMax).map((value) => answerOf(value, asked));
  if (!isSure && read.length === 0) return null;
  const unread = files.length > 0 ? [] : papers.filter(({ file }) => mayShow(file, question));
  const offered = filesOf(index, ask.words, { papers, files, nearest, answers, unread });
  // A scanned page may say it where nothing could be read.
  const isInPicture = answers.length === 0 && nearest.length === 0 && offered[0]?.partial === true;
  const { wanted } = question;
  const fieldId =
    answers[0]?.fieldId ?? read[0]?.fieldId ?? (wanted.form === 'field' ? wanted.fields[0] : undefined);
  const more = alsoAsked.flatMap(({ field }) => (field === fieldId ? [] : field)).slice(0, 4);
  return {
    fieldAsk: fieldId
      ? {
          field: fieldId,
          ...(more.length > 0 && { more }),
          ...(asked.party && { party: asked.party }),
          ...(isInPicture && { scan: true }),
          ...(isWithheld && { withheld: true }),
        }
      : null,
    answers,
    files: offered,
  };
}

function withoutNumbers(text: string, numbers: readonly string[]): string {
  return text
    .split(/\s+/)
    .filter((word) => !numbers.some((number) => word.toLowerCase().includes(number)))
    .join(' ');
}

function formOf({ paper }: IndexedFile) {
  const { form, invoice } = paper ?? {};
  return { ...(form && { acroform: form }), ...(invoice && { xml: invoice }) };
}

/** These are known by their labels alone; others by the whole paper. */
const OF_PAPER: ReadonlySet<string> = new Set(['total', 'due.date', 'expiry.date', 'other']);

function foundIn(value: ReadValue, papers: readonly ValuePaper[]): FoundValue {
  const { paper, field, line, start, end, date, validated = false, label, partyName, mrz } = value;
  const at = paper.lines[line];
  const above = paper.lines[line - 1]?.text;
  const pick: FactPick = {
    rec: paper.rec,
    value: value.value,
    line: at?.text ?? value.value,
    span: at ? [start, end] : [0, value.value.length],
    ...(above !== undefined && { above }),
    ...(date && { date }),
    ...(mrz && { mrz }),
  };
  return {
    file: papers.find((one) => one.paper === paper)!.file,
    fieldId: field,
    pick,
    by: mrz ? 'mrz' : OF_PAPER.has(field) ? 'text' : 'field',
    validated,
    agreeing: 1,
    ...(label && { label }),
    ...(partyName && !at?.row && { partyName }),
    ...(at && at.page > 1 && { page: at.page }),
  };
}

/** In how many papers each value stands; those in the most come first. */
function agreeing(values: readonly FoundValue[], nearest: readonly ReadValue[]): FoundValue[] {
  const counted = values.map((value): FoundValue => {
    const key = valueKey(value.fieldId, value.pick.value);
    const same = nearest.filter((other) => valueKey(other.field, other.value) === key);
    return { ...value, agreeing: new Set(same.map(({ paper }) => paper.rec.id)).size || 1 };
  });
  return counted.toSorted((one, other) => other.agreeing - one.agreeing);
}

/** It must stay where it is. */
function isKept({ fieldId, file, pick: { value, line, span, above } }: FoundValue): boolean {
  return sensitiveGate({
    value,
    field: fieldId,
    fileLabels: file.sensitive,
    line,
    span,
    ...(above !== undefined && { above }),
  });
}

/** Where the values were read, and whatever else the ask finds. */
function filesOf(
  index: FileIndex,
  words: readonly string[],
  {
    papers,
    files,
    nearest,
    answers,
    unread,
  }: {
    papers: readonly ValuePaper[];
    files: readonly FoundFile[];
    nearest: readonly ReadValue[];
    answers: readonly OfferAnswer[];
    /** Where nothing else is found: no photo of a licence has the word "Führerscheinnummer". */
    unread: readonly ValuePaper[];
  },
): FoundFile[] {
  const measured = index.measured();
  const speaking =
    nearest.length > 0 ? nearest.map(({ paper }) => paper.rec.id) : unread.map(({ file }) => file.ref);
  const from = new Set(answers.length > 0 ? answers.map(({ ref }) => ref) : speaking);
  const rows = [...from].slice(0, MOST_FILES).map((ref) => {
    const { file } = papers.find((one) => one.file.ref === ref)!;
    const facts = { file, measured: measured.get(file.id)!, score: FILE_SCORE, share: FILE_SCORE, fits: {} };
    const shown = nearest.find(({ paper }) => paper.rec.id === ref);
    const line = shown?.paper.lines[shown.line]?.text;
    const source =
      shown && line
        ? sourceOf(shown.paper.rec, file.folder, {
            rec: shown.paper.rec,
            value: shown.value,
            line,
            span: [shown.start, shown.end],
          }).line
        : '';
    return { ...rowOf(index, facts, words), ...(source && { snippet: source }) };
  });
  return [...rows, ...files.filter(({ ref }) => !from.has(ref))];
}
