import { expect, onTestFinished, test, vi } from 'vitest';
import { closeOverlay, openOverlays } from '../../../core/overlays/open-overlays.ts';
import { session } from '../../../core/session/session.ts';
import { STOP_AI_EVENT, sendWindowEvent } from '../../../core/window-events.ts';
import { rerunFailedRun } from '../../ai-runs/after-failed-run.ts';
import { failedAiContext, noteFailedRun } from '../../ai-runs/failed-run.ts';
import { aiRunning } from '../../ai-runs/run-status.ts';
import { serveForTest } from '../../ai-runs/test-service.ts';
import { closeOpenFile } from '../../open-page/close-page.ts';
import type { FileNameQuestion } from '../ask-file-name.ts';
import { aiFolderOverlay } from '../create-panel.ts';
import { resumeParkedBuild } from '../designs/parked-build.ts';
import { answerParked } from '../designs/parked-choice.ts';
import { endCreateFlow } from '../end-create-flow.ts';
import { createFlow } from '../flow/flow-state.ts';
import { followRun } from './follow-run.ts';
import { build, runOnStream } from './run-request.ts';
import { streamedPages } from './streamed-pages.ts';
import { watchedRun } from './watched-run.ts';

/** The service of `serveForTest` knows these runs, as they are when it is asked. */
function tellOfRuns(runs: readonly object[]): void {
  const { fetch: serve } = window;
  vi.stubGlobal('fetch', async (address: string, options?: RequestInit) =>
    address.includes('/ai/gen/runs') ? Response.json({ runs }) : serve(address, options),
  );
  onTestFinished(async () => {
    endCreateFlow();
    await closeOpenFile({ discard: true });
    vi.unstubAllGlobals();
  });
  session.set({ user: { id: 'ada' } as never, authChecked: true });
}

test('a build that is taken up after a reload asks for the same kind of page, with the answers', async () => {
  const service = serveForTest({ 'w/fair/index.html': '<!doctype html><html><body></body></html>' });
  onTestFinished(async () => {
    await closeOpenFile({ discard: true });
    vi.unstubAllGlobals();
  });
  session.set({ user: { id: 'ada' } as never, authChecked: true });
  const aiPrompt = 'A site for the fair\n\nVisitors: Guests\n\nFormat: webpage';
  noteFailedRun({
    folderPath: 'w/fair',
    aiPrompt,
    originalPrompt: 'A site for the fair',
    stopped: true,
    errorKind: 'unknown',
    errorMessage: '',
    attemptCount: 1,
    when: 0,
  });
  // All that the window still knows is the person's own words.
  const end = build({ folderPath: 'w/fair' }, 'A site for the fair', { isAgain: true });
  const { request } = await service.answer('=== FILE: index.html ===\n<h1>Fair</h1>');
  expect(request.messages).toEqual([{ role: 'user', content: aiPrompt }]);
  expect((await end)?.outcome).toBe('done');
});

test.each<[string, string, string, Parameters<typeof resumeParkedBuild>]>([
  ['in its page', '', 'w/fair/index.html', ['w/fair', null]],
  ['in another one when somebody has written in that', '<p>Mine</p>', 'w/fair/Fair.html', ['w/fair', null]],
  ['in its folder, which has another name by then', '', 'w/fair/index.html', ['w/market', null, 'a']],
])('a build that had stopped waiting for its design goes on %s', async (_, written, path, choice) => {
  const filePath = 'w/fair/index.html';
  const service = serveForTest({
    [filePath]: `<!doctype html><html><head></head><body>${written}</body></html>`,
  });
  const run = { id: 'a', title: 'Fair', filePath, state: 'cancelled', stopPhase: 'awaiting_choice' };
  tellOfRuns([run]);
  const end = resumeParkedBuild(...choice);
  await service.answer('=== FILE: index.html ===\n<!doctype html><html><body><h1>Programme</h1></body></html>');
  await end;
  expect(service.files.get(path)).toContain('Programme');
  expect(service.files.get(filePath)).toContain(written);
});

test('a build that is followed after a reload is stopped also when its page has another name by then', async () => {
  serveForTest();
  const { fetch: serve } = window;
  const run = { id: 'a', title: 'Fair', filePath: 'w/fair/index.html', state: 'generating' };
  const stopped: string[] = [];
  let looks = 0;
  vi.stubGlobal('fetch', async (address: string, options?: RequestInit) => {
    if (options?.method === 'DELETE') {
      stopped.push(decodeURIComponent(address));
      run.state = 'cancelled';
    }
    if (!address.includes('/ai/gen/runs')) return serve(address, options);
    looks++;
    return Response.json({ runs: [run] });
  });
  onTestFinished(() => {
    endCreateFlow();
    vi.unstubAllGlobals();
  });
  const end = followRun({ ...run });
  run.filePath = 'w/market/index.html';
  await expect.poll(() => looks, { timeout: 5000 }).toBe(2);
  sendWindowEvent(STOP_AI_EVENT);
  await end;
  expect(stopped).toEqual([expect.stringContaining(run.filePath)]);
});

test('a build that is followed after a reload shows its pages at the end where they are by then', async () => {
  serveForTest({ 'w/market/index.html': '<h1>Fair</h1>' });
  const run = { id: 'a', title: 'Fair', filePath: 'w/fair/index.html', state: 'generating' };
  tellOfRuns([run]);
  const end = followRun({ ...run });
  Object.assign(run, { filePath: 'w/market/index.html', state: 'done' });
  await end;
  expect(streamedPages.get()).toMatchObject([{ path: 'index.html', done: true, html: '<h1>Fair</h1>' }]);
});

