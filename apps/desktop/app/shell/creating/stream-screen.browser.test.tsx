/*
 * Renders the generation stream embedded, in a real browser, on the same module-level stores that
 * the app uses. Both tests put a run and its end into `createFlow` and then look at the dock: one
 * presses its button after a video has failed, the other follows the focus as a page build ends.
 * The stores outlive a test, so they are emptied afterwards, and `fetch` is stubbed with an empty
 * list of runs.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { createFlow, NO_FLOW, setFlow } from './flow/flow-state.ts';
import { shownVideo } from './stream/video-run.ts';
import { watchedRun } from './stream/watched-run.ts';
import { StreamScreen } from './stream-screen.tsx';

afterEach(() => {
  createFlow.set(NO_FLOW);
  watchedRun.set(null);
  shownVideo.set(null);
  vi.unstubAllGlobals();
});

test('the request for a video that has failed can be changed', async () => {
  vi.stubGlobal('fetch', async () => Response.json({ runs: [] }));
  const reword = vi.fn();
  const about = { request: 'Tides', title: null, narration: true, startedAt: 1, jobId: null, row: null };
  shownVideo.set({ ...about, refused: 'motion_busy', stopping: false });
  watchedRun.set({ isEdit: false, startedAt: 1, tries: 1, message: 'Busy', again() {}, reword });
  // Failed, but not with 'cancelled': the video's card tells of the failure, and the dock has to
  // stand all the same, as it offers the rewording.
  const done = { openPath: null, failed: true, failCode: null, resumable: false };
  setFlow({ run: { prompt: 'Tides', folder: 'ws', kind: 'video' }, done });
  const screen = await render(<StreamScreen embedded />);
  await screen.getByTestId('gen-stream-dock').getByRole('button').first().click();
  expect(reword).toHaveBeenCalled();
});

test('the end of a build leaves the keyboard with whoever writes, and is at hand for whoever waits', async () => {
  vi.stubGlobal('fetch', async () => Response.json({ runs: [] }));
  const done = { openPath: 'ws/tides.html', failed: false, failCode: null, resumable: false };
  const run = { prompt: 'Tides', folder: null, kind: 'page' as const };
  const screen = await render(
    <>
      <StreamScreen embedded />
      <input aria-label="Message" />
    </>,
  );
  const dock = screen.getByTestId('gen-stream-dock');
  const open = dock.getByRole('button', { name: 'Open' });
  const stop = dock.getByRole('button', { name: 'Stop' });
  const message = screen.getByRole('textbox', { name: 'Message' });
  setFlow({ run, done: null });
  message.element().focus();
  setFlow({ done });
  await expect.element(open).toBeVisible();
  await expect.element(message).toHaveFocus();

  setFlow({ done: null });
  await expect.element(stop).toBeVisible();
  // Stop goes away when the build ends, so the focus it held has to move on to Open.
  stop.element().focus();
  setFlow({ done });
  await expect.element(open).toHaveFocus();
});
