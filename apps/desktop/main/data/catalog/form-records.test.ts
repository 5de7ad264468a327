/*
 * Runs `formRecords` on small sets built in memory and compares the whole records that come out.
 * The cases follow the two paths through it: ordinary forms, with their merged revisions, number
 * reading and question labels, and quizzes, with their marks and chosen options.
 */
import { expect, test } from 'vitest';
import { ASSESSMENT_ENTRY_CONTRACT, GENERIC_ENTRY_CONTRACT } from '#shared/page/capture/entry-contracts.ts';
import { formRecords } from './form-records.ts';

/**
 * Rows are one second apart, in the order given. The time is built from local parts, as the
 * expected text is, so the tests pass in any time zone.
 */
const setOf = (contract: string, answers: object[]) => ({
  id: 'lds_1',
  name: 'A',
  contract,
  fields: [],
  rows: answers.map((data, at) => ({
    id: `r${at}`,
    at: new Date(2024, 0, 2, 3, 4, at).getTime(),
    data: { ...data },
  })),
});

test('what was saved of a form again and again is one record, and numbers are numbers', async () => {
  const answer = (entryId: string, revision: number, responses: object) => ({ entryId, revision, responses });
  const set = setOf(GENERIC_ENTRY_CONTRACT, [
    answer('a', 1, { seats: '9', code: '007' }),
    answer('a', 2, { seats: '10', hours: '7,5' }),
    answer('b', 1, { seats: '', code: '12', hours: '8' }),
  ]);
  // The second save of "a" gives the time and replaces seats, while the code from the first one
  // stays. "007" keeps the whole code column as text, "12" included; an empty answer doesn't stop
  // seats from being numbers.
  expect(await formRecords(set)).toEqual([
    { submittedAt: '2024-01-02 03:04:01', seats: 10, code: '007', hours: 7.5 },
    { submittedAt: '2024-01-02 03:04:02', seats: '', code: '12', hours: 8 },
  ]);
});

test('answers stand below the questions that people read', async () => {
  const set = setOf(GENERIC_ENTRY_CONTRACT, [
    { entryId: 'a', revision: 1, responses: { field_1: 'Аня', field_2: '3', name: 'x', name_2: 'y' } },
  ]);
  // Two fields are both labelled "Name", so each keeps its field name; otherwise one answer would
  // overwrite the other.
  const labels = new Map([
    ['field_1', 'Как вас зовут?'],
    ['field_2', 'Сколько человек придёт?'],
    ['name', 'Name'],
    ['name_2', 'Name'],
  ]);
  expect(await formRecords({ ...set, labels })).toEqual([
    {
      submittedAt: expect.any(String),
      'Как вас зовут?': 'Аня',
      'Сколько человек придёт?': 3,
      name: 'x',
      name_2: 'y',
    },
  ]);
});

test('an attempt at a quiz has its marks and the chosen words', async () => {
  const responses = [
    {
      questionId: 'q1',
      question: 'The capital of Norway?',
      userAnswers: ['B'],
      correct: true,
      answerOptions: [{ key: 'B', label: 'Oslo' }],
    },
  ];
  const attempt = {
    attemptId: 'a',
    assessmentId: 'q',
    revision: 1,
    userFullName: 'Ada',
    score: 1,
    maxScore: 1,
  };
  expect(await formRecords(setOf(ASSESSMENT_ENTRY_CONTRACT, [{ ...attempt, responses }]))).toEqual([
    {
      submittedAt: '2024-01-02 03:04:00',
      name: 'Ada',
      score: 1,
      maxScore: 1,
      percent: 100,
      passed: true,
      'The capital of Norway?': 'Oslo',
    },
  ]);
});
