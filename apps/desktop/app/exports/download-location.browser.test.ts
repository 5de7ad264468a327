/*
 * Checks what waitForDownloadLocation makes of a report, a missing report and a missing host. A
 * fake bridge on the window hands its listener to the tests, which play the desktop program by
 * calling it, and fake timers stand in for the waiting time.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { waitForDownloadLocation } from './download-location.ts';

let tell: (report: unknown) => void;
const off = vi.fn();

beforeEach(() => {
  vi.useFakeTimers();
  window.__WEBVIEW_PRELOAD_PATH__ = 'preload.js';
  const onMenuEvent = (_channel: string, hear: typeof tell) => {
    tell = hear;
    return off;
  };
  Object.assign(window, { veskarune: { onMenuEvent } });
});
afterEach(() => {
  vi.useRealTimers();
  delete window.__WEBVIEW_PRELOAD_PATH__;
});

test.each([
  [{ filePath: 'C:\\Users\\a\\Downloads\\x.pdf' }, { fileName: 'x.pdf', folderName: 'Downloads' }],
  [
    { filePath: '/home/a/x.pdf', fileName: 'x (1).pdf' },
    { fileName: 'x (1).pdf', folderName: 'a' },
  ],
  [{ filePath: '' }, null],
])('%o is where the download is', async (report, location) => {
  const answer = waitForDownloadLocation();
  tell(report);
  // The first report decides, even an empty one; this second must change nothing.
  tell({ filePath: '/later' });
  if (location) expect(await answer).toMatchObject(location);
  else expect(await answer).toBeNull();
  expect(off).toHaveBeenCalled();
});

test('nobody waits for a report that doesn’t come', async () => {
  const answer = waitForDownloadLocation();
  await vi.advanceTimersByTimeAsync(5000);
  expect(await answer).toBeNull();
  // The bridge is still on the window, so null has to come from the host check, and without the
  // clock moving.
  delete window.__WEBVIEW_PRELOAD_PATH__;
  expect(await waitForDownloadLocation()).toBeNull();
});
