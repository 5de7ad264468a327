/*
 * Pins down the exact wording and rounding of what the pilot page says: durations, the opening
 * sentence, the speed line, the verdicts on a team and the steps of the flow. The cases are plain
 * data without rendering, and those for the sentences change a few fields of one shared overview.
 * Since whole strings are compared, a new wording in the code has to be changed here too.
 */
import { expect, test } from 'vitest';
import type { PilotOverview, PilotTeam, PilotTeams } from '#shared/service/admin/analytics/teammate-pilot.ts';
import { fmtDuration } from './durations.ts';
import { flowRows } from './flow-rows.ts';
import { lede, speedFact, teamChecks } from './verdicts.ts';

// The edges are where a rounded value moves on to the next unit: 59,500 ms is 59.5 s, which rounds
// to 60 s and so reads as 1 min. In the same way 59.5 min becomes 1 h, and 36 hours are 1.5 days,
// shown as 2.
test.each([
  [null, '—'],
  [59_499, '59 s'],
  [59_500, '1 min'],
  [3_570_000, '1 h'],
  [5_400_000, '1 h 30 min'],
  [86_400_000, '1 day'],
  [129_600_000, '2 days'],
])('%s ms is %s', (ms, text) => expect(fmtDuration(ms)).toBe(text));

const spread = { n: 0, p50: null, p90: null };
/**
 * One team that clears every bar, with offers but no delivery times; each case spreads its changes
 * over it.
 */
const overview: PilotOverview = {
  teams: 1,
  clearTeams: 1,
  installedTeams: 1,
  retainedTeams: 1,
  safety: { unsafe: 0, toCheck: 0 },
  ended: 4,
  success: 0.75,
  firstOffer: { n: 4, p50: 90_000, p90: 90_000 },
  delivery: spread,
};
/**
 * Only the bars and the window are filled in, as lede reads nothing else of the answer; the cast
 * covers the rest.
 */
const answer = { bars: { minActiveComputers: 3, retainedWeeks: 2 }, window: { days: 30 } } as PilotTeams;

// The const assertion keeps each scope a literal, which lede asks for. In the case of 5 teams,
// installedTeams stays 1 from the shared overview, hence the 4 without enough computers.
test.each([
  [
    {},
    'pilot',
    'The one pilot team clears every bar. 75% of finished asks ended with a file; half had choices within 2 min.',
  ],
  [{ teams: 0 }, 'all', 'No team has used Tiravel yet.'],
  [
    { safety: { unsafe: 1, toCheck: 2 } },
    'all',
    "Stop: 1 delivery in the last 30 days came from a computer that was not the owner's. Nothing else matters until that is 0.",
  ],
  [
    { teams: 5, retainedTeams: 4, safety: { unsafe: 0, toCheck: 1 }, ended: 0 },
    'all',
    '1 of 5 teams clears every bar — 4 without 3 computers in use, 1 not asking 2 weeks in 4, 1 delivery to look at. No cross-device ask has finished in the last 30 days.',
  ],
  [
    { teams: 2, clearTeams: 0, installedTeams: 2, retainedTeams: 2, firstOffer: spread },
    'pilot',
    'None of the 2 pilot teams clears every bar yet. 75% of finished asks ended with a file.',
  ],
] as const)('%j of %s teams', (change, scope, text) => {
  expect(lede({ ...overview, ...change }, scope, answer)).toBe(text);
});

test('speed, with and without a file', () => {
  expect(speedFact(overview)).toBe('9 in 10 within 2 min · no file delivered yet');
  const delivery = { n: 1, p50: 1000, p90: 60_000 };
  expect(speedFact({ ...overview, firstOffer: spread, delivery })).toBe(
    'no ask has had choices offered yet · a file landed in 1 s (half) / 1 min (9 in 10)',
  );
});

test('a team clears the bars only if all it has delivered was safe and looked at', () => {
  // Two of the four weeks have asks, which just meets the bar of 2.
  const team = { installed: { activeComputers: 3 }, weeks: [0, 1, 0, 4], safety: { unsafe: 0, toCheck: 0 } };
  const checks = (change: object) => teamChecks({ ...team, ...change } as PilotTeam, answer.bars);
  expect(checks({})).toEqual({ installed: 'pass', safety: 'pass', retained: 'pass', clears: true });
  expect(checks({ safety: { unsafe: 0, toCheck: 1 } })).toMatchObject({ safety: 'check', clears: false });
  // Nine asks in a single week are still one active week, so the team isn't retained.
  expect(checks({ safety: { unsafe: 1, toCheck: 1 }, weeks: [0, 9, 0, 0] })).toMatchObject({
    safety: 'fail',
    retained: 'fail',
  });
});

test('the flow compares each step with the one before', () => {
  // 199 of 200 is 99.5%, which is shown as 100%, while the one that is left reads as <1%. The last
  // step follows a 0, so it has neither a share nor a loss.
  const rows = flowRows({ asked: 200, looked: 1, offered: 0, delivered: 0 });
  expect(rows.map(({ width }) => width)).toEqual([100, 1.5, 0, 0]);
  expect(rows.map(({ share }) => share)).toEqual([
    'every cross-device ask',
    '<1% of the step before',
    '0% of the step before',
    '—',
  ]);
  expect(rows.map(({ drop }) => drop)).toEqual([null, 'Lost 199 here (100%)', 'Lost 1 here (100%)', null]);
});
