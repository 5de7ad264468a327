import { expect, test } from 'vitest';
import type { ResponsesAnalytics } from '#shared/responses/routes.ts';
import { liveTargetFromUrl, withLiveState } from './live-target.ts';
import { stepQuestion, swipeStep } from './one-question.tsx';
import { isChoiceField, namesByAnswer, optionText, questionsFrom } from './questions.ts';
import { arrivedIds, feedFrom, type LiveRow, respondentName } from './read-answers.ts';

const APP = 'http://app.test/app/';

test.each([
  ['ben/Class%207b/index.html?live=1', { filePath: 'ben/Class 7b/index.html', present: false, q: 0 }],
  ['ben/50%off.HTM?live=1&present=1&q=3', { filePath: 'ben/50%off.HTM', present: true, q: 2 }],
  ['ben/a.html?live=1&q=abc', { filePath: 'ben/a.html', present: false, q: 0 }],
  ['ben/a.html?live=1&q=0', { filePath: 'ben/a.html', present: false, q: 0 }],
  ['a.html?live=1', null],
  ['ben/a.html', null],
  ['ben/a.csv?live=1', null],
])('the address %s', (address, target) => expect(liveTargetFromUrl(APP + address)).toEqual(target));

test('the state is written into the address, and out of it', () => {
  const address = `${APP}ben/a.html?view=x#top`;
  const written = withLiveState(address, { present: true, q: 2 });
  expect(written).toBe('/app/ben/a.html?view=x&live=1&present=1&q=3#top');
  expect(withLiveState(`http://app.test${written}`, null)).toBe('/app/ben/a.html?view=x#top');
  expect(withLiveState(address, { present: true, q: 0 })).not.toContain('q=');
  expect(withLiveState('no address', null)).toBe('no address');
});

test.each<[Partial<LiveRow>, string | null]>([
  [{ respondent: { displayName: ' Mia ' }, submitterUserDisplayName: 'Account' }, 'Mia'],
  [{ submitterUserDisplayName: 'Account', data: { full_name: 'Typed' } }, 'Account'],
  [{ data: { responses: { your_name: 'Nested' } } }, 'Nested'],
  [{ data: { responses: [{ name: 'Nobody' }], name: { toString: 1 } } }, null],
  [{ data: JSON.parse('{"__proto__":{"name":"Nobody"}}') }, null],
])('%j is from %s', (row, name) => expect(respondentName({ id: '1', ...row })).toBe(name));

test('the feed begins with the latest, and tells what has come since', () => {
  const rows: LiveRow[] = [
    { id: 'old', submittedAt: '2026-01-01T10:00:00Z', data: { score: 1, maxScore: 0 } },
    { id: 'new', submittedAt: '2026-01-01T11:00:00Z', data: { score: 2, maxScore: 3 } },
    { id: 'odd', submittedAt: 'no time' },
  ];
  const feed = feedFrom(rows);
  expect(feed.map(({ id, at, score }) => [id, at !== null, score])).toEqual([
    ['new', true, { got: 2, max: 3 }],
    ['old', true, null],
    ['odd', false, null],
  ]);
  expect(arrivedIds(null, feed)).toEqual([]);
  expect(arrivedIds(feed.slice(1), feed)).toEqual(['new']);
});

const row = (name: string, answers: string[], keys = ['B']): LiveRow => ({
  id: name,
  data: { userFullName: name, responses: [{ questionId: 'q1', answerKeys: keys, userAnswers: answers }] },
});

