/*
 * Checks the rules that turn figures into severities, alerts, row tones and the scope's title,
 * without drawing anything. Healthy figures serve as the base, and each case overlays only what it
 * is about, so the result can come from that change alone. Many cases sit right on a threshold and
 * change their result when one in `THRESHOLDS` moves. The sticky alerts are run as a sequence,
 * where each state is the input of the next.
 */
import { expect, test } from 'vitest';
import type { CriticalPaths, ServiceOverview } from '#shared/service/admin/command-center.ts';
import { rowTone } from './person-timeline.tsx';
import { criticalPathsOverallSeverity, tilesOverallSeverity } from './severity.ts';
import { type AlertCandidate, evaluateAlerts, NO_ALERTS } from './sticky-alerts.ts';
import { scopeBadgeTitle } from './tiles.tsx';

/**
 * 100 tries are enough for each path to be judged, so "ok" comes from the failures and not from
 * too few tries.
 */
const FINE = { tries: 100, failed: 0 };
const PATHS: CriticalPaths = { save: FINE, submit: FINE, auth: FINE, rate429: { count: 0 } };
/**
 * Overlays are shallow: a given `postgres` replaces the whole entry, so it has to bring its own
 * status. The cast is needed because only the fields that the severities read are filled in.
 */
const overview = (infra: object, gen: object, inference = { state: 'running', healthy: true }) =>
  ({
    infra: { postgres: { status: 'up' }, redis: { status: 'up' }, s3: { status: 'up' }, ...infra },
    inference,
    gen: { failed15m: 0, running: 0, waiting: 0, stale: 0, ...gen },
    paths: PATHS,
  }) as ServiceOverview;
/**
 * Exactly `PG_CONN_WARN`, which already warns.
 */
const FULL = { postgres: { status: 'up', pct: 80 } };
const DOWN = { status: 'down' };

// The pairs show that the worst finding wins whatever its place: a warning about connections gives
// way to a cache that is down. Five failures are a spike with none running, but not with six.
test.each([
  ['nothing known', undefined, 'ok'],
  ['all well', overview({}, {}), 'ok'],
  ['many connections', overview(FULL, {}), 'warn'],
  ['many connections, no cache', overview({ postgres: FULL.postgres, redis: DOWN }, {}), 'err'],
  ['fewer failed than run', overview({}, { failed15m: 5, running: 6 }), 'ok'],
  ['as many failed as make a spike', overview({}, { failed15m: 5 }), 'err'],
  ['stale runs', overview({}, { stale: 3 }), 'warn'],
  ['stale runs, no database', overview({ postgres: DOWN }, { stale: 3 }), 'err'],
  ['a server that starts', overview({}, {}, { state: 'pending', healthy: false }), 'ok'],
  ['a server that is silent', overview({}, {}, { state: 'running', healthy: false }), 'err'],
])('tiles with %s are as bad as that', (_, given, severity) =>
  expect(tilesOverallSeverity(given)).toBe(severity),
);

// 19 failures of 19 stay "ok", one try short of the 20 that saves need. 1 of 100 is exactly the
// warning share of 0.01, and 5 of 10 sign-ins exactly the alert share of 0.5.
test.each([
  [{}, 'ok'],
  [{ save: { tries: 19, failed: 19 } }, 'ok'],
  [{ save: { tries: 100, failed: 1 } }, 'warn'],
  [{ save: { tries: 100, failed: 1 }, auth: { tries: 10, failed: 5 } }, 'err'],
  [{ rate429: { count: 20 } }, 'warn'],
])('paths with %j are %s', (paths, severity) =>
  expect(criticalPathsOverallSeverity({ ...PATHS, ...paths })).toBe(severity),
);

// The index of a step serves as its time, so `since` reads as the step in which an alert became
// active.
test('an alert shows when it persists, keeps its beginning, and has to persist anew once it was gone', () => {
  const old: AlertCandidate = { id: 'old', severity: 'warn', detail: '3 of 9' };
  const bad: AlertCandidate = { id: 'bad', severity: 'err', detail: '' };
  const later: AlertCandidate = { id: 'later', severity: 'warn', detail: '' };
  const steps = [
    [old],
    [old],
    [{ ...old, detail: '4 of 9' }, later, bad],
    [later, old, bad],
    [later, bad],
    [old],
  ];
  let state = NO_ALERTS;
  const shown = steps.map((candidates, now) => {
    state = evaluateAlerts(state, candidates, now);
    return state.active.map(({ id, detail, since }) => `${id} ${since} ${detail}`.trim());
  });
  // "old" is there in steps 0 and 1, so it shows from 1 and keeps that through a changed detail.
  // In step 3 "bad" leads as the only error, and "old" precedes "later" because 1 is before 3.
  // Missing in step 4, "old" starts again at a streak of one in step 5 and doesn't show.
  expect(shown).toEqual([
    [],
    ['old 1 3 of 9'],
    ['old 1 4 of 9'],
    ['bad 3', 'old 1 3 of 9', 'later 3'],
    ['bad 3', 'later 3'],
    [],
  ]);
});

// Outcomes come in mixed case on purpose: the tone must not depend on it.
test.each([
  ['error', '', 'err'],
  ['gen', 'failed', 'err'],
  ['gen', 'COMPLETED', 'neutral'],
  ['ai', 'RATE_LIMIT', 'warn'],
  ['ai', 'Error', 'err'],
  ['event', 'Failed', 'warn'],
] as const)('a row "%s %s" is %s', (type, outcome, tone) => expect(rowTone({ type, outcome })).toBe(tone));

// Without a number of pods the title counts 0, and 0 takes the plural.
test('the scope names one pod as one', () => {
  expect(scopeBadgeTitle({ isFleetWide: true, pods: 1 })).toContain('all 1 live pod and');
  expect(scopeBadgeTitle({ isFleetWide: true })).toContain('all 0 live pods and');
});
