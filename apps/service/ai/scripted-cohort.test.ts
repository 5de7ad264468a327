/*
 * Feeds one run of page text to questionsIn and, wrapped as a request, to scriptedCohort, to check
 * what is read and what is answered.
 */
import { expect, test } from 'vitest';
import { questionsIn, scriptedCohort } from './scripted-cohort.ts';

/**
 * Holds the awkward cases: no space after "1.", digits inside options, a question without options,
 * and a second quiz that starts again at 1 after the button.
 */
const TEXT =
  'Coast Your name 1.What does a limpet do when the tide goes out? It swims after the water It clamps itself to its rock ' +
  '2. When do we start? At 12:00 At 13:10 3. Why? Hand in Another quiz 1. What? Yes No Hand in';

test('the questions of the first quiz are found in the text of a page', () => {
  expect(questionsIn(TEXT)).toEqual([
    {
      question: 'What does a limpet do when the tide goes out?',
      options: ['It swims after the water', 'It clamps itself to its rock'],
    },
    { question: 'When do we start?', options: ['At 12:00', 'At 13:10'] },
    { question: 'Why?', options: [] },
  ]);
});

test('a class answers in as many lines as it has people, and knows what is right', () => {
  const lines = scriptedCohort(`Write exactly 3 lines <page><page-text>${TEXT}</page-text></page>`).split('\n');
  expect(lines).toHaveLength(3);
  // An unknown answer would fall back to the first option, key A, so B shows that the right one
  // was found.
  expect(JSON.parse(lines[0]!).responses[0]).toMatchObject({ questionId: 'q1', answerKeys: ['B'] });
  expect(scriptedCohort('A page without questions')).not.toContain('{');
});
