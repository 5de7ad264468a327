/*
 * Checks that a folder's upload begins only if the dialog is still open when the lookup of taken
 * names comes back, and that a loose file needs no lookup. Each case drops one file, holds
 * `namesIn` open with a promise, clicks start and counts the queued jobs. The cases share that
 * queue, so it is stopped and emptied after each.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import { uploadJobs } from '../upload-jobs.ts';
import { clearUploads, stopUploads } from '../upload-queue.ts';
import { UploadOverlay } from './upload-overlay.tsx';

afterEach(async () => {
  await cleanup();
  await stopUploads();
  clearUploads([...uploadJobs()]);
  vi.unstubAllGlobals();
});

test.each([
  ['Site/a.txt', 'closes the dialog', 0],
  ['Site/a.txt', 'waits', 1],
  ['a.txt', 'doesn’t wait', 1],
])('of %s, whoever %s while the folder is still looked into has sent %d files', async (path, act, count) => {
  vi.stubGlobal('fetch', async () => new Response(null, { status: 403 }));
  const look = Promise.withResolvers<readonly string[]>();
  const none = () => {};
  const screen = await render(
    <UploadOverlay
      parentPath="ws/Plans"
      workspaceSlug="ws"
      rootLabel="Quay"
      availableFolders={[]}
      dropped={{
        files: [new File(['x'], 'a.txt')],
        relPaths: [path],
        emptyFolders: [],
        hadFolder: path !== 'a.txt',
      }}
      isShared={() => false}
      namesIn={() => look.promise}
      onComplete={none}
      onClose={none}
    />,
  );
  await screen.getByTestId('start-upload').click();
  if (act === 'closes the dialog') await screen.unmount();
  if (act !== 'doesn’t wait') look.resolve([]);
  // Lets `start` run on after the lookup. Without this turn the poll for 0 files would pass at
  // once, before a wrongly begun upload could show.
  await new Promise((resolve) => setTimeout(resolve));
  await expect.poll(() => [...uploadJobs()]).toHaveLength(count);
});