test('a build that stops waiting for its design after a reload goes on with the one that is chosen then', async () => {
  const filePath = 'w/fair/index.html';
  const service = serveForTest({ [filePath]: '<!doctype html><html><body></body></html>' });
  const run = { id: 'a', title: 'Fair', filePath, folderPath: 'w/fair', state: 'generating' };
  tellOfRuns([run]);
  const followed = followRun({ ...run });
  await expect.poll(() => aiRunning.get().active).toBe(true);
  Object.assign(run, { state: 'cancelled', stopPhase: 'awaiting_choice' });
  expect(await answerParked('w/fair', { slug: 'poster' })).toBe(true);
  await followed;
  expect((await service.asked()).request.context.kit).toEqual({ slug: 'poster' });
  sendWindowEvent(STOP_AI_EVENT);
  await expect.poll(() => createFlow.get().done?.failed).toBe(true);
});

test('a stopped build that another window has gone on with is shown as it is there, and not written twice', async () => {
  const filePath = 'w/fair/index.html';
  const service = serveForTest({ [filePath]: '<h1>Fair</h1>' });
  const run = { id: 'a', title: 'Fair', filePath, state: 'cancelled', startedAt: '2026-03-01T10:00:00Z' };
  const runs = [run];
  tellOfRuns(runs);
  await followRun({ ...run });
  expect(createFlow.get().done?.failed).toBe(true);
  runs.unshift({ ...run, id: 'b', state: 'done', startedAt: '2026-03-01T10:01:00Z' });
  // There, a change of the finished page was stopped.
  runs.unshift({ ...run, id: 'c', kind: 'EDIT', startedAt: '2026-03-01T10:02:00Z' } as typeof run);
  watchedRun.get()!.again();
  await expect.poll(() => createFlow.get().done).toMatchObject({ failed: false, openPath: filePath });
  expect([...service.files.keys()]).toEqual([filePath]);
});

test('a stopped build whose next try has brought no page is tried once more', async () => {
  const filePath = 'w/fair/index.html';
  const service = serveForTest({ [filePath]: '<h1>Fair</h1>\n<!-- lx:generation-interrupted -->' });
  const run = { id: 'a', title: 'Fair', filePath, state: 'cancelled', startedAt: '2026-03-01T10:00:00Z' };
  const runs = [{ ...run, id: 'b', state: 'done', startedAt: '2026-03-01T10:01:00Z' }, run];
  tellOfRuns(runs);
  service.marker = { status: 'cancelled', aiPrompt: 'Fair\n\nFormat: webpage', originalPrompt: 'Fair' };
  await followRun({ ...run });
  service.marker = { status: null };
  watchedRun.get()!.again();
  await service.answer('=== FILE: index.html ===\n<!doctype html><html><body><h1>Programme</h1></body></html>');
  await expect.poll(() => createFlow.get().done?.failed).toBe(false);
  expect(service.files.get(filePath)).toContain('Programme');
});

test.each(['on the stream', 'from its card'])(
  'a build that has stopped in this window is gone on with in another: "again" %s writes nothing twice',
  async (place) => {
    const service = serveForTest({ 'w/fair/old.html': '<h1>Old</h1>' });
    const runs: object[] = [];
    tellOfRuns(runs);
    const about = { folderPath: 'w/fair', kit: null, title: 'Fair' };
    const end = runOnStream(about, 'A programme');
    const { request } = await service.asked();
    const { filePath } = request.context.genTarget!;
    const own = { id: 'a', filePath, folderPath: 'w/fair', state: 'cancelled' };
    runs.push({ ...own, startedAt: '2026-03-01T10:00:00Z' });
    sendWindowEvent(STOP_AI_EVENT);
    await end;
    await expect.poll(() => failedAiContext.get()?.runId).toBe('a');
    service.files.set(filePath!, '<h1>Fair</h1>');
    runs.unshift({ ...own, id: 'b', state: 'done', startedAt: '2026-03-01T10:01:00Z' });
    const there = [...service.files.keys()];
    if (place === 'from its card') endCreateFlow();
    await rerunFailedRun();
    await expect.poll(() => createFlow.get().done).toMatchObject({ failed: false, openPath: filePath });
    expect([...service.files.keys()]).toEqual(there);
    expect(service.files.get(filePath!)).toBe('<h1>Fair</h1>');
  },
);

test('a new page that comes beside others gets the name that its person gives it', async () => {
  const service = serveForTest({ 'w/fair/old.html': '<h1>Old</h1>' });
  tellOfRuns([]);
  const asked = () => openOverlays.get().get('fileNameQuestion') as FileNameQuestion | undefined;
  const left = runOnStream({ folderPath: 'w/fair' }, 'Make a programme');
  await expect.poll(asked).toMatchObject({ request: 'A programme', taken: new Set(['old.html']) });
  closeOverlay('fileNameQuestion');
  expect(await left).toBe(false);
  expect(aiFolderOverlay.get()?.initialPrompt).toBe('Make a programme');
  expect([...service.files.keys()]).toEqual(['w/fair/old.html']);

  const made = runOnStream({ folderPath: 'w/fair' }, 'Make a programme');
  await expect.poll(asked).toBeDefined();
  asked()!.onConfirm('what-happens-when.html');
  await service.answer('=== FILE: index.html ===\n<!doctype html><html><body><h1>Programme</h1></body></html>');
  expect(await made).toBe(true);
  expect(service.files.get('w/fair/what-happens-when.html')).toContain('Programme');
});
