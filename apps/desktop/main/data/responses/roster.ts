// The list of attempts at a page's quizzes, as a teacher goes through it.

import { baseName, parentRel } from '#shared/files/local-key.ts';
import { matchesQuery, type ResponsesQuery } from '#shared/responses/query-conditions.ts';
import type { Roster, RosterRow } from '#shared/responses/reports.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { type AssessmentRead, type MarkedAttempt, markedAttemptsOf } from './assessment-read.ts';
import { placesOf } from './row-order.ts';
import { rememberedFor } from './shaped-rows.ts';

export interface RosterOptions {
  limit: number;
  offset: number;
  /** A part of the name. */
  q?: string;
  /** The name of one of the row's own fields; by the people's names otherwise. */
  sort?: string;
  dir?: string;
  /** Rows that are alike in this field come together. */
  group?: string;
  /** A person's key: only their attempts. */
  person?: string;
  needsReview?: boolean;
  filter?: ResponsesQuery | null;
}

/** Where the quizzes stand, and what they are called by their ids. */
export interface QuizPlace {
  page: string;
  names: ReadonlyMap<string, string>;
  /** The page of each, where they stand on several. */
  pages?: ReadonlyMap<string, string>;
}

/** Only those that are shown bring their answers along. */
type ListedAttempt = Omit<RosterRow, 'perQuestion'>;

/** Before the quiz and the question that a list is sorted by: whoever got it right stands apart. */
const QUESTION = /^question:([^:]*):(.+)$/s;

const ORDERS: ReadonlySet<string> = new Set<keyof RosterRow>([
  ...(['name', 'assessmentName', 'subject', 'folderName', 'pageFileName', 'submittedAt'] as const),
  ...(['score', 'maxScore', 'scorePct', 'passed', 'needsReview', 'durationMs'] as const),
]);

export function rosterFromRead(read: AssessmentRead | null, place: QuizPlace, options: RosterOptions): Roster {
  const { limit, offset, q = '', sort = '', dir, group = '', person, needsReview, filter } = options;
  if (!read) return { rows: [], total: 0, needsReviewTotal: 0 };
  const wanted = wordsOf(q);
  const isWanted = ({ data }: MarkedAttempt, row: ListedAttempt) =>
    (!person || row.personKey === person) && wordsOf(row.name).includes(wanted) && matchesQuery(data, filter);
  const all = rememberedFor(read.rows, `roster ${place.page}`, () =>
    markedAttemptsOf(read).map((attempt) => ({ attempt, row: rowOf(attempt, place) })),
  );
  const ordered = rememberedFor(read.rows, `roster ${JSON.stringify([place.page, sort, dir, group])}`, () => {
    const newest = all.toSorted((a, b) => b.attempt.at.getTime() - a.attempt.at.getTime());
    const sorted = inOrderOf(newest, sortValue(sort), dir === 'desc' ? 'desc' : 'asc');
    const together = fieldOf(group);
    return together ? inOrderOf(sorted, ({ row }) => row[together], 'asc') : sorted;
  });
  const found = ordered.filter(({ attempt, row }) => isWanted(attempt, row));
  const waiting = found.filter(({ row }) => row.needsReview);
  const shown = needsReview ? waiting : found;
  return {
    rows: shown.slice(offset, offset + limit).map(({ attempt, row }) => ({
      ...row,
      perQuestion: answersIn(attempt),
    })),
    total: shown.length,
    needsReviewTotal: waiting.length,
  };
}

/** What is missing comes last in both directions; what is alike stays in its order. */
export function inOrderOf<Item>(
  items: readonly Item[],
  read: (item: Item) => unknown,
  direction: 'asc' | 'desc',
): Item[] {
  const values = items.map(read);
  const texts = values.filter((value) => typeof value === 'string');
  const places = placesOf(texts, direction);
  const sign = direction === 'desc' ? -1 : 1;
  const keys = values.map((value) => {
    if (value === null || value === undefined || value === '') return Number.POSITIVE_INFINITY;
    return typeof value === 'string' ? places.get(value)! : sign * Number(value);
  });
  return items
    .map((item, at) => ({ item, key: keys[at]! }))
    .sort((a, b) => (a.key === b.key ? 0 : a.key - b.key))
    .map(({ item }) => item);
}

/** For a search that heeds neither case nor spaces. */
export function wordsOf(text: string): string {
  return oneLine(text).toLowerCase();
}

function sortValue(sort: string): (listed: { attempt: MarkedAttempt; row: ListedAttempt }) => unknown {
  const [, quiz, question] = QUESTION.exec(sort) ?? [];
  if (!question) {
    const field = fieldOf(sort) ?? 'name';
    return ({ row }) => row[field];
  }
  return ({ attempt: { datasetId, responses } }) =>
    quiz && quiz !== datasetId ? null : responses.find(({ questionId }) => questionId === question)?.correct;
}

function fieldOf(name: string): keyof ListedAttempt | undefined {
  return ORDERS.has(name) ? (name as keyof ListedAttempt) : undefined;
}

function rowOf(attempt: MarkedAttempt, { names, pages, ...place }: QuizPlace): ListedAttempt {
  const { personKey, attemptId, rowId, datasetId, at, data, seconds } = attempt;
  const page = pages?.get(datasetId) ?? place.page;
  const { score = null, maxScore = null, markPct, passed, needsReview } = attempt;
  return {
    personKey,
    name: attempt.name || 'Anonymous',
    attemptId,
    rowId,
    submitter: attempt.submitter || null,
    datasetId,
    assessmentName: names.get(datasetId) ?? '',
    subject: typeof data.subject === 'string' ? data.subject : '',
    folderName: baseName(parentRel(page)),
    pageFileName: baseName(page),
    submittedAt: at.toISOString(),
    score,
    maxScore,
    scorePct: markPct,
    scaledScore: markPct === null ? null : markPct / 100,
    passed,
    needsReview,
    gradingPending: attempt.gradingPending,
    durationMs: seconds === undefined ? null : seconds * 1000,
  };
}

function answersIn({ responses, grades }: MarkedAttempt): RosterRow['perQuestion'] {
  return responses.map(({ questionId, question, userAnswers, answerOptions = [], correct = null }) => ({
    questionId,
    question,
    answer: userAnswers.join(', '),
    answerOptions,
    correct,
    ...(Object.hasOwn(grades, questionId) && grades[questionId]),
  }));
}