test('a quiz shows its right answer though nobody chose it, behind what was chosen', () => {
  const options = ['A', 'B', 'C'].map((key) => ({ key, label: `Option ${key}` }));
  const answers = [
    { answer: 'C', count: 1, pct: 50, correct: false },
    { answer: 'A', count: 1, pct: 50, correct: true },
    { answer: '(no answer)', count: 0, pct: 0, correct: false },
  ];
  const asked = { questionId: 'q1', question: 'Which?', answers, options, timesAnswered: 2, pctCorrect: 120 };
  const analytics = { assessment: { questions: [asked] } } as unknown as ResponsesAnalytics;
  const rows = [row('Mia', ['C']), row('Leo', ['C']), row('Mia', ['C']), row('Ida', [])];
  const [question] = questionsFrom(analytics, rows);
  expect(question).toMatchObject({ text: 'Which?', kind: 'quiz', answered: 2, pctCorrect: 100 });
  expect(question!.bars.map(({ label, text, correct }) => [label, text, correct])).toEqual([
    ['A', 'Option A', true],
    ['C', 'Option C', false],
    ['B', 'Option B', true],
    ['(no answer)', undefined, false],
  ]);
  expect([...namesByAnswer(rows, [question!]).get('q1')!]).toEqual([
    ['C', ['Mia', 'Leo']],
    ['(no answer)', ['Ida']],
  ]);
  // Before "Option A" was put in front, the others had the letters before theirs.
  const before = [
    { key: 'A', label: 'Option B' },
    { key: 'B', label: 'Option C' },
  ];
  const old: LiveRow = {
    id: 'old',
    data: {
      userFullName: 'Old',
      responses: [{ questionId: 'q1', answerKeys: ['A'], userAnswers: ['B'], answerOptions: before }],
    },
  };
  const [again] = questionsFrom(analytics, [old]);
  expect(again!.bars.filter(({ label }) => label === 'B')).toMatchObject([{ text: 'Option B', correct: true }]);
  expect([...namesByAnswer([old], [again!]).get('q1')!]).toEqual([['C', ['Old']]]);
  const essay = { ...asked, marked: 0, pctCorrect: 0 };
  const unmarked = { assessment: { questions: [essay] } } as unknown as ResponsesAnalytics;
  expect(questionsFrom(unmarked, [])[0]).not.toHaveProperty('pctCorrect');
  expect(optionText('A, C', options)).toBe('Option A, Option C');
  expect(optionText('A, X', options)).toBeUndefined();
});

test.each([
  [{ name: 'pet', type: 'radio' }, 9, 9, true],
  [{ name: 'pet', type: 'string' }, 9, 99, false],
  [{ name: 'pet', type: 'string' }, 3, 3, false],
  [{ name: 'pet', type: 'string' }, 2, 5, true],
  [{ name: 'age', type: 'number' }, 2, 5, false],
  [{ name: 'yourName', type: 'string' }, 2, 5, false],
  [{ name: 'surname_of_ship', type: 'string' }, 2, 5, true],
  [{ name: 'pet', type: 'radio', archived: true }, 2, 5, false],
])('the field %j with %i values in %i answers', (field, values, total, is) => {
  const distribution = Array.from({ length: values }, (_, at) => ({ value: `v${at}`, count: 1, percent: 1 }));
  expect(isChoiceField({ ...field, distribution }, total)).toBe(is);
});

test('the choices of a plain form are counted, with who made them', () => {
  const distribution = [
    { value: 'Cake', count: 1, percent: 33 },
    { value: 'A lamp', count: 2, percent: 67 },
  ];
  const analytics = {
    submissions: { total: 3 },
    fields: [{ name: 'brings', label: '', type: 'multi', distribution }],
  } as unknown as ResponsesAnalytics;
  const rows: LiveRow[] = [{ id: '1', data: { name: 'Ida', brings: ['Cake', 'A lamp'] } }];
  const questions = questionsFrom(analytics, rows);
  expect(questions).toMatchObject([
    { id: 'brings', text: 'brings', answered: 3, bars: [{ label: 'A lamp' }, {}] },
  ]);
  expect(namesByAnswer(rows, questions).get('brings')?.get('Cake')).toEqual(['Ida']);
});

test('questions are stepped to their ends, and only by a flat swipe', () => {
  expect([stepQuestion(0, -1, 3), stepQuestion(1, 1, 3), stepQuestion(9, 0, 3)]).toEqual([0, 2, 2]);
  expect([
    swipeStep(-70, 60, false),
    swipeStep(-70, 40, false),
    swipeStep(-70, 40, true),
    swipeStep(59, 0, false),
  ]).toEqual([0, 1, -1, 0]);
});
