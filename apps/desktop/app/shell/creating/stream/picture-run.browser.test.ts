import { afterEach, expect, test, vi } from 'vitest';
import type { GenRun } from '#shared/service/generation.ts';
import { STOP_AI_EVENT, sendWindowEvent } from '../../../core/window-events.ts';
import { aiRunning, clearStatus } from '../../ai-runs/run-status.ts';
import { tellOfPathMove } from '../../files/path-moves.ts';
import { createFlow, NO_FLOW } from '../flow/flow-state.ts';
import { followPicture, runPictureOnStream } from './picture-run.ts';
import { watchedRun } from './watched-run.ts';

const asked = { request: 'The harbour at dawn', folderPath: 'ws/Fair' };
let sent: Record<string, unknown>[] = [];

function serve(draw: (signal: AbortSignal) => Promise<Response>): void {
  sent = [];
  vi.stubGlobal('veskarune', { importFolder: async () => ({ success: true, tree: [{ name: 'old.png' }] }) });
  vi.stubGlobal('fetch', async (address: string, { body, signal }: RequestInit = {}) => {
    if (!address.endsWith('/images/draw')) return Response.json({ runs: [] });
    sent.push(await new Response(body).json());
    return draw(signal!);
  });
}
afterEach(() => {
  createFlow.set(NO_FLOW);
  vi.unstubAllGlobals();
});

test('a picture that was asked for is on the stream, and can be opened', async () => {
  serve(async () => Response.json({ url: 'media/harbour.png' }));
  expect(await runPictureOnStream({ ...asked, aiPrompt: 'The harbour at dawn, wide' })).toBe(true);
  expect(sent).toMatchObject([{ folderPath: 'ws/Fair', brief: 'The harbour at dawn, wide' }]);
  expect(createFlow.get()).toMatchObject({
    run: { kind: 'images', folder: 'ws/Fair/media' },
    pictures: ['ws/Fair/media/harbour.png'],
    done: { openPath: 'ws/Fair/media/harbour.png', failed: false },
  });
});

test('a picture is found in its folder, and another try goes there, also when that has another name by then', async () => {
  const answers = [Response.json({ url: 'media/harbour.png' }), Response.json({}, { status: 500 })];
  serve(async () => {
    tellOfPathMove('ws/Fair', 'ws/Market');
    return answers.pop() ?? Response.json({ url: 'media/dawn.png' });
  });
  expect(await runPictureOnStream(asked)).toBe(false);
  watchedRun.get()!.again();
  await expect.poll(() => createFlow.get().done?.openPath).toBe('ws/Market/media/harbour.png');
  expect(sent).toMatchObject([{ folderPath: 'ws/Fair' }, { folderPath: 'ws/Market' }]);
  createFlow.set(NO_FLOW);
  expect(await runPictureOnStream(asked)).toBe(true);
  expect(createFlow.get().done?.openPath).toBe('ws/Market/media/dawn.png');
});

test('an infographic is asked for as one', async () => {
  serve(async () => Response.json({ url: 'media/a.png' }));
  await runPictureOnStream({ ...asked, format: 'infographic' });
  expect(sent[0]!.brief).toMatch(/^infographic: The harbour/i);
});

test('a picture can be stopped, and a refusal says why', async () => {
  serve(
    (signal) =>
      new Promise((_, refuse) =>
        signal.addEventListener('abort', () => refuse(new DOMException('', 'AbortError'))),
      ),
  );
  const stopped = runPictureOnStream(asked);
  await expect.poll(() => sent.length).toBe(1);
  sendWindowEvent(STOP_AI_EVENT);
  expect(await stopped).toBe(false);
  expect(createFlow.get().done?.failCode).toBe('cancelled');

  createFlow.set(NO_FLOW);
  serve(async () => Response.json({ message: 'This is a real named thing.' }, { status: 400 }));
  expect(await runPictureOnStream(asked)).toBe(false);
  expect(watchedRun.get()?.message).toContain('photo on the web');
});

test('one that failed is drawn anew when the person tries again, also after a reload', async () => {
  serve(async () => Response.json({ url: 'media/harbour.png' }));
  const failed = { id: 'p1', state: 'failed', originalPrompt: asked.request, folderPath: 'ws/Fair/media' };
  await followPicture(failed as GenRun);
  expect(createFlow.get().done?.failed).toBe(true);
  aiRunning.set({ active: true, status: 'Writing Fair' });
  watchedRun.get()!.again();
  expect(createFlow.get().done?.failed).toBe(true);
  clearStatus();
  watchedRun.get()!.again();
  await expect.poll(() => createFlow.get().done?.openPath).toBe('ws/Fair/media/harbour.png');
  expect(sent).toMatchObject([{ folderPath: 'ws/Fair', brief: asked.request }]);
});
