/*
 * Runs the export sheet in a real browser against a stubbed `fetch` and, for the first case, a
 * stubbed desktop bridge. One test follows a film from the start button to its folder, the other
 * stops an export midway and closes the sheet. Both judge by what reached the stubs, which note
 * each call in a list.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../core/kit/look.css';
import { NoticeHost } from '../../core/kit/notices/notice-host.tsx';
import { ExportVideoSheet } from './export-video-sheet.tsx';

afterEach(() => {
  vi.unstubAllGlobals();
  localStorage.clear();
});

test('a film that was saved on this computer is shown in its folder', async () => {
  const saved = '/home/ada/Downloads/Heart beats.mp4';
  const shown: unknown[][] = [];
  vi.stubGlobal('__WEBVIEW_PRELOAD_PATH__', 'bridge');
  vi.stubGlobal('veskarune', {
    // Reports the saved path 50 ms after somebody listens, as `setTimeout` hands its third
    // argument to the callback. The returned function takes the report back.
    onMenuEvent(_channel: string, hear: (report: object) => void) {
      const told = setTimeout(hear, 50, { filePath: saved });
      return () => clearTimeout(told);
    },
    invoke: async (...asked: unknown[]) => void shown.push(asked),
  });
  vi.stubGlobal('fetch', async (address: string, { method = 'GET' }: RequestInit = {}) => {
    if (method === 'POST')
      return Response.json({ state: 'done', file: { bytes: 5, downloadUrl: '/ready/film' } });
    if (!address.endsWith('/ready/film')) return Response.json({}, { status: 404 });
    // The name is percent-encoded here, and the notice must show it decoded, with a space.
    const headers = { 'Content-Disposition': "attachment; filename*=UTF-8''Heart%20beats.mp4" };
    return new Response('bytes', { headers });
  });
  await render(
    <>
      <ExportVideoSheet filePath="harbour/Heart/index.html" title="Heart" onClose={() => {}} />
      <NoticeHost />
    </>,
  );
  await page.getByTestId('export-start').click();
  await page.getByRole('button', { name: /download/i }).click();
  await expect.element(page.getByText(/Heart beats\.mp4.*Downloads/)).toBeVisible();
  await page.getByRole('button', { name: 'Show in folder' }).click();
  expect(shown).toContainEqual(['shell:showDownload', saved]);
});

test('a film that is stopped while its words are still being spoken is not made, also when its sheet has closed', async () => {
  // Holds the answer to `/revoice` back until the test resolves it, so stopping and closing surely
  // happen while the words are pending.
  const spoken = Promise.withResolvers<void>();
  const asked: string[] = [];
  vi.stubGlobal('fetch', async (address: string, { method = 'GET' }: RequestInit = {}) => {
    // Noted before any waiting, so a request that is still open is in the list too.
    asked.push(`${method} ${new URL(address, location.href).pathname.replace('/api/v1/motion', '')}`);
    if (address.endsWith('/revoice')) await spoken.promise;
    return Response.json(address.endsWith('/exports') ? { id: 'job-one' } : { state: 'cancelled' });
  });
  const sheet = await render(
    <ExportVideoSheet filePath="harbour/Heart/index.html" title="Heart" onClose={() => {}} />,
  );
  await page.getByTestId('export-start').click();
  await page.getByTestId('export-stop').click();
  await sheet.unmount();
  expect(asked).not.toContain('POST /exports');
  spoken.resolve();
  // The id comes only from the answer to `/exports`, so the cancel has to follow that call, after
  // the sheet is gone. It arrives some time after the release, hence the polling.
  await expect.poll(() => asked).toContain('POST /exports/job-one/cancel');
});
