/*
 * Runs explainers from order to end against a stubbed fetch: the order is answered with the id v1,
 * and the list of runs then gives v1 a final state, which ends the following. The tests look at
 * what was ordered, told or cancelled, and at the stores that the modules share, so flow and
 * globals are put back after each one.
 */
import { createElement } from 'react';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { STOP_AI_EVENT } from '../../../core/window-events.ts';
import { activeWorkspace } from '../../../core/workspace/active-workspace.ts';
import { forgetStreamRequest, keepStreamRequest } from '../../../create/composer/request-recall.ts';
import { hearNotices } from '../../ai-runs/test-service.ts';
import { aiFolderOverlay } from '../create-panel.ts';
import { createFlow, NO_FLOW } from '../flow/flow-state.ts';
import { AiFolderPanel } from '../panel/ai-folder-panel.tsx';
import { runVideoOnStream, stopVideo } from './video-run.ts';
import { watchedRun } from './watched-run.ts';

afterEach(() => {
  // The landing timer is reached through the flow, so it is cancelled before the flow is reset.
  createFlow.get().videoRun?.cancelLanding();
  createFlow.set(NO_FLOW);
  vi.unstubAllGlobals();
});

// At the top of the workspace an empty name gives way to the project's. Inside a folder, a name
// that differs from the project's only in its capitals sends no title, while "Fire" is sent as it
// is.
test.each([
  ['ws', '', 'Volcanoes'],
  ['ws/Fair', 'volcanoes', undefined],
  ['ws/Fair', 'Fire', 'Fire'],
])('in %s a video that is called "%s" has the title %s', async (folderPath, name, title) => {
  const orders: { title?: string }[] = [];
  vi.stubGlobal('fetch', async (address: string, { body }: RequestInit = {}) => {
    // Whatever isn't an order gets a list in which v1 is already cancelled, so the run ends
    // without a wait.
    if (!address.includes('/explainers')) return Response.json({ runs: [{ id: 'v1', state: 'cancelled' }] });
    orders.push(await new Response(body).json());
    return Response.json({ id: 'v1' });
  });
  activeWorkspace.set({ id: 'w', slug: 'ws' } as never);
  await runVideoOnStream({ request: 'Make it', folderPath, name, projectName: 'Volcanoes' });
  expect(orders.map((order) => order.title)).toEqual([title]);
});

test('whoever does something else while an explainer is made hears that it is there', async () => {
  const openPath = 'ws/Fair/Volcanoes.html';
  vi.stubGlobal('veskarune', { importFolder: async () => ({ success: true, tree: [] }) });
  vi.stubGlobal('fetch', async (address: string) =>
    Response.json(
      address.includes('/explainers') ? { id: 'v1' } : { runs: [{ id: 'v1', state: 'done', openPath }] },
    ),
  );
  const told = hearNotices();
  expect(await runVideoOnStream({ request: 'Volcanoes', folderPath: 'ws/Fair' })).toBe(true);
  // The stream is still open, so watchRun itself neither opens nor offers the page; exactly one
  // notice is expected.
  expect(told).toEqual([expect.stringContaining('Volcanoes')]);
});

test.each([
  ['by its button', stopVideo],
  ['by key', () => window.dispatchEvent(new Event(STOP_AI_EVENT))],
])('an explainer that is stopped %s before the service has begun is not made', async (_how, stop) => {
  const asked: string[] = [];
  // Holds back the answer to the order, so that the stop comes while there is no job id yet.
  const begun = Promise.withResolvers<void>();
  vi.stubGlobal('fetch', async (address: string) => {
    asked.push(address.replace(/^.*\/api\/v1/, ''));
    // Matches the end of the address, so the cancel request, which has the id after it, isn't held
    // up.
    if (address.endsWith('/explainers')) await begun.promise;
    return Response.json(
      address.includes('/explainers') ? { id: 'v1' } : { runs: [{ id: 'v1', state: 'cancelled' }] },
    );
  });
  const run = runVideoOnStream({ request: 'Volcanoes', folderPath: 'ws/Fair' });
  // By the time the order is sent, the shown video and the stop listener are in place; an earlier
  // stop would find nothing to stop.
  await expect.poll(() => asked).toContain('/motion/explainers');
  stop();
  begun.resolve();
  expect(await run).toBe(false);
  // The stop was only noted as `stopping`; the cancel goes out once the id has arrived.
  expect(asked).toContain('/motion/explainers/v1/cancel');
});

test('a finished explainer plays by itself, but not while the next request is being written', async () => {
  const openPath = 'ws/Fair/Volcanoes.html';
  vi.stubGlobal('veskarune', {
    importFolder: async () => ({ success: true, tree: [] }),
    readFile: async () => null,
  });
  vi.stubGlobal('fetch', async (address: string) =>
    Response.json(
      address.includes('/explainers') ? { id: 'v1' } : { runs: [{ id: 'v1', state: 'done', openPath }] },
    ),
  );
  await runVideoOnStream({ request: 'Volcanoes', folderPath: 'ws/Fair' });
  const { videoRun } = createFlow.get();
  // Ends any landing that the run began on the real clock, so that only the two below count.
  videoRun!.cancelLanding();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => {
    vi.useRealTimers();
    forgetStreamRequest();
  });
  videoRun!.land(openPath, false);
  // The landing remembered what was typed when it began. This text differs from that, so when its
  // 2500 ms are over it opens nothing.
  keepStreamRequest({ text: 'Now a poster ab' });
  vi.advanceTimersByTime(5000);
  expect(createFlow.get().run).not.toBeNull();
  // What had been begun before is still there afterwards.
  videoRun!.land(openPath, false);
  vi.advanceTimersByTime(5000);
  // Checked without waiting, so openNow has to clear the run before it first awaits anything.
  expect(createFlow.get().run).toBeNull();
});

test('an explainer that is asked for in other words is made of the same files', async () => {
  const orders: { materialIds?: string[] }[] = [];
  vi.stubGlobal('fetch', async (address: string, { body }: RequestInit = {}) => {
    // The service lists no materials, yet the second order must still name the paper.
    if (address.includes('/materials')) return Response.json([]);
    if (!address.includes('/explainers')) return Response.json({ runs: [{ id: 'v1', state: 'cancelled' }] });
    orders.push(await new Response(body).json());
    return Response.json({ id: 'v1' });
  });
  activeWorkspace.set({ id: 'w', slug: 'ws' } as never);
  await runVideoOnStream({ request: 'Explain it', folderPath: 'ws/Fair', materialIds: ['paper'] });
  // Hands back the request with its material ids, from which the panel below is filled.
  watchedRun.get()!.reword();
  const screen = await render(createElement(AiFolderPanel, { about: aiFolderOverlay.get()!, onClose() {} }));
  await screen.getByRole('button', { name: 'Create' }).click();
  // The click doesn't wait for the new run, so the second order is polled for.
  await expect.poll(() => orders.map((order) => order.materialIds)).toEqual([['paper'], ['paper']]);
  // The reset after each test leaves this store alone.
  aiFolderOverlay.set(null);
});
