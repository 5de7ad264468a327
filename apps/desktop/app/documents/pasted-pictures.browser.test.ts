/*
 * Drives the fetching of pasted pictures through the reports that a page's frame sends, with the
 * service mocked and a fake frame that records what it is sent. Whether a press counts is set by
 * spying on the browser's user activation, so each test decides if a request looks like a paste.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { currentNotices } from '../core/kit/notices/notices.ts';
import { ask } from '../core/service/ask.ts';
import { type FrameTarget, setEditorFrame } from '../editor/frame/frame-target.ts';
import { takeFrameReport } from '../editor/reports/frame-reports.ts';
import { installPastedPictures } from './pasted-pictures.ts';

// The data has to be valid base64, since it is decoded into a Blob before anything is sent to the
// frame.
vi.mock('../core/service/ask.ts', () => ({
  ask: vi.fn(async () => ({ data: 'AQI=', name: 'a.png', mimeType: 'image/png' })),
}));

let told: unknown[];

/** Nothing was pressed right before the page came. */
beforeEach(() => {
  // The mock is shared by the whole file, and the tests compare its full list of calls.
  vi.mocked(ask).mockClear();
  vi.spyOn(navigator.userActivation, 'isActive', 'get').mockReturnValue(false);
  onTestFinished(installPastedPictures(() => 'w/Reports/page.html'));
  onTestFinished(() => setEditorFrame(null));
  told = [];
  // A paste is remembered per frame, so a new frame keeps one test's press from opening the door
  // in the next.
  const frame = document.createElement('iframe') as FrameTarget;
  frame.send = (channel, ...args) => void told.push([channel, ...args]);
  document.body.append(frame);
  setEditorFrame(frame);
});

test('a page’s scripts get nothing from the web as long as nobody pastes', async () => {
  // No press counts yet, so this one is dropped: had it been fetched, its address would stand
  // first in the calls below.
  takeFrameReport('picture:fetch', { address: 'https://a.example/seen-at-noon' });
  const press = vi.spyOn(navigator.userActivation, 'isActive', 'get').mockReturnValue(true);
  takeFrameReport('picture:fetch', { address: 'https://a.example/1.png' });
  await expect.poll(() => told).toHaveLength(1);
  // The last pictures of a long paste come when its press counts no more.
  press.mockReturnValue(false);
  // Still let through, because the press before is remembered for this frame for 60 seconds.
  takeFrameReport('picture:fetch', { address: 'https://a.example/40.png' });
  await expect.poll(() => told).toHaveLength(2);
  expect(vi.mocked(ask).mock.calls.map(([, , options]) => options)).toMatchObject([
    { body: { url: 'https://a.example/1.png' } },
    { body: { url: 'https://a.example/40.png' } },
  ]);
});

test('a pasted picture is fetched for the page that it was pasted into, and only from the web', async () => {
  vi.spyOn(navigator.userActivation, 'isActive', 'get').mockReturnValue(true);
  const address = 'https://a.example/a.png';
  for (const each of ['/api/v1/files/w/other.html', 'file:///etc/passwd', address])
    takeFrameReport('picture:fetch', { address: each });
  // The frame is noted before the first wait, so the picture still reaches the page that asked
  // although no frame is set by now.
  setEditorFrame(null);
  await expect.poll(() => told).toEqual([['picture:fetched', { address, picture: expect.any(Blob) }]]);
  expect(vi.mocked(ask).mock.calls.map(([, , options]) => options)).toMatchObject([
    { body: { wsSlug: 'w', url: address } },
  ]);
});

test('whoever pastes a film that is too long to come along hears of it', () => {
  takeFrameReport('picture:left', undefined);
  expect(currentNotices().toasts.map(({ message }) => message)).toEqual([
    expect.stringMatching(/still lies with the other page/),
  ]);
});
