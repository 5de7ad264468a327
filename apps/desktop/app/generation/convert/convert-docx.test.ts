/*
 * Runs the conversion against a stubbed fetch and fake timers. Each case compares one string: the
 * phases in the order they were reported, then the path or the error as text. The null after the
 * start in the first case shows that a failed look neither ends the job nor reports a phase.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { convertDocxToDocPage } from './convert-docx.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const STARTED = { jobId: 'j1' };

// A null is a refusal; the last answer is given for ever.
test.each([
  [
    'a job that ends',
    [STARTED, null, { phase: 'pictures', done: 1, total: 2 }, { phase: 'done', path: 'ws/a.html' }],
    'reading pictures ws/a.html',
  ],
  ['a job that fails', [STARTED, { phase: 'error', error: 'Too long' }], 'reading DocConvertError: Too long'],
  ['a start that is refused', [null], 'reading DocConvertError'],
  ['a job that never answers', [STARTED, null], 'reading DocConvertError'],
])('%s', async (_, answers, expected) => {
  vi.stubGlobal('fetch', async () => {
    // The queue is shifted only while more than one answer is left, so polling can't run it dry.
    const answer = answers.length > 1 ? answers.shift() : answers[0];
    return { ok: Boolean(answer), json: async () => answer };
  });
  const phases: string[] = [];
  const ended = convertDocxToDocPage('ws/a.docx', ({ phase }) => phases.push(phase)).catch(String);
  // The waits between looks pass here without real time, even for the job that never answers.
  await vi.runAllTimersAsync();
  expect([...phases, await ended].join(' ')).toBe(expected);
});
