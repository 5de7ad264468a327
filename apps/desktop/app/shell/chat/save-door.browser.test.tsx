/*
 * Saves a page through useSaveDoor and checks that the picture it shows is copied along. The small
 * Door component opens the dialog, the test picks the folder, and the stubbed fetch answers the
 * save and records each copy that is asked for. The stubbed bridge supplies the page's HTML, from
 * which the picture is found.
 */
import { type ReactNode, Suspense, useEffect } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import type { ChatArtifact } from '#shared/chat/chat-thread.ts';
import { activeWorkspace, type WorkspaceSummary } from '../../core/workspace/active-workspace.ts';
import { useSaveDoor } from './save-door.tsx';

const PAGE: ChatArtifact = {
  id: 'a',
  kind: 'page',
  name: 'Plan',
  mimeType: 'text/html',
  sizeBytes: null,
  path: 'ws/Chats/Trip/Plan.html',
  openPath: 'ws/Chats/Trip/Plan.html',
  messageId: null,
  fileKind: 'page',
  saved: false,
  savedAt: null,
  createdAt: '',
  thumbnailUrl: null,
};

/**
 * A hook needs a component to live in; the Suspense covers the time in which the dialog's code
 * loads.
 */
function Door(): ReactNode {
  const save = useSaveDoor();
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is asked once.
  useEffect(() => save.open(PAGE), []);
  return <Suspense>{save.node}</Suspense>;
}

test('a page that is saved from the chat has its pictures with it', async () => {
  const copied: object[] = [];
  // The save answers with the page's new place, which decides where the picture must go. Other
  // addresses get an empty object.
  vi.stubGlobal('fetch', async (address: string, { body }: RequestInit = {}) => {
    if (address.endsWith('/chat/artifacts/a/save')) {
      const place = { path: 'ws/Plan.html', openPath: 'ws/Plan.html' };
      return Response.json({ artifact: { ...PAGE, ...place, saved: true } });
    }
    if (!address.endsWith('/files/copy-item')) return Response.json({});
    const asked = await new Response(body).json();
    copied.push(asked);
    return Response.json({ success: true, destPath: asked.destPath });
  });
  vi.stubGlobal('veskarune', {
    importFolder: async () => ({ success: true, tree: [] }),
    readFile: async () => ({ success: true, content: '<img src="media/pier.png">' }),
  });
  activeWorkspace.set({ id: 'w', slug: 'ws', name: 'Mine' } as WorkspaceSummary);
  onTestFinished(() => {
    activeWorkspace.set(null);
    vi.unstubAllGlobals();
  });
  const screen = await render(<Door />);
  await screen.getByTestId('pick-folder').click();
  // The page names its picture relative to itself, so 'media/pier.png' is looked up beside the old
  // place and written beside the new one. The name must stay as it is, or the link in the page
  // would break.
  const [sourcePath, destPath] = ['ws/Chats/Trip/media/pier.png', 'ws/media/pier.png'];
  await expect.poll(() => copied).toEqual([{ sourcePath, destPath, ensureUnique: false }]);
});
