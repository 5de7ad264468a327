// What a folder is there for that was made for one page only.
import { afterEach, expect, it, vi } from 'vitest';
import { activeWorkspace, type WorkspaceSummary } from '../../core/workspace/active-workspace.ts';
import { oneAtATime } from '../../generation/blank-create/blank-create.ts';
import { createFromKit } from '../creating/designs/make-from-kit.ts';
import { NOWHERE, place, setPlace } from '../place/place.ts';
import { handleCreateFolder, placePage } from './create-folder.ts';
import { createNamedPage } from './new-page.ts';

const words = { t: (key: string) => key, locale: 'en' };
const choice = { slug: 'press', revision: 1 } as unknown as Parameters<typeof createFromKit>[3];
/**
 * Built once for the file, with the real placePage, so the row without a name goes through the
 * same clearing up as the shell does.
 */
const blank = oneAtATime(() => ({ ...words, placePage, openFile() {} }));

afterEach(() => vi.unstubAllGlobals());

// Each row gives the way of making, what importFolder finds in the folder, and whether a delete is
// expected. The fourth has somebody's file in the folder by then. The fifth asks for a page within
// ws/Plan: that folder is as empty, but it wasn't made for the page and has to stay.
it.each([
  ['under a name', () => createNamedPage('ws', 'Plan', words), [], true],
  ['in a design', () => createFromKit('ws', 'Plan', 'doc-template', choice, words), [], true],
  ['without a name', () => blank('document', 'ws'), [], true],
  ['under a name', () => createNamedPage('ws', 'Plan', words), [{ name: 'from-ben.html' }], false],
  ['under a name', () => createNamedPage('ws/Plan', 'Plan', words), [], false],
])('a page that can’t be made %s leaves no empty folder behind', async (_how, make, tree, isGone) => {
  const deleteItem = vi.fn(async () => ({ success: true }));
  vi.stubGlobal('veskarune', {
    createFolder: async () => ({ success: true, folderPath: 'ws/Plan' }),
    importFolder: async () => ({ success: true, tree }),
    deleteItem,
  });
  // The folder is made through the bridge and succeeds, while the page fails with a 507. That
  // order is what leaves an empty folder to clear away.
  vi.stubGlobal('fetch', async () => Response.json({ error: 'full' }, { status: 507 }));
  expect(await make()).toBeNull();
  // Comparing the whole list of calls also catches a second delete, or one with another path.
  expect(deleteItem.mock.calls).toEqual(isGone ? [['ws/Plan']] : []);
});

it.each([
  ['leads to it', () => handleCreateFolder('ws', 'Plan', { quiet: true }), 'ws/Plan'],
  [
    'leads nowhere when it is there for a page',
    () => placePage('ws', 'Plan', async () => 'ws/Plan/index.html'),
    'ws/Old',
  ],
  [
    'leads nobody back who looks at another one by then',
    async () => {
      // Not awaited yet: the call has noted ws/Old as the open folder before it first waits, so
      // the change to ws/Else falls in between, and the comparison at its end fails.
      const making = handleCreateFolder('ws', 'Plan', { quiet: true });
      setPlace({ folderHubPath: 'ws/Else' });
      await making;
    },
    'ws/Else',
  ],
])('a new folder %s', async (_, make, shown) => {
  activeWorkspace.set({ id: 'w', slug: 'ws', name: 'Ws' } as WorkspaceSummary);
  vi.stubGlobal('veskarune', {
    createFolder: async () => ({ success: true, folderPath: 'ws/Plan' }),
    importFolder: async () => ({ success: true, tree: [] }),
  });
  setPlace({ folderHubPath: 'ws/Old' });
  // Opening a folder may change the address of the test page, so it is put back with the two
  // stores before the next row runs.
  const address = location.href;
  await make();
  expect(place.get().folderHubPath).toBe(shown);
  history.replaceState(null, '', address);
  place.set(NOWHERE);
  activeWorkspace.set(null);
});
