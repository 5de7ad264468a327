/*
 * Runs the making of elements in a real browser against a scripted service, from a placeholder's
 * request to the edit that replaces it. Each test queues the answers that fetch gives, lets faked
 * time pass, and compares what was asked of the service, what the frame was told and what the
 * editor was made to do. The map of runs, the answers and both records are shared by the helpers
 * and made anew before each test. Session storage is cleared after each, since a noted job changes
 * which window puts its element in.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import type { PendingRequest } from '#shared/page/making/pending-block.ts';
import { newPendingId } from '#shared/page/making/pending-block.ts';
import { takeFrameReport } from '../../editor/reports/frame-reports.ts';
import { landMade } from './device-blocks.ts';
import type { ElementRuns } from './element-run.ts';
import { expectStart } from './expected-starts.ts';
import { TURN_MS } from './follow-job.ts';
import { stampRoot } from './land-element.ts';
import { elementMaking, useElementCreate } from './use-element-create.ts';

const id = newPendingId();
/**
 * Has no source, so guardRow and the choice of maker see a plain chart that the service makes.
 */
const request = { pendingId: id, kind: 'chart', description: 'Tides', surface: 'doc' } as PendingRequest;
let answers: Response[];
let asked: string[];
let told: string[];
let runs: Map<string, unknown>;
let press: { mockReturnValue(isActive: boolean): unknown };

