/*
 * Checks how saved rows become attempts, and how the attempts' answers are then counted by
 * question. Each test builds rows with `read`, passes them through `assessmentAttemptsOf`, and
 * where it is about questions, on through `questionCountsOf` and `questionSummary`. The cases
 * cover marks and times, questions without a right answer, options that have moved, wrong answers
 * given often, and data in odd shapes.
 */
import { expect, test } from 'vitest';
import { assessmentAttemptsOf, questionCountsOf } from './attempts.ts';
import { questionSummary } from './teacher-report.ts';

/**
 * Each entry is stored a millisecond after the one before it, so the last entry is the latest.
 * That decides which options count as the present ones.
 */
function read(...entries: Record<string, unknown>[]) {
  const person = {
    isTest: false,
    submitterUserId: null,
    submitterUserDisplayName: null,
    submitterCookieId: null,
  };
  const rows = entries.map((data, at) => ({
    id: `r${at}`,
    data,
    datasetId: 'lds_quiz01',
    createdAt: new Date(at),
    ...person,
  }));
  return { rows, meta: {} };
}

const OPTIONS = [
  { key: 'A', label: 'Oslo' },
  { key: 'B', label: 'Bergen' },
];
/**
 * Only "A" is right and earns the point; any other key is marked as wrong with a score of 0.
 */
const answered = (key: string) => ({
  questionId: 'q1',
  question: 'The capital?',
  userAnswers: [key],
  answerKeys: ['A'],
  answerOptions: OPTIONS,
  correct: key === 'A',
  score: Number(key === 'A'),
  maxScore: 1,
  skills: [],
});

// From 10:00:00 to 10:01:30 makes 90 seconds. One right answer of two gives 50 percent, and "B",
// the only wrong one, is the top misconception.
test('an attempt tells who, how well and how long; its questions are counted together', () => {
  const times = { startedAtUtc: '2026-01-01T10:00:00Z', submittedAtUtc: '2026-01-01T10:01:30Z' };
  const marks = { score: 1, maxScore: 1, scaledScore: 1 };
  const attempts = assessmentAttemptsOf(
    read(
      { attemptId: 'a1', userFullName: ' Ada ', ...times, ...marks, responses: [answered('A')] },
      { attemptId: 'a2', score: 0, maxScore: 1, scaledScore: 0, responses: [answered('B')] },
    ),
  );
  expect(attempts[0]).toMatchObject({ name: 'Ada', seconds: 90, scorePct: 100, needsReview: false });
  expect(attempts[1]).toMatchObject({ name: '', scorePct: 0, needsReview: false });
  expect(questionCountsOf(attempts).map(questionSummary)).toMatchObject([
    { questionId: 'q1', timesAnswered: 2, pctCorrect: 50, topMisconception: 'B', options: OPTIONS },
  ]);
});

// The page's maximum of 2 equals the sum over its questions, so the opinion's point is taken off
// and 1 of 1 makes 100 percent. "Why?" has no right answer either, but offers no options: it is no
// opinion, and somebody has to mark it.
test('a choice without a right answer costs nobody a point, and waits for nobody', () => {
  const { correct: _, score: __, ...opinion } = { ...answered('B'), questionId: 'q2', answerKeys: [] };
  const marks = { score: 1, maxScore: 2, scaledScore: 0.5 };
  const words = {
    questionId: 'q3',
    question: 'Why?',
    userAnswers: ['So'],
    answerKeys: [],
    answerOptions: [],
    maxScore: 0,
  };
  const attempts = assessmentAttemptsOf(
    read(
      { ...marks, responses: [answered('A'), opinion] },
      { ...marks, responses: [answered('A'), opinion, words] },
    ),
  );
  expect(attempts[0]).toMatchObject({ score: 1, maxScore: 1, scorePct: 100, needsReview: false });
  expect(attempts[1]).toMatchObject({ maxScore: 1, needsReview: true });
});

// Oslo was "A" in the first attempt and is "B" in the latest, so both answers count as "B". Lima
// is no longer offered and stands under its own label.
test('answers from before an option was put in front are counted under their words', () => {
  const now = ['Rome', 'Oslo', 'Bergen'].map((label, at) => ({ key: 'ABC'[at]!, label }));
  const later = { ...answered('B'), answerKeys: ['B'], answerOptions: now, correct: true };
  const gone = { ...answered('D'), answerOptions: [...OPTIONS, { key: 'D', label: 'Lima' }] };
  const attempts = [{ responses: [answered('A')] }, { responses: [gone] }, { responses: [later] }];
  const [summary] = questionCountsOf(assessmentAttemptsOf(read(...attempts))).map(questionSummary);
  expect(summary!.answers).toMatchObject([
    { answer: 'B', count: 2, correct: true },
    { answer: 'Lima', count: 1, correct: false },
  ]);
  expect(summary!.options).toEqual(now);
});

// The unmarked text is the most frequent, yet never marked as wrong, so there is no misconception.
// The long one is cut to 120 characters and an ellipsis.
test('only what was marked as wrong is often answered instead, and a long answer is cut', () => {
  const essay = (text: string, correct?: boolean) => ({
    responses: [
      { questionId: 'e', question: 'Why?', userAnswers: [text], ...(correct !== undefined && { correct }) },
    ],
  });
  const top = (...entries: Record<string, unknown>[]) =>
    questionCountsOf(assessmentAttemptsOf(read(...entries))).map(questionSummary)[0]!.topMisconception;
  expect(
    top(essay('Nobody has marked this'), essay('Nobody has marked this'), essay('Right', true)),
  ).toBeNull();
  expect(top(essay('x'.repeat(3000), false))).toBe(`${'x'.repeat(120)}…`);
});

// A single text stands for a list of one, and a list may come as JSON text, even inside another.
// The null among the answers is dropped, a score that is no number is absent, and a question
// without words is called by its id.
test('what an older page has saved is read as far as it goes', () => {
  const [open, odd, listed] = assessmentAttemptsOf(
    read(
      { responses: [{ questionId: 'essay', userAnswers: 'Because.' }, null] },
      { score: 'many', responses: 'none', userFullName: 7, answerOptions: [3] },
      { responses: JSON.stringify([{ questionId: 'q1', userAnswers: '["A","C"]', answerKeys: 'A' }]) },
    ),
  );
  expect(listed).toMatchObject({ responses: [{ userAnswers: ['A', 'C'], answerKeys: ['A'] }] });
  expect(open).toMatchObject({
    needsReview: true,
    responses: [{ question: 'essay', userAnswers: ['Because.'] }],
  });
  expect(odd).toMatchObject({ name: '7', needsReview: false, responses: [] });
  expect(odd).not.toHaveProperty('score');
  expect(assessmentAttemptsOf(null)).toEqual([]);
});
