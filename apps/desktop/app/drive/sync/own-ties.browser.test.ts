/*
 * Checks who sees a tie between a drive folder and a folder on this computer when two people use
 * the same one. Both tests replace the desktop bridge with answers over ties in memory, then drive
 * the real functions through it. The first follows one tie through changing sign-ins, the second
 * follows another person's tie through a rename, a deletion and a return from the trash. The
 * session is shared by the whole module, so it is reset after each test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { session } from '../../core/session/session.ts';
import { readFolderSync } from '../tree/folder-root.tsx';
import { endTies, moveTies, tieAgain, tiedFolders } from './move-ties.ts';
import { tieOnDesktop } from './own-ties.ts';

const SITE = 'team/Site';

afterEach(() => {
  session.set({ user: null, authChecked: false });
  vi.unstubAllGlobals();
});

test('the next person who signs in doesn’t get the last one’s synced folder, and makes a tie of their own', async () => {
  let tie: { cloudPath: string; localPath: string; accountId: string } | null = {
    cloudPath: SITE,
    localPath: '/home/Site',
    accountId: 'ada',
  };
  const answers: Record<string, () => object> = {
    'sync:get': () => ({ success: true, sync: tie }),
    'sync:list': () => ({ success: true, folders: tie ? [tie] : [] }),
    'fs:exists': () => ({ exists: true }),
    'sync:remove': () => {
      tie = null;
      return { success: true };
    },
    'sync:add': () => {
      // A tie that still exists keeps its owner. Ben gets one of his own only because tieOnDesktop
      // has removed Ada's first.
      tie ??= { cloudPath: SITE, localPath: '/home/Site', accountId: session.get().user!.id };
      return { success: true };
    },
  };
  const invoke = async (channel: string) => {
    // A channel without an answer throws here, so an unexpected call doesn't pass unnoticed as a
    // success.
    return answers[channel]!();
  };
  vi.stubGlobal('__WEBVIEW_PRELOAD_PATH__', '');
  vi.stubGlobal('veskarune', { invoke });
  const signIn = (id: string) => session.set({ user: { id, displayName: id, email: null }, authChecked: true });
  const shown = async () => [(await readFolderSync(SITE))?.localPath, await tiedFolders()];

  signIn('ada');
  expect(await shown()).toEqual(['/home/Site', [SITE]]);
  signIn('ben');
  // Ada's tie is still listed by the bridge; it is only withheld from Ben.
  expect(await shown()).toEqual([undefined, []]);
  await tieOnDesktop(SITE, '/home/Site');
  expect(await shown()).toEqual(['/home/Site', [SITE]]);
  signIn('ada');
  expect(await shown()).toEqual([undefined, []]);
});

test('whoever renames or deletes a folder that another person has synced here leaves no tie to the next one of its name', async () => {
  const ada = { localPath: '/home/Site', accountId: 'ada' };
  const ties = new Map<string, object>([[SITE, { cloudPath: SITE, ...ada }]]);
  // In "sync:add" the earlier tie is spread after the default owner, so its accountId wins.
  // Without it the tie would pass to Ben, who is signed in.
  const answers: Record<string, (...told: [string, string, object?]) => object> = {
    'sync:list': () => ({ folders: [...ties.values()] }),
    'sync:remove': (cloudPath) => ({ gone: ties.delete(cloudPath) }),
    'sync:add': (cloudPath, localPath, before) =>
      ties.set(cloudPath, { accountId: 'ben', ...before, cloudPath, localPath }),
  };
  // Success is added last for every channel. The Map that "sync:add" returns has nothing to
  // spread.
  const invoke = async (channel: string, ...told: [string, string, object?]) => ({
    ...answers[channel]!(...told),
    success: true,
  });
  vi.stubGlobal('__WEBVIEW_PRELOAD_PATH__', '');
  vi.stubGlobal('veskarune', { invoke });
  session.set({ user: { id: 'ben', displayName: 'Ben', email: null }, authChecked: true });

  await moveTies(SITE, 'team/Market');
  expect([...ties.values()]).toEqual([{ cloudPath: 'team/Market', ...ada }]);
  // Ending the tie also remembers it in move-ties.ts, and tieAgain below takes it from there with
  // Ada's account still in it.
  await endTies('team/Market');
  expect(ties.size).toBe(0);
  await tieAgain('team/Market', 'team/Market');
  expect([...ties.values()]).toEqual([{ cloudPath: 'team/Market', ...ada }]);
});
