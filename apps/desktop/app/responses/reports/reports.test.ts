import { expect, test } from 'vitest';
import type { AssessmentOverview } from '#shared/responses/reports.ts';
import { bandLabel, histogramPlan } from './histogram.ts';
import { insightsKpis } from './kpis.ts';
import { questionTone, scoreTone } from './tones.ts';

test.each([
  [50, undefined, 'mid'],
  [49.9, undefined, 'low'],
  [65, 150, 'low'],
  [80, 150, 'mid'],
  [70, Number.NaN, 'high'],
  [null, 70, 'none'],
])('a score of %s against the pass mark %s is %s', (pct, mark, tone) =>
  expect(scoreTone(pct, mark)).toBe(tone),
);

test('a question stands against its own mark', () => expect(questionTone(60, 50)).toBe('mid'));

test('a histogram counts only what can be counted', () => {
  const counts = [0, 3, 1, -2, Number.NaN, '4'];
  const bands = counts.map((count, at) => ({ band: `${at * 15 + 5}-${at * 15 + 19}`, count }));
  const plan = histogramPlan([...bands, { count: 9 }, null]);
  expect(plan.map(({ count, heightPct, sharePct, tone }) => [count, heightPct, sharePct, tone])).toEqual([
    [0, 0, 0, 'low'],
    [3, 100, 75, 'low'],
    [1, 33, 25, 'low'],
    [0, 0, 0, 'mid'],
    [0, 0, 0, 'mid'],
    [0, 0, 0, 'high'],
  ]);
  expect(histogramPlan({ band: '1' })).toEqual([]);
  expect(histogramPlan([{ band: 'none', count: 1 }])[0]!.tone).toBe('none');
});

test.each([
  [' 80-89 ', '80-89'],
  ['90-100 points', '90'],
  ['everybody', 'everybo'],
])('the band %j is called %j', (band, label) => expect(bandLabel(band)).toBe(label));

test('figures that nobody knows are left out', () => {
  const told = (overview: Partial<AssessmentOverview>) =>
    insightsKpis({ overview: overview as AssessmentOverview }, (key) => key.replace('publish.kpi', ''));
  expect(told({ avgScorePct: 71.4, avgPoints: 3.57, maxPoints: 5, passRate: 0 })).toEqual([
    { k: 'Average', v: '71.4%', s: '3.6 / 5' },
    { k: 'Median', v: '—' },
    { k: 'PassRate', v: '0%', s: 'PassThreshold' },
  ]);
});
