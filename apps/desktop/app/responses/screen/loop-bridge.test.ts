/*
 * Checks what the auto-loop bridge makes of the service's answers, with `fetch` replaced by a
 * fixed answer. `bridgeTo` sets the stub and builds a bridge in one go, so each expectation has
 * its own answer and status. The stub is taken away after each test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { autoLoopBridge } from './loop-bridge.ts';

afterEach(() => void vi.unstubAllGlobals());

const bridgeTo = (answer: object, status = 200) => {
  vi.stubGlobal('fetch', async () => Response.json(answer, { status }));
  return autoLoopBridge('/pages/p1/responses', (key, given) => `${key} ${Object.values(given ?? {})}`);
};

test('an answer counts as marked once nobody is at it any more', async () => {
  const marked = { gradingPending: false, perQuestion: [{ gradingStatus: 'done' }] };
  // Three rows are pending and two are marked. The last has a question without a grading status
  // and counts nowhere: 5 in total, 5 - 3 = 2 graded.
  const rows = [...Array(3).fill({ gradingPending: true }), marked, marked, { perQuestion: [{}] }];
  expect(await bridgeTo({ rows }).gradingProgress()).toEqual({ graded: 2, total: 5 });
  expect(await bridgeTo({ rows: [{}] }).gradingProgress()).toEqual({ graded: 0, total: 0 });
  await expect(bridgeTo({}, 500).gradingProgress()).rejects.toThrow();
});

test('a class is told by its average and by the question that most have missed', async () => {
  const missed = (...ids: string[]) => ids.map((questionId) => ({ questionId, correct: false }));
  const rows = [
    { scaledScore: 0.8, percent: 10, perQuestion: missed('q2', 'q1') },
    { percent: 60, perQuestion: [...missed('q1', 'q2', ''), { questionId: 'q3', correct: true }] },
    { scaledScore: null },
  ];
  // 0.8 gives 80 and wins over the 10 beside it; with 60 the average is 140 / 2 = 70, as the row
  // without a score is left out. q1 and q2 are both missed twice, and q2 was met first.
  expect(await bridgeTo({ rows }).readReceiptFigures()).toEqual({
    submitted: 3,
    avgPercent: 70,
    weakest: 'autoLoop.stage3.result 2,3,q2',
  });
  expect(await bridgeTo({ rows: [{}] }).readReceiptFigures()).toEqual({ submitted: 1 });
});

test.each([
  [{ status: 'done', markdown: '# A' }, 200, { status: 'done', markdown: '# A' }],
  [{ status: 'cancelled', markdown: 5 }, 200, { status: 'unknown' }],
  [{ status: 'done' }, 404, { status: 'unknown' }],
])('an analysis that is told as %j stands as %j', async (answer, status, told) => {
  expect(await bridgeTo(answer, status).analysisStatus('r1')).toEqual(told);
});
