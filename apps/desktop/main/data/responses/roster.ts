// The list of attempts at a page's quizzes, as a teacher goes through it.
import { baseName, parentRel } from '#shared/files/local-key.ts';
import { matchesQuery, type ResponsesQuery } from '#shared/responses/query-conditions.ts';
import type { Roster, RosterRow } from '#shared/responses/reports.ts';
import { type AssessmentRead, type MarkedAttempt, markedAttemptsOf } from './assessment-read.ts';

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

/** Before the quiz and the question that a list is sorted by: whoever got it right stands apart. */
const QUESTION = /^question:([^:]*):(.+)$/s;

const ORDERS: ReadonlySet<string> = new Set<keyof RosterRow>([
  ...(['name', 'assessmentName', 'subject', 'folderName', 'pageFileName', 'submittedAt'] as const),
  ...(['score', 'maxScore', 'scorePct', 'passed', 'needsReview', 'durationMs'] as const),
]);

export function rosterFromRead(read: AssessmentRead | null, place: QuizPlace, options: RosterOptions): Roster {
  const { limit, offset, q = '', sort = '', dir, group = '', person, needsReview, filter } = options;
  const wanted = wordsOf(q);
  const found = markedAttemptsOf(read)
    .filter(({ data }) => matchesQuery(data, filter))
    .map((attempt) => rowOf(attempt, place))
    .filter((row) => (!person || row.personKey === person) && wordsOf(row.name).includes(wanted));
  const shown = needsReview ? found.filter((row) => row.needsReview) : found;
  const sorted = sortValue(sort);
  const together = fieldOf(group);
  const rows = shown.toSorted(
    (a, b) =>
      (together ? inOrder(a[together], b[together], 1) : 0) ||
      inOrder(sorted(a), sorted(b), dir === 'desc' ? -1 : 1) ||
      b.submittedAt.localeCompare(a.submittedAt),
  );
  return {
    rows: rows.slice(offset, offset + limit),
    total: shown.length,
    needsReviewTotal: found.filter((row) => row.needsReview).length,
  };
}

/** What is missing comes last in both directions. */
export function inOrder(a: unknown, b: unknown, direction: 1 | -1): number {
  const isNone = (value: unknown) => value === null || value === undefined || value === '';
  if (isNone(a) || isNone(b)) return Number(isNone(a)) - Number(isNone(b));
  if (typeof a === 'string' && typeof b === 'string') {
    return direction * a.localeCompare(b, undefined, { numeric: true, sensitivity: 'base' });
  }
  return direction * (Number(a) - Number(b));
}

/** For a search that heeds neither case nor spaces. */
export function wordsOf(text: string): string {
  return text.replace(/\s+/g, ' ').trim().toLowerCase();
}

function sortValue(sort: string): (row: RosterRow) => unknown {
  const [, quiz, question] = QUESTION.exec(sort) ?? [];
  if (!question) {
    const field = fieldOf(sort) ?? 'name';
    return (row) => row[field];
  }
  return ({ datasetId, perQuestion }) =>
    quiz && quiz !== datasetId ? null : perQuestion.find(({ questionId }) => questionId === question)?.correct;
}

function fieldOf(name: string): keyof RosterRow | undefined {
  return ORDERS.has(name) ? (name as keyof RosterRow) : undefined;
}

function rowOf(attempt: MarkedAttempt, { names, pages, ...place }: QuizPlace): RosterRow {
  const { personKey, attemptId, rowId, datasetId, at, data, responses, seconds, grades } = attempt;
  const page = pages?.get(datasetId) ?? place.page;
  const { score = null, maxScore = null, markPct, passed, needsReview } = attempt;
  return {
    ...{ personKey, name: attempt.name || 'Anonymous', attemptId, rowId },
    ...{ submitter: attempt.submitter || null, datasetId, assessmentName: names.get(datasetId) ?? '' },
    subject: typeof data.subject === 'string' ? data.subject : '',
    ...{ folderName: baseName(parentRel(page)), pageFileName: baseName(page), submittedAt: at.toISOString() },
    ...{ score, maxScore, scorePct: markPct, scaledScore: markPct === null ? null : markPct / 100 },
    ...{ passed, needsReview, gradingPending: attempt.gradingPending },
    durationMs: seconds === undefined ? null : seconds * 1000,
    perQuestion: responses.map(({ questionId, question, userAnswers, answerOptions = [], correct = null }) => ({
      ...{ questionId, question, answer: userAnswers.join(', '), answerOptions, correct },
      ...(Object.hasOwn(grades, questionId) && grades[questionId]),
    })),
  };
}
