/*
 * Checks when a reader is taken back to their place, with a fake frame that reports y 700 as soon
 * as it is asked. Pages are swapped by hand, and the frame's report comes last.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { type FrameTarget, setEditorFrame } from '../../editor/frame/frame-target.ts';
import { setOpenedPage } from '../../editor/frame/page-opening.ts';
import { takeFrameReport } from '../../editor/reports/frame-reports.ts';
import { readOnAfter } from './reading-place.ts';

afterEach(() => {
  setEditorFrame(null);
  setOpenedPage(null);
});

test.each([
  ['goes on in the same page, opened anew', ['ws/a.html'], true],
  ['begins another page at its top', ['ws/b.html'], false],
  ['begins the next page at its top when theirs couldn’t be opened', [null, 'ws/a.html'], false],
])('a reader %s', async (_, opened, isTakenBack) => {
  const place = { y: 700, inSight: [] };
  const send = vi.fn((channel: string) => {
    if (channel === 'page:where') takeFrameReport('page:reading-at', place);
  });
  setEditorFrame({ isConnected: true, send } as unknown as FrameTarget);
  const open = (filePath: string | null) => setOpenedPage(filePath ? { filePath, text: () => '' } : null);
  open('ws/a.html');
  // With null first, no page is open when `readOnAfter` compares paths, so it never waits for the
  // frame, and `ws/a.html` opened later changes nothing.
  await readOnAfter(async () => open(opened[0]!));
  for (const path of opened.slice(1)) open(path);
  takeFrameReport('frame:went', '/a.html');
  // The first call was the question `page:where`.
  expect(send.mock.calls.slice(1)).toEqual(isTakenBack ? [['page:read-on', place]] : []);
});
