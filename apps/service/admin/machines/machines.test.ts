// The played machines behave as real ones: what fails is the same for all who look, and a start takes its time.
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { SERVICE_VERSION } from '../../platform/service-version.ts';
import { historyUntil } from '../history/history.ts';
import { deploymentAt } from './deployment.ts';
import { InferenceServer } from './inference-server.ts';
import { serverLog } from './server-log.ts';
import { utilizationAt } from './utilization.ts';

/**
 * Checks the machine reports against the same invented history that they are made from, at a fixed
 * noon. Trouble times come out of that history instead of being written down here, so the tests
 * hold for whatever troubles it has, as long as the needed kinds occur. The inference server is
 * moved through its states by setting the clock.
 */
const NOON = Date.UTC(2026, 10, 18, 12);
const ALL = { level: '', text: '', failuresOnly: false } as const;

// Only `Date` is faked: the code under test reads the clock and sets no timers.
beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'], now: NOON }));
afterEach(() => void vi.useRealTimers());

test('while the database is in trouble, its check, its figures and the log say the same', () => {
  // Needs a database trouble of this kind within the day before noon; without one the
  // destructuring throws.
  const { from, to, signature } = historyUntil(NOON)
    .troubles(NOON - 86_400_000)
    .find((one) => one.hits === 'database' && one.signature.startsWith('POOL'))!;
  // The 80 lies between the two cases: a hit minute shows 96 connections, a usual one 20 to 28
  // plus one for each request.
  const isWell = (time: number) => [
    deploymentAt(time, 0).services[0]!.ok,
    utilizationAt(time).database.ok,
    utilizationAt(time).database.history.at(-1)!.values.connections! < 80,
  ];
  expect(isWell(from + 60_000)).toEqual([false, false, false]);
  // A whole minute later, because the sample of the minute in which a trouble ends still counts as
  // hit.
  expect(isWell(to + 60_000)).toEqual([true, true, true]);
  // The signature is searched for in capitals to show that letter case doesn't count.
  const { lines } = serverLog(historyUntil(to), to, { ...ALL, level: 'error', text: signature.toUpperCase() });
  expect(lines.length).toBeGreaterThan(0);
});

test('what is deployed is the newest version, by the name that the service gives it', () => {
  const { version, deployedAt } = deploymentAt(NOON, 0);
  expect([version, Date.parse(deployedAt)]).toEqual([SERVICE_VERSION, historyUntil(NOON).releases.at(-1)!.at]);
});

test('at no time is the database lost in one section and there in another', () => {
  const troubles = historyUntil(NOON).troubles(NOON - 86_400_000);
  const kinds = troubles.filter(({ hits }) => hits === 'database').map(({ signature }) => signature);
  // Only an exhausted pool counts as an outage, so the loop below proves little unless other kinds
  // of database trouble occur too.
  expect(new Set(kinds).size).toBeGreaterThan(1);
  for (const { from } of troubles)
    expect(deploymentAt(from + 1, 0).services[0]!.ok).toBe(utilizationAt(from + 1).database.ok);
});

test('the log is the newest first, and sends no more than a screen can hold', () => {
  const { lines, total } = serverLog(historyUntil(NOON), NOON, ALL);
  expect(lines).toHaveLength(500);
  expect(total).toBeGreaterThan(500);
  // ISO times in UTC sort as text in the order of time.
  expect(lines.map(({ ts }) => ts)).toEqual(
    lines
      .map(({ ts }) => ts)
      .toSorted()
      .reverse(),
  );
  const ids = new Set(lines.map(({ id }) => id));
  expect(ids.size).toBe(500);
  // Somebody may be copying one of them.
  const { lines: next } = serverLog(historyUntil(NOON + 60_000), NOON + 60_000, ALL);
  // A minute brings some new lines and pushes out as many old ones; those that stay must have kept
  // their ids.
  expect(next.filter(({ id }) => ids.has(id)).length).toBeGreaterThan(400);
});

test('the inference server takes its time, and can’t be started while it stops', () => {
  const server = new InferenceServer();
  const stateAfter = (ms: number): string => {
    vi.setSystemTime(Date.now() + ms);
    return server.status.state;
  };
  // A new server counts as started six seconds ago, so it runs at once with an uptime of 0.
  expect(server.status).toMatchObject({ state: 'running', serving: true, uptimeSec: 0 });
  server.stop();
  expect(stateAfter(1000)).toBe('stopping');
  expect(() => server.start()).toThrow('still stopping');
  // Now 4000 ms after the stop, which takes 3000.
  expect(stateAfter(3000)).toBe('stopped');
  server.start();
  expect(server.test().ok).toBe(false);
  // The calls add up, from left to right: 5000 ms is short of the 6000 that a start takes, 7000 is
  // past it.
  expect([stateAfter(5000), stateAfter(2000)]).toEqual(['pending', 'running']);
});
