/*
 * Sends the same draw request through the frame reports twice, first without and then with an
 * active press of the person. The picture generator is mocked, and a bare iframe stands in as the
 * editor's frame and collects the answers. The first request must be refused without reaching the
 * generator, the second must return its picture.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { type FrameTarget, setEditorFrame } from '../editor/frame/frame-target.ts';
import { takeFrameReport } from '../editor/reports/frame-reports.ts';
import { generateDocCover } from '../generation/pictures/doc-cover.ts';
import { installCoverRequests } from './cover-requests.ts';

vi.mock('../generation/pictures/doc-cover.ts', () => ({
  generateDocCover: vi.fn(async () => ({ ok: true, url: 'media/a.png' })),
}));

test('a cover is drawn for a person who has pressed something, and not for a page that is merely opened', async () => {
  onTestFinished(installCoverRequests(() => 'w/page.html'));
  onTestFinished(() => setEditorFrame(null));
  const told: unknown[] = [];
  const frame = document.createElement('iframe') as FrameTarget;
  // Keeps only the first value sent after the channel, which is the answer.
  frame.send = (_channel, ...[answer]) => void told.push(answer);
  document.body.append(frame);
  setEditorFrame(frame);
  const press = vi.spyOn(navigator.userActivation, 'isActive', 'get');
  for (const isActive of [false, true]) {
    press.mockReturnValue(isActive);
    takeFrameReport('doc-cover:draw', { brief: 'The harbour', lang: 'en' });
    // Waits for each answer before the press is changed for the next round.
    await expect.poll(() => told.length).toBe(isActive ? 2 : 1);
  }
  expect(told).toEqual([
    { ok: false, reason: 'failed' },
    { ok: true, url: 'media/a.png' },
  ]);
  expect(generateDocCover).toHaveBeenCalledOnce();
});
