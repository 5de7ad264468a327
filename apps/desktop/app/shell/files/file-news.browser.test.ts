import { afterEach, expect, test, vi } from 'vitest';
import { nextTask } from '#shared/values/next-task.ts';
import { newFileChannel, openFileChannel } from '../../core/host/file-channel.ts';
import { activeWorkspace, type WorkspaceSummary } from '../../core/workspace/active-workspace.ts';
import { installFileNews, tellOfChange } from './file-news.ts';

vi.mock('../../core/host/host.ts', async (original) => ({
  ...(await original<typeof import('../../core/host/host.ts')>()),
  isLocalContext: () => true,
}));

afterEach(() => vi.unstubAllGlobals());

test('what a window has done is told to the others, and the window itself doesn’t read its folders once more for it', async () => {
  const importFolder = vi.fn(async () => ({ success: true, tree: [] }));
  vi.stubGlobal('veskarune', { importFolder });
  activeWorkspace.set({ id: 'w', slug: 'ws', name: 'Mine' } as WorkspaceSummary);
  openFileChannel();
  // Before this window follows the others.
  tellOfChange({ type: 'created', filePath: 'ws/A/w.html' });
  await nextTask();
  const end = installFileNews();
  const other = newFileChannel();
  const heard = new Promise((resolve) => {
    other.onmessage = ({ data }) => resolve(data);
  });
  const change = { type: 'created', filePath: 'ws/A/x.html' } as const;
  tellOfChange(change);
  expect(await heard).toEqual(change);
  await nextTask();
  expect(importFolder).not.toHaveBeenCalled();
  other.postMessage(change);
  await vi.waitFor(() => expect(importFolder).toHaveBeenCalled());
  end();
  other.close();
});
