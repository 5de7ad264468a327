/*
 * Sends doc:ui reports to the picture-turning hook as a page would, with fetch replaced, and
 * checks which of them lead to a request. Each test mounts the hook through a component that draws
 * nothing, hands in its reports and polls, since the hook answers them asynchronously.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import { currentNotices } from '../../core/kit/notices/notices.ts';
import { takeFrameReport } from '../../editor/reports/frame-reports.ts';
import { useDocImageRotate } from './image-rotate.ts';

afterEach(async () => {
  await cleanup();
  vi.restoreAllMocks();
});

function Tool(): null {
  // The translator gives back its key, so a toast can be compared with 'docfmt.rotateFailed'
  // whatever the language.
  useDocImageRotate({ send: () => {}, wsSlug: 'ws', folderPath: 'ws/a', t: (key) => key });
  return null;
}

test('a page that names an address as its turned picture gets nothing from there', async () => {
  const asked = vi.spyOn(window, 'fetch').mockResolvedValue(new Response(null, { status: 404 }));
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  await render(<Tool />);
  takeFrameReport('doc:ui', { open: 'imageRotated', selector: 'img', dataUrl: '/api/v1/thumbnails/a.jpg' });
  // The toast comes from the hook's catch, so by then the message is dealt with and the check on
  // fetch below isn't made too early.
  await expect
    .poll(() => currentNotices().toasts.map(({ message }) => message))
    .toEqual(['docfmt.rotateFailed']);
  expect(asked).not.toHaveBeenCalled();
});

test('a page that nobody has pressed in has no address of the web asked for', async () => {
  const asked = vi.spyOn(window, 'fetch').mockResolvedValue(new Response(null, { status: 404 }));
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const press = vi.spyOn(navigator.userActivation, 'isActive', 'get').mockReturnValue(false);
  await render(<Tool />);
  const turned = { open: 'imageRotated', selector: 'img', src: 'https://a.example/a.png', deg: 90 };
  takeFrameReport('doc:ui', turned);
  press.mockReturnValue(true);
  // The same report again, now with a press: its request shows that the hook was listening, and a
  // count of one that the first report asked for nothing.
  takeFrameReport('doc:ui', turned);
  await expect.poll(() => asked.mock.calls.length).toBeGreaterThan(0);
  expect(asked).toHaveBeenCalledOnce();
});
