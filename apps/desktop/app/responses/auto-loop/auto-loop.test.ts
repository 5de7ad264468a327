/*
 * Plays the auto-loop's engine against a host made of plain functions, and checks the events, the
 * receipt and the words that come out of it. `hostWith` gives a host on which each stage succeeds,
 * and a test replaces only the calls it is about. `play` then runs the engine on a fake clock and
 * returns its events together with the fields of its single end event. Stages count from 0:
 * answers, marks, analysis, new page. The last tests leave the engine aside and check
 * `buildStages` and the reading of the AI's class on their own.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { compositionOf, readCohort } from './cohort.ts';
import {
  ALL_STEPS,
  ANALYSIS_WAIT_MS,
  AUTO_LOOP_RESPONDENTS,
  AutoLoopEngine,
  GRADING_WAIT_MS,
  type LoopEvent,
  type LoopHost,
  type LoopStep,
} from './engine.ts';
import { autoLoopErrorText, buildStages } from './stages.ts';

/**
 * Gives the key and the values, without a dictionary: a key with the values 2 and 5 becomes "key 2
 * 5". So a test sees both which words were chosen and what was put into them.
 */
const t = (key: string, given: object = {}) => [key, ...Object.values(given)].join(' ');

/**
 * A change replaces whole functions, since it is spread over the defaults last.
 */
function hostWith(change: Partial<LoopHost> = {}): LoopHost {
  const page = { alias: 'quiz', writeKey: 'k1', html: '<page-text>', lang: 'en', noRuntime: false };
  return {
    t,
    inspect: async () => page,
    // As many entries as the engine asks for, numbered from 0, so that a test can tell which one
    // is being saved.
    cohortEntries: async (_html, size) => Array.from({ length: size }, (_, n) => ({ n })),
    saveEntry: async () => ({ ok: true }),
    openConsole: async () => {},
    // A total of 0 means there is nothing to mark, so the second stage needn't wait.
    gradingProgress: async () => ({ graded: 0, total: 0 }),
    readReceiptFigures: async () => ({ submitted: 14, avgPercent: 72.4, weakest: '9 of 14 missed q2' }),
    openAnalysisTab: async () => {},
    analysisPrompt: () => 'What was hard?',
    runAnalysis: async () => ({ runId: 'r1' }),
    analysisStatus: async () => ({ status: 'done', markdown: '# Report' }),
    createPages: async () => ({ started: true, name: 'Practice' }),
    ...change,
  };
}

/**
 * Works for runs that fail too: the engine reports a failure in its end event, and `execute` still
 * resolves.
 */
async function play(host: LoopHost, steps: readonly LoopStep[] = ALL_STEPS) {
  const events: LoopEvent[] = [];
  const engine = new AutoLoopEngine(host, (event) => events.push(event));
  const run = engine.execute(steps);
  // Must come before the wait for `run`: the engine's pauses hang on fake timers, and nobody else
  // moves them on.
  await vi.runAllTimersAsync();
  await run;
  const ends = events.filter((event) => event.type === 'end');
  // Whatever happens, a run ends exactly once. The spread below relies on it.
  expect(ends).toHaveLength(1);
  return { events, ...ends[0]! };
}

// The fake clock moves `Date.now()` too, so tests can measure waits of minutes without spending
// them.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('a whole run tells each stage as it comes, and what all of them have brought', async () => {
  const saved: unknown[][] = [];
  const host = hostWith({
    // `push` returns the new length, which is at least 1, so this notes the arguments and answers
    // ok in one go.
    saveEntry: async (...given) => ({ ok: saved.push(given) > 0 }),
  });
  const { completed, receipt, events } = await play(host);
  expect([completed, events.filter(({ type }) => type === 'step')]).toEqual([
    true,
    [0, 1, 2, 3].map((i) => ({ type: 'step', i })),
  ]);
  // Each entry is saved once, with the page's alias before it and its write key after it.
  expect([saved.length, saved[0]]).toEqual([AUTO_LOOP_RESPONDENTS, ['quiz', { n: 0 }, 'k1']]);
  // The average of 72.4 is shown as a whole number, 72%.
  expect(buildStages(t, null, receipt)).toMatchObject([
    { done: true, result: 'autoLoop.stage1.result 14' },
    { done: true, result: 'autoLoop.stage2.resultAvg 72%' },
    { done: true, result: '9 of 14 missed q2' },
    { done: true, result: 'Practice' },
  ]);
  // A run of the first stage alone does leave this flag in its receipt, as a test further down
  // shows; after a whole run it is no longer there.
  expect(receipt).not.toHaveProperty('openAnswersMissing');
});

