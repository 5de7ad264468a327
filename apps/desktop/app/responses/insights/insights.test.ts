import { expect, test } from 'vitest';
import { fillDailyDated, fillDailySeries } from './daily-series.ts';
import { funnelBars } from './funnel.ts';
import { latestSubmittedAt, statsPlan, weekDelta } from './stats-plan.ts';

test('today’s answers stand last, on every clock', () => {
  const now = new Date(2026, 2, 8, 0, 30);
  const daily = [{ date: '2026-03-08', count: 4 }];
  expect(fillDailySeries(daily, 7, now)).toEqual([0, 0, 0, 0, 0, 0, 4]);
  expect(fillDailySeries(daily, 0, now)).toEqual([]);
  expect(fillDailyDated(daily, [{ date: '2026-03-07T00:00:00Z', views: 9 }], 3, now)).toEqual([
    { date: '2026-03-06', count: 0, views: 0, weekend: false },
    { date: '2026-03-07', count: 0, views: 9, weekend: true },
    { date: '2026-03-08', count: 4, views: 0, weekend: true },
  ]);
});

test('a funnel is drawn against its first stage, and each stage is told as its share of that', () => {
  const stages = (...values: number[]) => values.map((value, at) => ({ label: `${at}`, value }));
  const told = (...values: number[]) => funnelBars(stages(...values)).map(({ width, step }) => [width, step]);
  expect(told(200, 50, 60)).toEqual([
    [100, null],
    [25, 25],
    [30, 30],
  ]);
  expect(told(1000, 1, 0, 0).slice(1)).toEqual([
    [2, 0],
    [2, 0],
    [2, 0],
  ]);
  expect(told()).toEqual([]);
});

test('the figures over the answers depend on what is known', () => {
  const known = { latestAt: 'x', today: 0, thisWeek: 5, priorWeek: 4 };
  expect(statsPlan({ ...known, conversion: 0 })).toEqual({
    third: 'conversion',
    responsesSub: 'week',
    showToday: false,
    weekDelta: 25,
  });
  expect(statsPlan({ ...known, conversion: null })).toMatchObject({ third: 'week', responsesSub: 'latest' });
  expect([weekDelta(5, 0), weekDelta(3, 4), weekDelta(39, 40)]).toEqual([null, -25, -2]);
  const rows = [{ submittedAt: 'never' }, { submittedAt: '2026-03-01' }, { submittedAt: '2026-03-02' }];
  expect([
    latestSubmittedAt(rows, 0, false),
    latestSubmittedAt(rows, 1, false),
    latestSubmittedAt(rows, 0, true),
  ]).toEqual(['2026-03-02', null, null]);
});