beforeEach(() => {
  vi.useFakeTimers();
  // Stands for a person who has just pressed something; without it, start refuses a request that
  // the shell did not announce.
  press = vi.spyOn(navigator.userActivation, 'isActive', 'get').mockReturnValue(true);
  [answers, asked, told, runs] = [[], [], [], new Map()];
  vi.stubGlobal('fetch', async (address: string, options?: RequestInit) => {
    // Keeps the method and what follows '/ai/', as in 'POST element-create'.
    asked.push(`${options?.method ?? 'GET'} ${String(address).replace(/.*\/ai\//, '')}`);
    // Once the queue is empty, a job simply goes on running, so a test need only queue the answers
    // that matter to it.
    return answers.shift() ?? Response.json({ status: 'running', label: 'drawing' });
  });
});
afterEach(() => {
  sessionStorage.clear();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

function making(viewer: object | null = null, others: Pick<ElementRuns, 'windowsBefore' | 'isAwaited'> = {}) {
  const sendToFrame = (channel: string, { state, usesRuntime }: Record<string, never>) => {
    const { status, label, error } = (state ?? {}) as { status?: string; label?: string; error?: string };
    told.push(
      [channel.replace('element-create:', ''), status, label ?? error, usesRuntime].filter(Boolean).join(' '),
    );
  };
  return elementMaking({ runs, viewer: () => viewer, sendToFrame, ...others } as never, () => 'w/page.html');
}
/** The timers are ours, answers take their own time. */
async function pass(ms: number): Promise<void> {
  // Goes in steps of 50 ms. After each, a message through a channel, which the faked clock doesn't
  // hold up, gives pending answers a real turn to arrive before time moves on.
  for (let at = 0; at < ms; at += 50) {
    await vi.advanceTimersByTimeAsync(50);
    const { port1, port2 } = new MessageChannel();
    const turn = new Promise((resolve) => (port1.onmessage = resolve));
    port2.postMessage(0);
    await turn;
  }
}
const begun = () => Response.json({ jobId: 'job-12345678' }, { status: 201 });

test('a job is followed until its element has landed, once, under the placeholder’s id', async () => {
  const steps: unknown[] = [];
  const note =
    (name: string) =>
    async (...args: unknown[]) =>
      void steps.push([name, ...args]);
  const viewer = { acquireLock: note('lock'), applyEdit: note('apply'), finalizeAIEdit: note('end') };
  // The 500 in the middle is a missed look: it tells the frame nothing and only slows the pace to
  // 3000 ms. With 400 and 500 before it and 350 for the landing, that stays within the 5000 below.
  answers = [
    begun(),
    Response.json({ status: 'queued', label: 'waiting' }),
    new Response('', { status: 500 }),
    Response.json({ status: 'done', outerHTML: '<style>a{}</style><figure>x</figure>', usesRuntime: true }),
  ];
  await making(viewer).start({ ...request, ele: 'e7' });
  await pass(5000);
  // The first line comes from the start itself, the second from the queued answer.
  expect(told).toEqual(['state running waiting', 'state running waiting', 'state done', 'landed true']);
  const selector = `[data-lx-pending-id="${id}"]`;
  // The session is named after the first eight characters of the job id. The mark goes on the
  // figure, since the style before it can't be seen.
  expect(steps).toEqual([
    ['lock', selector, 'element-create-job-1234'],
    [
      'apply',
      selector,
      '<style>a{}</style><figure data-lumivex-ele-id="e7">x</figure>',
      'element-create-job-1234',
    ],
    ['end', 'element-create-job-1234'],
  ]);
});

test('after a reload, too, the element takes the place of its placeholder', async () => {
  const applyEdit = vi.fn();
  answers = [Response.json({ status: 'done', outerHTML: '<figure>x</figure>' })];
  // Nothing is in the map here, as after a reload: follow has to build the run from the ids that
  // the page kept.
  making({ acquireLock: async () => {}, applyEdit, finalizeAIEdit() {} }).follow(id, 'job-1', 'e7');
  await pass(3000);
  expect(applyEdit.mock.lastCall?.[1]).toBe('<figure data-lumivex-ele-id="e7">x</figure>');
});

test('what a page asks for by itself is not made; what the shell has it ask for is, once', async () => {
  press.mockReturnValue(false);
  const elements = making();
  await elements.start(request);
  expect([told, asked]).toEqual([['state ask'], []]);
  // Stands in for the press, for one request only. The start after it is refused again and posts
  // nothing.
  expectStart({ pendingId: id });
  answers = [begun()];
  await elements.start(request);
  await elements.start(request);
  expect([told, asked]).toEqual([['state ask', 'state running waiting', 'state ask'], ['POST element-create']]);
});

test('an element comes also when its page gets another name meanwhile', async () => {
  vi.useRealTimers();
  // Only the timeouts are faked here, so that pass can still move the polling on; everything else
  // runs as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const applyEdit = vi.fn();
  const viewer = { acquireLock: async () => {}, applyEdit, finalizeAIEdit() {} };
  const host = { viewer: () => viewer, sendToFrame() {} } as never;
  const { rerender, unmount } = await renderHook((path: string = 'w/Untitled/index.html') =>
    useElementCreate(host, path),
  );
  answers = [begun()];
  // Arrives as a report from the frame, which the hook listens to, not by a call of start.
  takeFrameReport('element-create:request', request);
  await pass(1000);
  // The effect doesn't run again for a new path, so the run begun under the old name is still
  // followed.
  await rerender('w/Tides/index.html');
  answers = [Response.json({ status: 'done', outerHTML: '<figure>x</figure>' })];
  await pass(3000);
  expect(applyEdit).toHaveBeenCalledOnce();
  await unmount();
});

test('of all windows that follow a job, one puts the element in: whoever asked for it, or the first', async () => {
  const applyEdit = vi.fn();
  const viewer = { acquireLock: async () => {}, applyEdit, finalizeAIEdit() {} };
  const done = () => Response.json({ status: 'done', outerHTML: '<figure>x</figure>' });
  const inTurn = (before: number, isAwaited = true) =>
    making(viewer, { windowsBefore: () => before, isAwaited: () => isAwaited });
  answers = [begun(), done()];
  // A run started here has no isFound, so the three windows before it don't delay it.
  await inTurn(3).start(request);
  await pass(1500);
  expect(applyEdit).toHaveBeenCalledTimes(1);
  answers = [done()];
  // Once more after a reload.
  inTurn(3).follow(id, 'job-12345678', 'e7');
  await pass(1500);
  expect(applyEdit).toHaveBeenCalledTimes(2);
  answers = [done()];
  // This job was never noted here, so two windows before it mean a wait of 2 × 5000 ms. That wait
  // begins only with the answer at about 400 ms, so after 10,000 ms nothing has been put in yet.
  inTurn(2).follow(id, 'job-1', 'e7');
  await pass(2 * TURN_MS);
  expect(applyEdit).toHaveBeenCalledTimes(2);
  await pass(1000);
  expect(applyEdit).toHaveBeenCalledTimes(3);
  // Whoever asked for it has it, and may have taken it back by an undo.
  answers = [done()];
  // With the placeholder no longer awaited, its turn ends in messages alone, without an edit.
  inTurn(1, false).follow(id, 'job-2', 'e7');
  await pass(TURN_MS + 1000);
  expect(applyEdit).toHaveBeenCalledTimes(3);
  expect(told.slice(-2)).toEqual(['state ask', 'landed']);
});

test.each([
  ['is unknown here', new Response('', { status: 404 }), 'state elsewhere'],
  ['was stopped', Response.json({ status: 'stopped' }), 'state ask'],
  ['has failed', Response.json({ status: 'failed', error: 'empty' }), 'state failed empty'],
])('a job that %s is asked for no more', async (_how, answer, state) => {
  answers = [answer];
  making().follow(id, 'job-1');
  // Long enough for several more looks if the following had not ended.
  await pass(20_000);
  expect(told).toEqual([state]);
  expect(asked).toEqual(['GET element-create/job-1']);
});

test('a job that was stopped before it began is stopped when it has', async () => {
  // Resolves the first request by hand, so that the stop can come between the question and its
  // answer.
  let begin!: (answer: Response) => void;
  vi.stubGlobal('fetch', (address: string, options?: RequestInit) => {
    asked.push(`${options?.method} ${String(address).replace(/.*\/ai\//, '')}`);
    return asked.length === 1
      ? new Promise((resolve) => (begin = resolve))
      : Promise.resolve(Response.json({}));
  });
  const elements = making();
  const started = elements.start(request);
  await pass(10);
  // The run has no job id yet, so nothing can be sent now; start sends the stop itself once the id
  // arrives.
  elements.stop(id);
  begin(begun());
  await started;
  await pass(5000);
  expect(asked).toEqual(['POST element-create', 'POST element-create/job-12345678/stop']);
});

test('what this computer has made lands once there is an editor again', async () => {
  let viewer: object | null = null;
  const nothing = async () => {};
  const host = {
    runs,
    viewer: () => viewer,
    sendToFrame: (channel: string) => void told.push(channel.replace('element-create:', '')),
  } as never;
  const run = { pendingId: id, jobId: 'device-1', startedAt: 0, landed: false, made: '<figure>x</figure>' };
  runs.set(id, run);
  void landMade(host, run);
  await pass(1000);
  // It was told as done, found no editor and stayed in the map.
  expect([told, runs.size]).toEqual([['state'], 1]);
  viewer = { acquireLock: nothing, applyEdit: nothing, finalizeAIEdit: nothing };
  // The page asks after its run again, and follow lands the html that the run has kept.
  elementMaking(host, () => 'w/page.html').follow(id, 'device-1');
  await pass(1000);
  expect([told, runs.size]).toEqual([['state', 'state', 'landed'], 0]);
});

test('marks are ids', () => {
  // An attribute outside data- leaves the markup as it was.
  expect(stampRoot('<p>x</p>', { attr: 'onclick', id: '1' })).toBe('<p>x</p>');
});
