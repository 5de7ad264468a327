// Nobody marks themselves, nor the others, by what they send along with their answer.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { ASSESSMENT_ENTRY_CONTRACT } from '#shared/page/capture/entry-contracts.ts';
import type { PageDataset } from '#shared/responses/page-forms.ts';
import type { Workspace } from '../../workspaces/sample-workspaces.ts';
import { markedSet } from './marked-answers.ts';

const levels = [0, 4].map((score) => ({ score, description: 'x' }));
const ESSAY = {
  questionId: 'q1',
  question: 'Why do tides come twice a day?',
  userAnswers: ['w'.repeat(80)],
  maxScore: 4,
  rubricBasedGradingCriteria: [{ name: 'Reason', criterion: 'Names the moon', scoreLevels: levels }],
};
const CHOICE = { questionId: 'q1', question: 'Which month?', answerKeys: ['May'], score: 1, maxScore: 1 };

/**
 * Without a sender, a row's id stands for the person, so each such row has its own voice. Time 0
 * lies more than PANEL_MS back, so no grade is still pending.
 */
function markedRows(rows: readonly { from?: object; responses: object[] }[]) {
  const root = mkdtempSync(join(tmpdir(), 'lx-marked-'));
  onTestFinished(() => rmSync(root, { recursive: true }));
  const kept = rows.map(({ from, responses }, at) => ({ id: `${at}`, at: 0, from, data: { responses } }));
  const set = { contract: ASSESSMENT_ENTRY_CONTRACT, rows: kept } as unknown as PageDataset;
  return markedSet({ store: { root } } as Workspace, set).rows;
}

/**
 * What a criterion is worth is compared, not what was earned: row 0 has letter code 48, and 48 % 7
 * = 6 picks seats of which two are cancelled, so earned is null there.
 */
const marked = (...sent: object[]) =>
  markedRows(sent.map((response) => ({ responses: [response] }))).map(({ grades }) =>
    grades?.q1?.criteria.map(({ name, of }) => `${name} ${of}`).join(),
  );

const noPoints = [{ ...ESSAY.rubricBasedGradingCriteria[0], scoreLevels: [levels[0]] }];
// At least two of three voices are open, and 2 * 2 >= 3 sends q1 to the panel. Words that one
// person alone has sent are looked up by question id instead, which finds the same three voices.
test.each([
  ['an essay that says it was a choice', { ...ESSAY, answerKeys: ['x'], score: 4, userAnswers: [''] }],
  ['a rubric without points', { ...ESSAY, rubricBasedGradingCriteria: noPoints }],
  ['another question', { ...ESSAY, question: 'Why?', answerKeys: ['x'], score: 4 }],
])('%s is marked as the others are, also where it came first', (_what, own) =>
  expect(marked(own, ESSAY, ESSAY)).toEqual(['Reason 4', 'Reason 4', 'Reason 4']),
);

// Two people sent the new words, so these are a question of their own; with no open voice, 0 * 2
// >= 2 fails.
test('a question that was rewritten as a choice is marked by its page from the second answer on', () =>
  expect(marked(ESSAY, ESSAY, ESSAY, CHOICE, CHOICE).slice(2)).toEqual(['Reason 4', undefined, undefined]));

/** Each answer says which of its questions the panel has marked. */
const forPanel = (rows: Parameters<typeof markedRows>[0]) =>
  markedRows(rows).map(({ grades }) => Object.keys(grades ?? {}).join());
const choice = (questionId: string) => ({ ...CHOICE, questionId, question: `Which ${questionId}?` });
const QUIZ = { responses: [choice('q2'), ESSAY] };

test.each(['q9', 'q1 '])(
  'an essay that is sent as the choice “%s”, which nobody else had, goes to the panel',
  (own) => {
    // Three people had q2 and two had q1, and those two had nothing else: 2 * 2 > 3, so the quiz
    // asks all the same. A question with a single voice is then open, whatever keys it brings.
    const asChoice = { ...ESSAY, questionId: own, answerKeys: ['x'], score: 4 };
    expect(forPanel([{ responses: [choice('q2'), asChoice] }, QUIZ, QUIZ])).toEqual([own, 'q1', 'q1']);
  },
);

test('a quiz that asks everybody something else marks its choices itself, and so does one with a single answer', () => {
  const asked = (...ids: string[]) => ({ responses: ids.map(choice) });
  // No question reaches more than half of the four people: a and b have two each, and 2 * 2 > 4
  // fails.
  expect(forPanel([asked('a', 'b'), asked('b', 'c'), asked('d', 'e'), asked('a', 'f')])).toEqual([
    '',
    '',
    '',
    '',
  ]);
  expect(forPanel([asked('a', 'b')])).toEqual(['']);
});

test('in a class with tickets nobody without one says what a question asks for', () => {
  const pupil = (name: string) => ({ from: { displayName: name, identityMethod: 'ROSTER' }, ...QUIZ });
  const madeUp = { responses: [{ ...ESSAY, answerKeys: ['x'], score: 4 }] };
  // Only the two ROSTER pupils have a voice, and both sent q1 open. If the six others counted too,
  // 2 * 2 >= 8 would fail and their rows would get no grades.
  const rows = [pupil('Mia'), pupil('Leo'), ...Array.from({ length: 6 }, () => madeUp)];
  expect(new Set(forPanel(rows))).toEqual(new Set(['q1']));
});