/**
 * Changes some fields of the usual page and keeps the others.
 */
const pageWith = (change: object) => ({
  inspect: async () => ({ ...(await hostWith().inspect()), ...change }),
});
/**
 * Refuses one save, counted from 0, and takes the rest: `refuse(0)` turns down the first,
 * `refuse(2)` the third. The count lives as long as the returned object, so each one serves for a
 * single run.
 */
const refuse = (place: number, error?: string) => {
  let count = 0;
  return { saveEntry: async () => (count++ === place ? { ok: false, error } : { ok: true }) };
};

// Each row has a name, what is different about the host, and the last part of the key of the
// message the person gets. The page that hangs is played by a rejection with the text of a
// timeout.
test.each<[string, Partial<LoopHost>, string]>([
  ['a page that collects nothing', pageWith({ noRuntime: true, alias: null }), 'noRuntime'],
  ['a page without a key', pageWith({ writeKey: null }), 'noWriteSource'],
  ['a quiz that the AI can’t read', { cohortEntries: async () => [] }, 'noQuestions'],
  ['another page', refuse(0, 'page-changed'), 'pageChanged'],
  ['a refusal without a reason', refuse(0), 'saveFailed'],
  ['an analysis that fails', { analysisStatus: async () => ({ status: 'failed' }) }, 'analysis'],
  ['an analysis that never ends', { analysisStatus: async () => ({ status: 'running' }) }, 'analysisSlow'],
  [
    'an analysis without words',
    { analysisStatus: async () => ({ status: 'done', markdown: ' ' }) },
    'needAnalysis',
  ],
  ['no new page', { createPages: async () => ({ started: false }) }, 'createPages'],
  [
    'a page that hangs',
    { inspect: () => Promise.reject(new Error('Auto-loop "inspect" timed out')) },
    'generic',
  ],
])('%s ends the run, and the person is told why', async (_what, change, key) => {
  const began = Date.now();
  const { completed, error } = await play(hostWith(change));
  expect([completed, autoLoopErrorText(t, error!)]).toEqual([false, `autoLoop.err.${key}`]);
  // On the fake clock. It matters most for the analysis that stays at 'running': the engine has to
  // give up by itself, with ten seconds to spare for the other stages.
  expect(Date.now() - began).toBeLessThanOrEqual(ANALYSIS_WAIT_MS + 10_000);
});

// Twelve answers are sent in, so one refusal leaves 11. A refused save doesn't set
// `openAnswersMissing`; a class of two does.
test.each<[string, Partial<LoopHost>, object]>([
  ['one answer isn’t taken', refuse(2), { submitted: 11, openAnswersMissing: false }],
  [
    'the AI has fewer people',
    { cohortEntries: async () => [{}, {}] },
    { submitted: 2, openAnswersMissing: true },
  ],
])('the run goes on when %s', async (_what, change, receipt) => {
  expect(await play(hostWith(change), [0])).toMatchObject({ completed: true, receipt });
});

describe('the marks', () => {
  // Without the figures the receipt has no average, so the second stage has to fall back on the
  // count of marked answers.
  const noFigures = { readReceiptFigures: () => Promise.reject(new Error('roster 500')) };

  test('are waited for as long as that makes sense', async () => {
    const began = Date.now();
    // Stays at 2 of 5 for good, so the wait can only end by its own limit.
    const gradingProgress = async () => ({ graded: 2, total: 5 });
    const { receipt, completed } = await play(hostWith({ gradingProgress, ...noFigures }), [1]);
    expect(Date.now() - began).toBeGreaterThanOrEqual(GRADING_WAIT_MS);
    // Marks that don't come in time are no failure: the run goes on and shows how far the marking
    // got.
    expect(completed).toBe(true);
    expect(buildStages(t, null, receipt)[1]).toMatchObject({ result: 'autoLoop.stage2.resultGraded 2 5' });
  });

  test('nobody has to mark anything', async () => {
    const { receipt } = await play(hostWith(noFigures), [1]);
    // `toEqual` shows that neither an average nor a count of marks is left in the receipt when
    // there was nothing to mark.
    expect(receipt).toEqual({ stepsDone: [1] });
  });
});

