// The grade book: a line for each person, a column for each quiz, and in it the person's latest attempt.
import { matchesQuery, type ResponsesQuery } from '#shared/responses/query-conditions.ts';
import type { GradebookStudent, GradebookView } from '#shared/responses/reports.ts';
import { type AssessmentRead, type MarkedAttempt, markedAttemptsOf } from './assessment-read.ts';
import { average } from './assessment-report.ts';
import { inOrderOf, wordsOf } from './roster.ts';
import { rememberedFor } from './shaped-rows.ts';

export interface GradebookOptions {
  limit: number;
  offset: number;
  /** A part of the name. */
  q?: string;
  /** "average", "missing", or the id of a column; by the people's names otherwise. */
  sort?: string;
  dir: 'asc' | 'desc';
  filter?: ResponsesQuery | null;
  /** The columns that are shown, in this order; all of them when left out. */
  cols?: string[];
  needsReview?: boolean;
}

export interface Quiz {
  id: string;
  name: string;
  folder: string | null;
}

export function gradebookFromRead(
  read: AssessmentRead | null,
  quizzes: readonly Quiz[],
  { limit, offset, q = '', sort = '', dir, filter, cols, needsReview }: GradebookOptions,
): GradebookView {
  const all = quizzes.map(({ id, name, folder }) => ({ id, label: name, group: folder }));
  const wanted = wordsOf(q);
  const sortValue = ({ name, averagePct, missing, cells }: GradebookStudent) => {
    if (sort === 'average' || sort === 'averagePct') return averagePct;
    if (sort === 'missing') return missing;
    return all.some(({ id }) => id === sort) ? cells[sort]?.scorePct : name;
  };
  const book = JSON.stringify(all);
  const everybody = read
    ? rememberedFor(read.rows, `students ${book}`, () => {
        const students = people(read).map((attempts) => ({ attempts, student: studentOf(attempts, quizzes) }));
        return inOrderOf(students, ({ student }) => student.name, 'asc');
      })
    : [];
  const ordered = read
    ? rememberedFor(read.rows, `students ${sort} ${dir} ${book}`, () =>
        inOrderOf(everybody, ({ student }) => sortValue(student), dir),
      )
    : [];
  const found = ordered
    .filter(({ attempts, student }) => wordsOf(student.name).includes(wanted) && passes(attempts, student))
    .map(({ student }) => student);
  const waits = ({ cells }: GradebookStudent) => Object.values(cells).some((cell) => cell.needsReview);
  const waiting = found.filter(waits);
  const students = needsReview ? waiting : found;
  return {
    columns: cols ? cols.flatMap((id) => all.find((column) => column.id === id) ?? []) : all,
    students: students.slice(offset, offset + limit),
    total: students.length,
    needsReviewTotal: waiting.length,
  };

  /** A condition may speak of an answer as well as of a column. */
  function passes(attempts: readonly MarkedAttempt[], { name, averagePct, missing, cells }: GradebookStudent) {
    if (!filter?.conditions.length) return true;
    const shares = Object.entries(cells).map(([id, { scorePct }]) => [id, scorePct]);
    const figures = { name, average: averagePct, missing, ...Object.fromEntries(shares) };
    return attempts.some(({ data }) => matchesQuery({ ...data, ...figures }, filter));
  }
}

/** The attempts of each person, the latest one last. */
function people(read: AssessmentRead | null): MarkedAttempt[][] {
  const attempts = markedAttemptsOf(read).toSorted((a, b) => a.at.getTime() - b.at.getTime());
  return [...Map.groupBy(attempts, ({ personKey }) => personKey).values()].map(withoutOthers);
}

/** Anybody can type a name: at a quiz that its owner has answered as a verified person, only those answers are theirs. */
function withoutOthers(attempts: MarkedAttempt[]): MarkedAttempt[] {
  const verified = new Set(attempts.filter(({ isVerified }) => isVerified).map(({ datasetId }) => datasetId));
  if (verified.size === 0) return attempts;
  return attempts.filter(({ isVerified, datasetId }) => isVerified || !verified.has(datasetId));
}

function studentOf(attempts: readonly MarkedAttempt[], quizzes: readonly Quiz[]): GradebookStudent {
  const latest = new Map(attempts.map((attempt) => [attempt.datasetId, attempt]));
  const cells = [...latest].map(([id, { markPct, needsReview, gradingPending }]) => {
    return [id, { scorePct: markPct, needsReview, waitsOnAi: gradingPending }] as const;
  });
  return {
    key: attempts[0]!.personKey,
    name: (attempts.findLast(({ isVerified }) => isVerified) ?? attempts.at(-1)!).name || 'Anonymous',
    cells: Object.fromEntries(cells),
    averagePct: average([...latest.values()].flatMap(({ markPct }) => markPct ?? [])),
    missing: quizzes.filter(({ id }) => !latest.has(id)).length,
  };
}
