/*
 * Pins down with worked numbers what a person sees of a running job: how far it is, the time left,
 * the clocks, and the thinking text as it is cleaned, parsed and revealed. The helpers are called
 * directly with plain values, and state such as a deadline or a revealed position is handed from
 * one call to the next. The job feed works with timers, so its test runs on fake ones and speaks
 * for the service through the hearers that it collects.
 */
import { expect, test, vi } from 'vitest';
import { formatElapsedTime, formatEtaShort } from './clocks.ts';
import { reconcileEtaDeadline } from './estimate.ts';
import { followJob, type JobHearer } from './job-feed.ts';
import { displayPercent, planningRampPercent, rawGenFraction } from './progress.ts';
import { cleanThinking, NOTHING_REVEALED, parseThinkMarkdown, revealMore } from './thinking-text.ts';

// Tokens without a predicted total give null, not zero. In the fifth case 1500 of 4000 tokens,
// 0.375, wins over one file of four, 0.25. In the last, 3900 of 4000 would be 0.975, but a
// parallel job with no file done is held at 0.9.
test.each([
  [{}, null],
  [{ tokens: 500 }, null],
  [{ tokens: 500, predictedTotalTokens: 1000 }, 0.5],
  [{ filesDone: 1, filesTotal: 4, tokens: 10 }, 0.25],
  [{ filesDone: 1, filesTotal: 4, tokens: 1500, predictedTotalTokens: 4000 }, 0.375],
  [{ filesDone: 0, filesTotal: 4, tokens: 3900, predictedTotalTokens: 4000, parallel: true }, 0.9],
])('of %j the fraction is %j', (progress, fraction) => expect(rawGenFraction(progress)).toBe(fraction));

test('the percent rises, and is whole only at the end', () => {
  // The arrow function keeps map from handing its index to displayPercent, whose second argument
  // means that the job is done.
  expect([0.375, 0.5, 0.8, 0.9, 5].map((fraction) => displayPercent(fraction))).toEqual([41, 55, 88, 95, 97]);
  expect([0, 5000, 35_000, 70_000, Number.NaN].map(planningRampPercent)).toEqual([0, 2, 9, 12, 0]);
  expect(displayPercent(0.1, true)).toBe(100);
  for (let raw = 0, last = 0; raw < 1; raw += 0.01) {
    const percent = displayPercent(raw);
    expect(percent).toBeGreaterThanOrEqual(last);
    last = percent;
  }
});

test('the time left never jumps', () => {
  expect(reconcileEtaDeadline(null, -1, 0)).toBeNull();
  const first = reconcileEtaDeadline(null, 60_000, 0)!;
  const longer = reconcileEtaDeadline(first, 600_000, 1000)!;
  // After one second, 59 000 ms of the first minute would remain. An estimate of ten minutes adds
  // only 500 ms to that, and an estimate of zero takes off only 3000.
  expect(longer.deadlineAtMs - 1000).toBe(59_500);
  const shorter = reconcileEtaDeadline(first, 0, 1000)!;
  expect(shorter.deadlineAtMs - 1000).toBe(56_000);
});

test('clocks', () => {
  expect([59.9, 60, 65, 3600, 3725].map((seconds) => formatElapsedTime(seconds, ' s'))).toEqual([
    '59 s',
    '1:00',
    '1:05',
    '1:00:00',
    '1:02:05',
  ]);
  // 59.5 seconds round up to a full minute, and 4500 seconds stay 75 minutes because this clock
  // has no hours.
  expect([9, 59.5, 4500].map(formatEtaShort)).toEqual(['9s', '1:00', '75:00']);
});

test('thinking is prose: lists, headings and marks, and no page', () => {
  const text = '## Plan ##\n• one\n2) *two*\n**Next**:\n#### no\na_b_c and `x`\n3.5 m';
  expect(
    parseThinkMarkdown(text).map(({ kind, inl }) => `${kind} ${inl.map((run) => run.kind + run.s).join()}`),
  ).toEqual([
    'h textPlan',
    'li textone',
    'oli itwo',
    'h textNext',
    'p text#### no',
    'p texta_b_c and ,codex',
    'p text3.5 m',
  ]);
  expect(cleanThinking('So.\n\n\n\nNow ```html\n<!DOCTYPE html>')).toBe('So.\n\nNow');
  expect(cleanThinking('x'.repeat(3000))).toHaveLength(1201);
});

test('words come one by one, and a replaced thought begins anew', () => {
  const buffer = 'One **two three** four';
  const seen: string[] = [];
  let revealed = NOTHING_REVEALED;
  for (let tick = 0; tick < 5; tick++) seen.push((revealed = revealMore(buffer, revealed)).text);
  // The second tick passes over "**two", since its closing mark is still to come, and shows both
  // bold words at once. After the third tick the buffer is used up and nothing changes.
  expect(seen).toEqual(['One', 'One **two three**', buffer, buffer, buffer]);
  expect(revealMore('Other words', revealed).text).toBe('Other');
  expect(revealMore('One\n1. two three', { at: 3, prefix: 'One', text: 'One' }).text).toBe('One\n1. two');
  expect(revealMore(`${'word '.repeat(500)}`, NOTHING_REVEALED).text.split(' ')).toHaveLength(4);
});

test('a job that says nothing is asked again, and one that has spoken is over at its end', () => {
  vi.useFakeTimers();
  const feeds: JobHearer[] = [];
  const painted: string[] = [];
  const stop = followJob(
    'w/a.html',
    { onThinking: (text) => painted.push(text), onProgress() {} },
    (_, hearer) => {
      feeds.push(hearer);
      return { close: () => painted.push('closed') };
    },
  );
  feeds[0]!.onError();
  vi.advanceTimersByTime(2000);
  feeds[1]!.onEnd();
  vi.advanceTimersByTime(2000);
  // Three words within one interval are painted once, as a single text.
  for (const word of ['One ', 'two ', 'three']) feeds[2]!.onReasoning(word);
  vi.advanceTimersByTime(200);
  feeds[2]!.onReasoning('.');
  feeds[2]!.onEnd();
  vi.advanceTimersByTime(60_000);
  expect(painted).toEqual(['One two three', 'One two three.']);
  expect(feeds).toHaveLength(3);
  stop();
  expect(painted.at(-1)).toBe('closed');
  vi.useRealTimers();
});
