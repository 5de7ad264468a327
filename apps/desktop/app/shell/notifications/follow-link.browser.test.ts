/*
 * Tests where a notice leads, in a real browser because the address itself is looked at. The table
 * asks `targetOf` directly; the other two tests press a notice through `handleRowClick`. That
 * function doesn't wait for the way it starts, so they poll for the outcome, and afterwards they
 * put back the stores that they set.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import type { NotificationItem } from '#shared/service/notices.ts';
import { installOverlayScreens } from '../../core/overlays/known-screens.ts';
import { askBeforeLeaving } from '../../core/overlays/leave-question.ts';
import { openOverlays } from '../../core/overlays/open-overlays.ts';
import { session } from '../../core/session/session.ts';
import { activeWorkspace, type WorkspaceSummary } from '../../core/workspace/active-workspace.ts';
import { place, setPlace } from '../place/place.ts';
import { handleRowClick, targetOf } from './follow-link.ts';

// Reads the workspaces anew, and what lies in them.
vi.mock('../open-page/problem/open-afresh.ts', () => ({ openAddressAfresh: async () => {} }));

// `//example.com/a` and `/\example.com/a` begin with a slash like a path, but the URL parser reads
// a host in them, so their origin differs and they are refused. The capital `HTTPS` shows that the
// scheme is matched in either case and the link is kept as written.
test.each([
  ['/app/harbour/Plan.html?comment=c1#end', '/app/harbour/Plan.html?comment=c1#end'],
  ['HTTPS://example.com/a', 'HTTPS://example.com/a'],
  ['//example.com/a', undefined],
  ['/\\example.com/a', undefined],
  ['javascript:alert(1)', undefined],
  ['app/harbour', undefined],
  [null, undefined],
])('the link %s leads to %s', (link, address) => {
  expect(targetOf(link)?.address).toBe(address);
});

test('whoever stays with the picture that they are changing keeps its address, too', async () => {
  // The notice isn't marked as read, so pressing it sends a request, which must not go out to a
  // service.
  vi.stubGlobal('fetch', async () => Response.json({}));
  onTestFinished(() => void vi.unstubAllGlobals());
  const [before, at] = [place.get(), location.href];
  setPlace({ viewedFile: 'ws/boat.png' });
  // The answer `false` means that the person stays where they are.
  const question = vi.fn(async () => false);
  onTestFinished(askBeforeLeaving(question));
  onTestFinished(() => place.set(before));
  handleRowClick({ id: 'n', type: 'comment', deepLink: '/app/ws/Plan.html' } as NotificationItem);
  await expect.poll(() => question.mock.calls.length).toBe(1);
  // The poll only proves that the question was asked. The pause gives the rest of the way time to
  // run, so that a changed address or a second question would show.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect([location.href, question.mock.calls.length]).toEqual([at, 1]);
});

test('the notice of who can open a workspace leads to its members', async () => {
  const [before, at] = [session.get(), location.href];
  const own = {
    id: 'w',
    slug: 'ada',
    name: 'Ada’s pages',
    role: 'OWNER',
    kind: 'PERSONAL',
  } as WorkspaceSummary;
  // The screen draws nothing; the test reads only the store of open overlays.
  installOverlayScreens({ wsSettings: () => null });
  session.set({ user: { id: 'ada', isGuest: false } as never, authChecked: true });
  activeWorkspace.set(own);
  onTestFinished(() => {
    installOverlayScreens({});
    openOverlays.set(new Map());
    session.set(before);
    activeWorkspace.set(null);
    history.replaceState(null, '', at);
  });
  handleRowClick({
    id: 'n',
    type: 'workspace_person',
    deepLink: '/app/ada?wsSettings=members',
  } as NotificationItem);
  // The link names the workspace by its slug `ada`, while the overlay must be opened with the id
  // `w`.
  await expect.poll(() => openOverlays.get().get('wsSettings')).toEqual({ workspaceId: 'w', tab: 'members' });
});
