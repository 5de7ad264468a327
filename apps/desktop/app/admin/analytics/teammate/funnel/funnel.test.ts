/*
 * Checks the verdicts and sentences of compareMessages, and what stepRows says about each step of
 * a funnel. The first test is a table of message lists with the expected call and text. The second
 * builds small funnels from three counts and looks at the edges: tiny shares, an empty base and a
 * first step without people.
 */
import { expect, test } from 'vitest';
import type { TeammateFunnel } from '#shared/service/admin/analytics/teammate-funnel.ts';
import { compareMessages } from './compare-messages.ts';
import { stepRows } from './step-rows.ts';

const message = (label: string, signedUp: number, right: number): TeammateFunnel['byMessage'][number] => ({
  label,
  signedUp,
  steps: { answered_right: right },
  rightRate: right / signedUp,
});
/**
 * Has the most sign-ups and the best rate, about 89%, so it would take a place and change the
 * results if it weren't left out.
 */
const none = message('(no message)', 900, 800);

// “close” and “closer” mark the border between a win and a tie: with 100 sign-ups on each side, 50
// against 36 is decided and 49 against 36 is not.
test.each([
  ['nothing', [], 'none', 'Only one ad message so far — nothing to compare.'],
  ['one message', [none, message('x', 80, 8)], 'none', 'Only one ad message so far — nothing to compare.'],
  [
    'few sign-ups',
    [message('x', 1200, 8), none, message('y', 49, 9)],
    'early',
    'Too early to call: 1,200 and 49 sign-ups (at least 50 each).',
  ],
  [
    'nobody got it',
    [message('x', 80, 0), message('y', 60, 0)],
    'tie',
    'No clear winner yet: 0% vs 0% got the right file.',
  ],
  ['close', [message('x', 100, 50), message('y', 100, 36)], 'a', /^"x" wins: 50% .* vs 36% for "y"\.$/],
  ['closer', [message('x', 100, 49), message('y', 100, 36)], 'tie', /49% vs 36%/],
  ['the second', [message('x', 100, 20), message('y', 90, 45)], 'b', /^"y" wins: 50% of its sign-ups/],
] as const)('two messages: %s', (_, byMessage, call, text) => {
  const compared = compareMessages(byMessage);
  expect(compared.call).toBe(call);
  // A plain string passes when it occurs anywhere in the text, a pattern when it matches.
  expect(compared.text).toMatch(text);
});

test('a step says what was lost, who still has time, and who skipped the one before', () => {
  // Each step has somebody pending, so the null expected for the second one shows that only week2
  // speaks of it.
  const step = { label: '', rateOfPrev: 0, dropped: 0, base: 0, pending: 1 };
  // Holds just the fields that stepRows reads, hence the cast. The key “constructor” is
  // deliberate: reachedAtAll has no such entry, but a plain property lookup would find the one
  // that objects inherit. The lookup through a Map finds nothing, so `outside` is 0.
  const funnelOf = (people: number[]): TeammateFunnel =>
    ({
      funnel: {
        steps: [
          { ...step, key: 'signed_up', people: people[0]! },
          {
            ...step,
            key: 'constructor',
            people: people[1]!,
            rateOfPrev: 0.001,
            dropped: 999,
            base: people[0]!,
          },
          { ...step, key: 'week2', people: people[2]!, dropped: 1 },
        ],
        reachedAtAll: { signed_up: 5, week2: 4 },
      },
      biggestDrop: 'constructor',
    }) as unknown as TeammateFunnel;
  const [first, second, third] = stepRows(funnelOf([1000, 1, 0]));
  expect(first).toMatchObject({ width: 100, share: '1,000 signed up', drop: null, pending: null, outside: 0 });
  // 1 of 1,000 would round to a width of 0, but a step with people gets at least 2. The loss of
  // 999 is 99.9% and reads as 100%.
  expect(second).toMatchObject({
    width: 2,
    share: '<1% of the step before',
    drop: 'Lost 999 here (100%)',
    pending: null,
    isBiggest: true,
    outside: 0,
  });
  const pending = '1 is still in their first two weeks';
  // The base is 0, so the loss has a dash for its share. Four got to week 2 at all and none
  // through every step, which leaves 4 outside.
  expect(third).toMatchObject({ width: 0, drop: 'Lost 1 here (—)', pending, outside: 4 });
  // With nobody in the first step there is nothing to measure against, so even the step with 3
  // people has no width.
  expect(stepRows(funnelOf([0, 3, 0])).map(({ width }) => width)).toEqual([0, 0, 0]);
});
