// A workspace gets another address while this window is open, cut off or closed.
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { SLUG_RENAMED_EVENT } from '../../core/account/announcements.ts';
import { currentNotices } from '../../core/kit/notices/notices.ts';
import { session } from '../../core/session/session.ts';
import { activeWorkspace, allWorkspaces } from '../../core/workspace/active-workspace.ts';
import { openDraftShelf } from '../../drive/files/drafts/draft-shelf.ts';
import {
  clearAllDrafts,
  loadDrafts,
  persistDraft,
  readDraft,
  setDraftOwner,
} from '../../drive/files/drafts/page-draft.ts';
import { bringFormerDrafts, noteMovedWork } from './former-addresses.ts';
import { leaveWhenGone } from './gone-workspace.ts';
import { followWorkspaces, takeWorkspaces } from './workspace-list.ts';

/**
 * One entry for each request, in the order in which they went out: calling answers[1] answers the
 * second one, even while the first still waits.
 */
const answers: ((slug: string) => void)[] = [];
const row = (slug: string) => ({ id: 'h', slug, name: 'Harbour', role: 'OWNER', color: '#111' });
/**
 * The id is 'h' whatever the slug, so two calls with different slugs stand for one workspace at
 * two addresses.
 */
const known = (slug: string) => [{ ...row(slug), publicId: 'h', kind: 'STANDARD', avatarUrl: null }] as never;
const start = location.href;

beforeEach(() => {
  localStorage.clear();
  answers.length = 0;
  // Each request stays open until its test calls the entry for it, which is how the answers can
  // come in the wrong order.
  vi.stubGlobal('fetch', () => {
    const { promise, resolve } = Promise.withResolvers<Response>();
    answers.push((slug) => resolve(Response.json([row(slug)])));
    return promise;
  });
});
afterEach(() => {
  vi.unstubAllGlobals();
  history.replaceState(null, '', start);
  activeWorkspace.set(null);
  allWorkspaces.set([]);
});

test('an older answer that comes late gives it no old address back, and whoever waits for it hears the newer', async () => {
  takeWorkspaces(known('harbour'));
  const renames: unknown[] = [];
  const hear = (event: Event) => renames.push(...(event as CustomEvent).detail);
  window.addEventListener(SLUG_RENAMED_EVENT, hear);
  // Both requests are out before either is answered, so the second reading is the newest when the
  // first answer comes.
  const [first, second] = [followWorkspaces(), followWorkspaces()];
  answers[0]!('harbour');
  // The first reading now waits for the second one's result, so the race ends by the timer: after
  // 50 ms nothing may have been announced.
  await Promise.race([first, new Promise((resolve) => setTimeout(resolve, 50))]);
  expect(renames).toEqual([]);
  answers[1]!('quay');
  expect(await Promise.all([first, second])).toEqual([true, true]);

  // The first pair took entries 0 and 1, so the late reading is entry 2 and the newer one entry 3.
  // The slug is 'quay' before and after the newer answer, which adds no rename to the one already
  // heard.
  const [late, newer] = [followWorkspaces(), followWorkspaces()];
  answers[3]!('quay');
  await newer;
  answers[2]!('harbour');
  await late;
  window.removeEventListener(SLUG_RENAMED_EVENT, hear);
  expect(renames).toEqual([{ oldSlug: 'harbour', newSlug: 'quay' }]);
  expect(activeWorkspace.get()?.slug).toBe('quay');
});

test('a window that starts at its old address goes to the new one, with what was typed there', async () => {
  await loadDrafts(openDraftShelf);
  takeWorkspaces(known('harbour'));
  persistDraft('harbour/Plan/index.html', 'Words');
  // As in a window that has just opened: no workspace is chosen and none is listed, while the
  // draft and the address noted for id 'h' remain.
  activeWorkspace.set(null);
  allWorkspaces.set([]);

  history.replaceState(null, '', '/app/harbour/Plan/index.html?slide=2#a');
  // The former address is followed before a workspace is chosen, so the page's address has changed
  // by the time this returns. The drafts come over in a step of their own, which has to be
  // awaited.
  takeWorkspaces(known('quay'));
  expect(location.pathname + location.search + location.hash).toBe('/app/quay/Plan/index.html?slide=2#a');
  await bringFormerDrafts(allWorkspaces.get());
  expect([readDraft('harbour/Plan/index.html'), readDraft('quay/Plan/index.html')?.content]).toEqual([
    null,
    'Words',
  ]);

  // Another workspace may have taken the address since.
  history.replaceState(null, '', '/app/harbour/Plan/index.html');
  // The workspace with id 'h' is still at 'quay', but 'harbour' now belongs to the id 'other', so
  // the address must stay as it is.
  takeWorkspaces([...known('quay'), { ...(known('harbour') as object[])[0], id: 'other' }] as never);
  expect(location.pathname).toBe('/app/harbour/Plan/index.html');
  clearAllDrafts();
});

test('what a guest typed last in another window follows them into the account that they logged in to', async () => {
  await loadDrafts(openDraftShelf);
  // The rename is of one folder within a workspace, and its name changes on the way, too.
  noteMovedWork({ guest: 'g', renames: [{ oldSlug: 'guest-1/Jam & co', newSlug: 'quay/Jam & co (2)' }] });
  // The draft is written as the guest's, after the move was noted, and only then does the owner
  // change.
  setDraftOwner('g');
  persistDraft('guest-1/Jam & co/index.html', 'Marmalade', undefined, { pageId: 'of the guest' });
  setDraftOwner('me');
  session.set({ user: { id: 'me', displayName: 'Me', email: null }, authChecked: true });
  history.replaceState(null, '', '/app/guest-1/Jam%20%26%20co/index.html?slide=2');
  takeWorkspaces(known('quay'));
  // The new folder is encoded for the address, where brackets stay as they are, and what follows
  // the folder is kept with its query.
  expect(location.pathname + location.search).toBe('/app/quay/Jam%20%26%20co%20(2)/index.html?slide=2');
  await bringFormerDrafts(allWorkspaces.get());
  // The guest's id leads nowhere by now.
  expect(readDraft('quay/Jam & co (2)/index.html')).toMatchObject({ content: 'Marmalade', pageId: undefined });
  clearAllDrafts();
  setDraftOwner(null);
  session.set({ user: null, authChecked: false });
});

test('whoever is taken out of the workspace on screen goes on in their own, and is told', async () => {
  const own = { ...row('ada'), id: 'a', name: 'Ada' };
  const there = { ...(known('harbour') as object[])[0] } as never;
  // The fields of the later spread win, so this is a second workspace with the id 'a', beside the
  // one on screen.
  allWorkspaces.set([there, { ...(there as object), ...own, kind: 'PERSONAL' } as never]);
  activeWorkspace.set(there);
  // The answer no longer lists 'h', the workspace on screen.
  vi.stubGlobal('fetch', async () => Response.json([own]));
  await leaveWhenGone();
  expect(activeWorkspace.get()?.id).toBe('a');
  expect(currentNotices().toasts.map(({ message }) => message)).toEqual([expect.stringContaining('“Harbour”')]);

  // Neither a list that still holds the active workspace nor a reading that fails may move anybody
  // or add a second notice.
  await leaveWhenGone();
  vi.stubGlobal('fetch', async () => Response.error());
  await leaveWhenGone();
  expect([activeWorkspace.get()?.id, currentNotices().toasts.length]).toEqual(['a', 1]);
});