test('a new page needs an analysis of the same run; no steps are a run too', async () => {
  // The last stage alone: the analysis has to come from the same `execute`, and none is fetched
  // from an earlier run. The error here is the engine's own code, before it is put into words.
  expect(await play(hostWith(), [3])).toMatchObject({ completed: false, error: 'no-analysis' });
  expect(await play(hostWith(), [])).toMatchObject({ completed: true, receipt: { stepsDone: [] } });
});

test('a run is stopped between two answers, or while the AI writes; what was saved stays, and it may run again', async () => {
  const events: LoopEvent[] = [];
  // Declared first because host and engine need each other: the host's `saveEntry` stops the
  // engine that is built from this host.
  let engine: AutoLoopEngine;
  const host = hostWith({
    saveEntry: async (_alias, entry) => {
      // Stops while the fourth entry, number 3, is being saved. That save still succeeds, so the
      // receipt below says 4.
      if ((entry as { n: number }).n === 3) engine.stop();
      return { ok: true };
    },
  });
  engine = new AutoLoopEngine(host, (event) => events.push(event));
  const run = engine.execute(ALL_STEPS);
  // The engine is busy, so this second call returns without running. Had it run its empty list of
  // steps, an end event would be there already.
  await engine.execute([]);
  expect(events.map(({ type }) => type)).not.toContain('end');
  await vi.runAllTimersAsync();
  await run;
  // Being stopped isn't an error, and the first stage isn't counted as done although four answers
  // were saved.
  expect(events.at(-1)).toEqual({
    type: 'end',
    completed: false,
    error: undefined,
    receipt: { stepsDone: [], submitted: 4, openAnswersMissing: false },
  });
  // This call settles only through the signal, so the test would hang if `stop` didn't reach the
  // AI's request.
  host.cohortEntries = (_html, _size, _lang, signal) =>
    new Promise((_, reject) => signal.addEventListener('abort', () => reject(signal.reason)));
  const second = engine.execute([0]);
  // Lets the engine get as far as that request before it is stopped.
  await vi.advanceTimersByTimeAsync(1);
  engine.stop();
  await second;
  expect(events.at(-1)).toMatchObject({ completed: false, error: undefined, receipt: { stepsDone: [] } });
});

test('without a run there are four stages, and nothing in them', () => {
  // The composition alone, without a receipt, must not make any stage look done.
  expect(buildStages(t, { open: 1, closed: 0 }).map(({ done, result }) => [done, result])).toEqual(
    Array(4).fill([false, undefined]),
  );
});

test('what the AI writes as a class becomes marked answers; a broken line costs only itself', () => {
  // Both people claim `correct: true` and a score of 99 for q1, whatever they chose, so the test
  // shows that marks are worked out from the answer keys. q2 has no key and is thus an open
  // question.
  const person = (name: string, chosen: string) =>
    JSON.stringify({
      userFullName: name,
      isTest: false,
      responses: [
        {
          questionId: 'q1',
          question: 'Two?',
          userAnswers: [chosen],
          answerKeys: ['B'],
          correct: true,
          score: 99,
        },
        { questionId: 'q2', question: 'Why?', userAnswers: ['Because'] },
      ],
    });
  // The AI's habits in one reply: words before the block, a fence, a comma after a line, and a
  // last line that is cut off. The name of 90 characters is there to be shortened to 60.
  const reply = `Here you are:\n\`\`\`\n${person('x'.repeat(90), 'B')}\n${person('Leo', 'A')},\n{"userFullName":"Cut","respon`;
  const cohort = readCohort(reply, 12);
  // The first person has 1 point for q1 and none yet for the open q2, which makes 1 of 2, or 0.5.
  // Leo chose A where the key is B and gets 0.
  expect(cohort).toMatchObject([
    { userFullName: 'x'.repeat(60), score: 1, maxScore: 2, scaledScore: 0.5 },
    { userFullName: 'Leo', score: 0, responses: [{ correct: false, score: 0 }, { maxScore: 1 }] },
  ]);
  expect(cohort[0]).not.toHaveProperty('isTest');
  expect(cohort[0]!.responses[1]).not.toHaveProperty('correct');
  // The composition counts questions and not answers: two people with the same two questions still
  // give one open and one closed. The second argument of `readCohort` is the most people it
  // returns.
  expect([compositionOf(cohort), readCohort(reply, 1).length]).toEqual([{ open: 1, closed: 1 }, 1]);
});
