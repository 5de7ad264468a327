/*
 * Checks when two releases may be compared, how the change is worded, and which sentence is made
 * of the figures. `deploy` turns a short string of counts into a record with the one step `made`,
 * and two tables feed such records to `deployDelta`. The tests of `returnOf` and `lede` build
 * records of their own, since those need returns, versions or a second step.
 */
import { expect, test } from 'vitest';
import type { Deploy } from '#shared/service/admin/analytics/north-star.ts';
import { deployDelta, returnOf } from './deploy-delta.ts';
import { lede } from './north-star.tsx';

/**
 * Handed to `deployDelta` as the current time, so that an open window does not depend on the day
 * on which the tests run.
 */
const NOW = Date.parse('2026-03-10T12:00:00Z');
/** "46/78": 46 of 78 accounts. */
const deploy = (counts: string | null, signups = 99, firstAt = '2026-03-05T12:00:00Z') => {
  const [reached = 0, eligible = 0] = (counts ?? '').split('/').map(Number);
  // `null` leaves the step out of the record, while "0/0" records it with nobody measured.
  const steps: Deploy['steps'] = counts === null ? {} : { made: { reached, eligible } };
  return { steps, signups, firstAt };
};

// Where several reasons hold, the earlier check must win: "1/2" is also too few, but lacks a
// previous deploy first. The fourth row's window of seven days ends exactly at `NOW` and so counts
// as over.
test.each([
  [null, deploy('9/99'), 'no deploy recorded yet'],
  [deploy('0/0', 0), null, 'no sign-ups on this deploy yet'],
  [deploy(null), null, 'window open — first accounts are measured from 12 Mar'],
  [deploy('0/0', 9, '2026-03-03T12:00:00Z'), null, 'no account old enough yet'],
  [deploy('1/2'), null, 'no previous deploy to compare'],
  [deploy('9/29'), deploy('9/99'), 'too few measured yet (29 accounts)'],
  [deploy('9/30'), deploy(null), 'too few measured on the previous deploy (0)'],
  [deploy('2/40'), deploy('2/1200'), 'too rare to compare: 2 of 40 vs 2 of 1,200'],
])('what can’t be compared says why (%#)', (current, previous, reason) =>
  expect(deployDelta('made', 7, current, previous, NOW)).toEqual({ kind: 'none', reason }),
);

// The differences are 0.04, 0.3, −9.96, −10.4 and 12.5 points. The third keeps its decimal because
// its size is below 10 before rounding.
test.each([
  ['5004/10000', '5000/10000', '±0 pts', 'flat'],
  ['503/1000', '500/1000', '+0.3 pts', 'up'],
  ['4004/10000', '5000/10000', '−10.0 pts', 'down'],
  ['396/1000', '500/1000', '−10 pts', 'down'],
  ['625/1000', '500/1000', '+13 pts', 'up'],
])('%s after %s is %s', (current, previous, label, direction) =>
  expect(deployDelta('made', 7, deploy(current), deploy(previous), NOW)).toMatchObject({ label, direction }),
);

test('a return is only rated with enough accounts', () => {
  const texts = [undefined, [0, 0], [3, 19], [5, 20]].map((one) => {
    return returnOf(one && { back3: one[0]!, back3Base: one[1]! });
  });
  expect(texts).toEqual([
    { text: 'none measured yet', pct: null },
    { text: 'none measured yet', pct: null },
    { text: '3 of 19 came back — too few to rate', pct: null },
    { text: '25% came back on 3+ later days', pct: '25%' },
  ]);
});

test('the sentence is about the newest release of which enough accounts are old enough', () => {
  // Newest first: 1.9, 1.8 and 1.7. For `answered`, 1.9 has only 4 accounts and 1.8 just the 30
  // that are needed, so 1.8 is taken and 1.7 is not reached.
  const deploys = ['3/4', '9/30', '20/90'].map((answered, index) => {
    const [reached = 0, eligible = 0] = answered.split('/').map(Number);
    const steps = { made: { reached: 60, eligible: 100 }, answered: { reached, eligible } };
    return { steps, version: `1.${9 - index}`, signups: 100, firstAt: '', back3: 0, back3Base: 0 };
  });
  const steps = ['made', 'answered'].map((key) => ({ key, minAgeDays: 1 }));
  expect(lede({ steps, deploys })).toContain('signed up on 1.8, 60% made something within a day, and 30% had');
  // The newest one is compared with it by the first step, which needs less time.
  const newest = (reached: number) => ({ ...deploys[0]!, steps: { made: { reached, eligible: 100 } } });
  expect(
    [70, 80, 40].map((made) => lede({ steps, deploys: [newest(made), ...deploys.slice(1)] }).split('. ')[1]),
  ).toEqual([
    'On the newest release, 70% made something within a day: no clear change.',
    'On the newest release, 80% made something within a day: clearly more.',
    'On the newest release, 40% made something within a day: clearly fewer.',
  ]);
  expect(lede({ steps, deploys: deploys.slice(0, 1) })).toBe('Too few accounts are old enough yet to tell.');
});
