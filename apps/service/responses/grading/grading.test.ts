// Answers in own words are marked by the panel, and by the teacher, whose marks stand in every figure and file.
import { expect, test } from 'vitest';
import type { GradebookView, Roster, RosterAnswer } from '#shared/responses/reports.ts';
import type { ResponsesAnalytics } from '#shared/responses/routes.ts';
import { testService } from '../../test-service.ts';
import { pageIdOf } from '../../workspaces/page-id.ts';

/**
 * Asks a running service over HTTP, as a browser would, and compares what its views say before and
 * after marking. All tests share one service and its marks, so a grade given in one is still there
 * in the next. That is why they look for a fitting answer in the roster instead of naming one, and
 * compare totals with earlier ones.
 */
const BASE = `/pages/${encodeURIComponent(pageIdOf('ben/Class 7b/Life on the coast/index.html'))}/responses`;

const service = testService();

/**
 * Signs in anew for each request, so one test can speak for several people. The redirect isn't
 * followed because the cookies are read from the sign-in response itself. A body turns the request
 * into a POST.
 */
async function ask(person: string, path: string, body?: object): Promise<Response> {
  const signedIn = await fetch(`${service.origin}/sign-in/${person}`, { redirect: 'manual' });
  const cookies = signedIn.headers.getSetCookie().map((line) => line.split(';')[0]);
  const headers = { cookie: cookies.join('; '), origin: service.origin, 'Content-Type': 'application/json' };
  return fetch(`${service.origin}/api/v1${BASE}${path}`, {
    headers,
    ...(body && { method: 'POST', body: JSON.stringify(body) }),
  });
}
const read = async <Answer>(path: string) => (await (await ask('ben', path)).json()) as Answer;
const roster = () => read<Roster>('/assessment/roster?limit=200');
/**
 * Only open questions have criteria, so a row of a quiz without one gives undefined.
 */
const essayOf = ({ perQuestion }: Roster['rows'][number]) =>
  perQuestion.find(({ criteria }) => criteria) as Required<RosterAnswer> | undefined;

test('the sample quiz shows a panel that agrees, one that is split, and one that lacks a seat', async () => {
  const { rows, needsReviewTotal } = await roster();
  const essays = rows.flatMap((row) => essayOf(row) ?? []);
  // Counts the different verdicts among the seats of one essay: 1 where they agree, 2 where they
  // are split.
  const votes = essays.map(({ seats }) => new Set(seats.map(({ dims }) => JSON.stringify(dims))).size);
  // Both cases have to occur, and no essay may have three different verdicts.
  expect(new Set(votes)).toEqual(new Set([1, 2]));
  const partial = essays.filter((essay) => essay.partial);
  expect(partial.length).toBe(needsReviewTotal);
  expect(partial.length).toBeGreaterThan(0);
  // Without a full panel an essay is neither right nor wrong yet.
  expect(partial.every(({ correct }) => correct === null)).toBe(true);
  // The highest levels of the two criteria in the tides quiz.
  expect(essays[0]!.criteria.map(({ of }) => of)).toEqual([3, 1]);
});

