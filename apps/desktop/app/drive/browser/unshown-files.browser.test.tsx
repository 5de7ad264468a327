/*
 * Draws the notice about files missing from a list with fetch stubbed, and checks both the
 * sentences and the address asked. The host is mocked as local throughout. The first test takes
 * the drive listing, which brings its counts along; the second takes a shared folder's whole tree,
 * where the count is worked out.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { activeWorkspace, type WorkspaceSummary } from '../../core/workspace/active-workspace.ts';
import { UnshownFiles } from './unshown-files.tsx';

vi.mock(import('../../core/host/host.ts'), async (original) => ({
  ...(await original()),
  isLocalContext: () => true,
}));
afterEach(() => vi.unstubAllGlobals());

test('a folder that lacks some of its files says how many, and why', async () => {
  activeWorkspace.set({ id: 'local', slug: '~local' } as WorkspaceSummary);
  const fetched = vi.fn(async (_address: string) =>
    Response.json({ items: [], total: 0, unshown: 2, beyond: 1250 }),
  );
  vi.stubGlobal('fetch', fetched);
  await render(<UnshownFiles folder="~local/Talks" listed={0} />);
  await expect.element(page.getByText(/^2 files aren’t shown here/)).toBeVisible();
  await expect.element(page.getByText(/more than a list can show.*: 1,250$/)).toBeVisible();
  // The folder's path travels encoded in the query: ~ as %7E and the slash as %2F.
  expect(fetched.mock.calls[0]![0]).toContain('path=%7Elocal%2FTalks');
});

test('so does one that somebody else shares', async () => {
  activeWorkspace.set({ id: 'mine', slug: 'mine' } as WorkspaceSummary);
  // 20,300 files in the tree less 20,000 listed leave 300 to report.
  const tree = Array.from({ length: 20_300 }, (_, at) => ({ name: `${at}.jpg`, type: 'file' }));
  const fetched = vi.fn(async (_address: string) => Response.json({ success: true, tree }));
  vi.stubGlobal('fetch', fetched);
  await render(<UnshownFiles folder="them/Photos" listed={20_000} isShared />);
  await expect.element(page.getByText(/more than a list can show.*: 300$/)).toBeVisible();
  expect(fetched.mock.calls[0]![0]).toContain('/dirs/them/Photos?whole=1');
});
