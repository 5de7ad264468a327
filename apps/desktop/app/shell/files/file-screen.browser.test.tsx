/*
 * Shows a workbook on the file screen, presses the button that converts it, and waits for the new
 * sheet to turn up among the root files of the folder tree. The server is a stub, and the stores
 * are set by hand and put back at the end.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { activeWorkspace, type WorkspaceSummary } from '../../core/workspace/active-workspace.ts';
import { NOWHERE, place } from '../place/place.ts';
import FileScreen from './file-screen.tsx';
import { folderTree } from './tree/folder-tree.ts';

test('a sheet that is made of a workbook is listed beside it at once', async () => {
  const before = folderTree.get();
  // One stub serves both requests: an address that ends in /convert-to-sheet gets the new path,
  // any other gets the rows.
  vi.stubGlobal('fetch', async (address: string) =>
    Response.json(
      address.endsWith('/convert-to-sheet')
        ? { path: 'ws/Cash.html' }
        : { sheets: ['One'], rows: [['Bread']], total: 1 },
    ),
  );
  onTestFinished(() => {
    vi.unstubAllGlobals();
    place.set(NOWHERE);
    activeWorkspace.set(null);
    folderTree.set(before);
  });
  activeWorkspace.set({ id: 'w', slug: 'ws', name: 'Ws', role: 'OWNER' } as WorkspaceSummary);
  folderTree.set({ ...before, workspaceId: 'w' });
  place.set({ ...NOWHERE, viewedFile: 'ws/Cash.xlsx' });
  await render(<FileScreen />);
  await page.getByRole('button', { name: 'Open as a sheet' }).click();
  const listed = () => folderTree.get().workspaceRootFiles.map(({ path }) => path);
  // Polled, since the click does not wait for the conversion to end.
  await expect.poll(listed).toContain('ws/Cash.html');
});
