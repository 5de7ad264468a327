import { expect, onTestFinished, test, vi } from 'vitest';
import { ask } from '../core/service/ask.ts';
import { type FrameTarget, setEditorFrame } from '../editor/frame/frame-target.ts';
import { takeFrameReport } from '../editor/reports/frame-reports.ts';
import { installPastedPictures } from './pasted-pictures.ts';

vi.mock('../core/service/ask.ts', () => ({
  ask: vi.fn(async () => ({ data: 'AQI=', name: 'a.png', mimeType: 'image/png' })),
}));

test('a pasted picture is fetched for the page that it was pasted into, and only from the web', async () => {
  onTestFinished(installPastedPictures(() => 'w/Reports/page.html'));
  onTestFinished(() => setEditorFrame(null));
  const told: unknown[] = [];
  const frame = document.createElement('iframe') as FrameTarget;
  frame.send = (channel, ...args) => void told.push([channel, ...args]);
  document.body.append(frame);
  setEditorFrame(frame);
  const address = 'https://a.example/a.png';
  for (const each of ['/api/v1/files/w/other.html', 'file:///etc/passwd', address])
    takeFrameReport('picture:fetch', { address: each });
  setEditorFrame(null);
  await expect.poll(() => told).toEqual([['picture:fetched', { address, picture: expect.any(Blob) }]]);
  expect(vi.mocked(ask).mock.calls.map(([, , options]) => options)).toMatchObject([
    { body: { wsSlug: 'w', url: address } },
  ]);
});