test('the teacher’s grade is the last word, in the roster, the grade book, the figures and the workbook', async () => {
  const before = await roster();
  // A partial essay is one that waits for review, so marking it has to lower the total by exactly
  // one.
  const row = before.rows.find((one) => essayOf(one)?.partial)!;
  const { questionId, criteria } = essayOf(row)!;
  const { attemptId, rowId, submitter } = row;
  const about = { attemptId, rowId, submitter, questionId };
  const dims = criteria.map(({ name, of }) => ({ name, earned: of }));
  // One point above the top of each criterion, which has to be refused.
  const tooMuch = dims.map((dim) => ({ ...dim, earned: dim.earned + 1 }));
  expect((await ask('ben', '/grade', { ...about, dims: tooMuch, note: '' })).status).toBe(400);
  expect((await ask('chiara', '/grade', { ...about, dims, note: '' })).status).toBe(403);
  // Neither refusal may have left a mark behind.
  expect((await roster()).needsReviewTotal).toBe(before.needsReviewTotal);

  // Remembered to show below that marking changes an answer and doesn't add another.
  const attempts = (await read<ResponsesAnalytics>('/analytics')).assessment!.overview.responses;
  expect((await ask('ben', '/grade', { ...about, dims, note: 'Well seen' })).ok).toBe(true);
  // Asked after the grade was given, so the checks below also show that asking the panel again
  // doesn't push the teacher's grade aside.
  const again = await ask('ben', '/assessment/regrade', about);
  expect(await again.json()).toEqual({ outcome: 'queued' });
  expect(await (await ask('ben', '/assessment/regrade', about)).json()).toEqual({ outcome: 'already-queued' });

  const after = await roster();
  const graded = after.rows.find((one) => one.rowId === rowId)!;
  expect(graded).toMatchObject({ needsReview: false, gradingPending: false, maxScore: row.maxScore });
  expect(essayOf(graded)).toMatchObject({ correct: true, teacher: { dims, note: 'Well seen' } });
  expect(after.needsReviewTotal).toBe(before.needsReviewTotal - 1);
  const book = await read<GradebookView>('/gradebook?limit=200');
  const student = book.students.find(({ key }) => key === row.personKey)!;
  expect(student.cells[row.datasetId]!.scorePct).toBe(graded.scorePct);
  expect((await read<ResponsesAnalytics>('/analytics')).assessment!.overview.responses).toBe(attempts);
  const csv = await (await ask('ben', `/export/csv?datasetId=${row.datasetId}`)).text();
  // The commas at both ends make the fields match whole: a maximum of 7 can't be found in 70.
  const marks = `,${graded.name},${graded.score},${graded.maxScore},`;
  expect(csv.split('\r\n').some((line) => line.includes(marks))).toBe(true);
});

test('of two teachers who mark one answer the second is told, and may save again', async () => {
  // Skips the answer graded in the test before, as this one has to start without a teacher's
  // grade.
  const row = (await roster()).rows.find((one) => essayOf(one)?.teacher === undefined && essayOf(one))!;
  const { questionId, criteria } = essayOf(row)!;
  // The same points go to every criterion, so only 0 and 1 will do: the second criterion ends at
  // 1.
  const grade = (earned: number, was: object | null) => {
    const dims = criteria.map(({ name }) => ({ name, earned }));
    const { attemptId, rowId, submitter } = row;
    return { attemptId, rowId, submitter, questionId, dims, note: `${earned}`, was };
  };
  // Both say `was: null`, like two teachers who opened the answer before either had marked it.
  const [first, second] = [grade(1, null), grade(0, null)];
  expect((await ask('ben', '/grade', first)).status).toBe(200);
  // By now `was` is out of date, but the same grade sent twice has to pass.
  expect((await ask('ben', '/grade', first)).status).toBe(200);
  const refused = await ask('ben', '/grade', second);
  expect(refused.status).toBe(409);
  const { teacher } = (await refused.json()) as { teacher: object };
  expect(teacher).toEqual({ dims: first.dims, note: '1' });
  // Whoever sends back the grade they were told of has seen it and may replace it.
  expect((await ask('ben', '/grade', { ...second, was: teacher })).status).toBe(200);
});

test('a question with fixed answers has nothing for the panel', async () => {
  const [row] = (await roster()).rows;
  // In both quizzes `q1` has fixed choices, so whichever row comes first will do.
  const asked = { attemptId: row!.attemptId, rowId: row!.rowId, questionId: 'q1' };
  const outcome = async (about: object) =>
    (await (await ask('ben', '/assessment/regrade', about)).json()).outcome;
  expect([await outcome(asked), await outcome({ ...asked, rowId: 'other' })]).toEqual([
    'nothing-to-do',
    'no-row',
  ]);
});
