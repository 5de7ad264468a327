/*
 * Checks where splitQuestion and splitClaim part a text, and that a text which can't be parted
 * comes back whole with a null tail. In the tables a null head stands for the input itself.
 */
import { expect, test } from 'vitest';
import { splitClaim, splitQuestion } from './split-text.ts';

const START = 'Do independent bakeries in towns pay for a weekly plan';

// The rows of repeated letters sit on the limits. A dash at 39 is too early and one at 40 is
// taken; 60 + 3 + 49 = 112 characters are too few, and 113 are enough.
test.each([
  [
    `${START} — before they have seen that it saves them any of their bread, or only after that?`,
    `${START}?`,
    'Before they have seen that it saves them any of their bread, or only after that?',
  ],
  [
    `${START}, or do they wait until a neighbour tells them that it has worked for somebody else?`,
    `${START}?`,
    'Do they wait until a neighbour tells them that it has worked for somebody else?',
  ],
  [
    `${START} (that is the question that everything else here hangs on); some of them say they would`,
    `${START} (that is the question that everything else here hangs on)`,
    'Some of them say they would',
  ],
  [`${'a'.repeat(39)} — ${'b'.repeat(90)}?`, null, null],
  [`${'a'.repeat(40)} — ${'b'.repeat(90)}?`, `${'a'.repeat(40)}?`, `B${'b'.repeat(89)}?`],
  [`${'a'.repeat(60)} — ${'b'.repeat(49)}`, null, null],
  [`${'a'.repeat(60)} — ${'b'.repeat(50)}`, 'a'.repeat(60), `B${'b'.repeat(49)}`],
])('the question %s', (question, head, tail) => {
  // The blanks around the question must be trimmed before it is measured, or the row of 112
  // characters would count as 114 and be parted.
  expect(splitQuestion(` ${question} `)).toEqual({ head: head ?? question, tail });
});

// The third claim is long enough, but its ", and" is followed by "what", which is not among the
// words that TURNS asks for there, so a list stays whole. The last has a "because" but is too
// short to be parted.
test.each([
  [
    'Bakeries throw away a fifth of what they bake, because nobody tells them on Monday what Friday will bring.',
    'Bakeries throw away a fifth of what they bake.',
    'Because nobody tells them on Monday what Friday will bring.',
  ],
  [
    'Bakers would pay for a plan that is right — even though most have a notebook that they trust more than any app.',
    'Bakers would pay for a plan that is right.',
    'Even though most have a notebook that they trust more than any app.',
  ],
  [
    'Bakers write down what they baked, what was sold before noon, what was given to neighbours, and what was thrown away.',
    null,
    null,
  ],
  ['Bakers pay because it saves them bread.', 'Bakers pay because it saves them bread.', null],
])('the claim %s', (claim, head, tail) => {
  expect(splitClaim(claim)).toEqual({ head: head ?? claim, tail });
});

test('of nothing there is no second half', () => {
  expect([splitQuestion(null), splitClaim(undefined)]).toEqual([
    { head: '', tail: null },
    { head: '', tail: null },
  ]);
});
