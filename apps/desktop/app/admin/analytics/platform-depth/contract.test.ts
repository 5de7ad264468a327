// An answer that isn't what was agreed is refused by the name of its first wrong field.
import { expect, test } from 'vitest';
import type { Flywheel, FlywheelStage, GenDepth } from '#shared/service/admin/analytics/platform-depth.ts';
import { parseFlywheel } from './flywheel.ts';
import { parseGenDepth } from './gen-depth.ts';
import { convChip } from './rates.ts';
import { convSteps } from './steps.tsx';

/**
 * An answer that is taken as it stands. Some fields that may be null are null and others are
 * filled, so both ways are tried; the tests below spoil one field of it at a time.
 */
const DEPTH: GenDepth = {
  windowDays: 30,
  since: '2026-03-01T00:00:00Z',
  actorFilter: { people: 'real', excluded: ['team'] },
  kAnonMinWorkspaces: 5,
  degraded: [],
  totals: { runs: 4, distinctUsers: 2, distinctWorkspaces: 2, meanRunsPerUser: 2, medianRunsPerUser: null },
  series: null,
  concentration: {
    totalRuns: 4,
    totalUsers: null,
    top1Runs: 3,
    top1Pct: null,
    top5Runs: 4,
    top5Pct: 100,
    top10Runs: 4,
    top10Pct: 100,
    truncated: false,
  },
  runsPerUserHistogram: [{ bucket: '1 run', users: 1, minRuns: 1, maxRuns: null }],
  perUserTruncated: false,
  newVsReturning: null,
  byActorType: [],
  byCallId: [{ key: 'page.plan', runs: 4, distinctUsers: 2 }],
};

/**
 * The cast lets a test give a plain string as the key, which the type wouldn't take.
 */
const stage = (key: string, distinctUsers: number | null): FlywheelStage =>
  ({ key, label: key, count: 3, distinctUsers, stepConversionPct: null }) as FlywheelStage;
/**
 * The rate has no note, so the tests can add one and see what becomes of it.
 */
const FLYWHEEL: Flywheel = {
  stages: [stage('generated', 3), stage('published', 1)],
  windowDays: 30,
  since: '2026-03-01T00:00:00Z',
  degraded: ['series'],
  submissions: null,
  series: null,
  rates: [{ from: 'a', to: 'b', unit: 'people', numerator: 1, denominator: 3, pct: 33.3 }],
  collection: { lifetime: true, publishedPages: 3, pagesWithAtLeastOneRealSubmission: 1, pct: 33.3 },
};

/** The answer with one field changed: "rates.0.note". Undefined takes it away. */
function changed(whole: object, path: string, value: unknown): unknown {
  // The constants are shared by the tests, so only a copy may be changed.
  const copy = structuredClone(whole) as Record<string, unknown>;
  const names = path.split('.');
  const last = names.pop()!;
  // Walks to what holds the last name: for "rates.0.note" through `rates` to its first item. An
  // index works as a name in a list.
  const place = names.reduce<Record<string, unknown>>((of, name) => of[name] as typeof of, copy);
  place[last] = value;
  // Going through JSON drops a field that is undefined, so it is really missing, as in an answer
  // that was sent.
  return JSON.parse(JSON.stringify(copy));
}

test('what was agreed is taken, and nothing else with it', () => {
  // The extra field has to be gone, not just put up with.
  expect(parseGenDepth({ ...DEPTH, guess: 7 })).toEqual(DEPTH);
  // The list of unknown keys is there even when there are none.
  expect(parseFlywheel(FLYWHEEL)).toEqual({ ...FLYWHEEL, unknownStageKeys: [] });
  // A note of null comes out like no note at all.
  expect(parseFlywheel(changed(FLYWHEEL, 'rates.0.note', null)).rates).toEqual(FLYWHEEL.rates);
});

// Nothing is converted or filled in: the text "4" is no number, a missing `totals` isn't the null
// that would be allowed, and an empty list is no object. Items of a list are named by their index
// in brackets.
test.each([
  ['concentration.top1Runs', null, 'gen-depth.concentration.top1Runs — expected a number'],
  ['totals.runs', '4', 'gen-depth.totals.runs — expected a number'],
  ['totals', undefined, 'gen-depth.totals — expected an object'],
  ['degraded', ['series', 4], 'gen-depth.degraded[1] — expected a text'],
  ['byCallId.0', [], 'gen-depth.byCallId[0] — expected an object'],
])('%s as %j breaks the contract of the depth', (path, value, message) => {
  expect(() => parseGenDepth(changed(DEPTH, path, value))).toThrow(message);
});

// `lifetime` has to be true itself; another boolean won't do. The note may be missing, but if
// there is one it has to be a text.
test.each([
  [
    'collection.lifetime',
    false,
    'flywheel-funnel.collection.lifetime — expected true (the ratio is lifetime, not windowed)',
  ],
  ['stages.1.count', 'many', 'flywheel-funnel.stages[1].count — expected a number'],
  ['rates.0.note', 7, 'flywheel-funnel.rates[0].note — expected a text'],
])('%s as %j breaks the contract of the flywheel', (path, value, message) => {
  expect(() => parseFlywheel(changed(FLYWHEEL, path, value))).toThrow(message);
});

test('a rung that nobody knows is set aside, whatever else is in it', () => {
  // The rung has nothing but a key. A known one would be refused without its label and count.
  // "constructor" is inherited by plain objects, so it also shows that such a name isn't taken for
  // a known key.
  const { stages, unknownStageKeys } = parseFlywheel(changed(FLYWHEEL, 'stages.0', { key: 'constructor' }));
  expect([stages?.map(({ key }) => key), unknownStageKeys]).toEqual([['published'], ['constructor']]);
});

test('a rate is only shown from the rung right before', () => {
  // Three rungs have two neighbouring pairs, but generated and submitted don't follow on each
  // other directly, so that pair is left out. The other one stays, although submitted doesn't know
  // its number of people.
  const steps = convSteps([stage('generated', 3), stage('submitted', null), stage('responses_viewed', 2)]);
  expect(steps.map(({ from, to }) => [from, to])).toEqual([['submitted', 'responses_viewed']]);
});

// Both limits belong to the better side: 50 is already good and 15 still a warning. Without a
// figure there is no judgement.
test.each([
  [50, 'good'],
  [49.9, 'warn'],
  [15, 'warn'],
  [14.9, 'bad'],
  [null, 'neutral'],
])('a conversion of %s is %s', (pct, tone) => expect(convChip(pct)).toBe(tone));
