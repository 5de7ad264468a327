// What the public feed hands over: done once, and told when it fails. And what inviting people means.
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import '../../core/kit/look.css';
import type { WorkspaceSummary } from '../../core/workspace/active-workspace.ts';
import type { FolderEntry } from '../../drive/model/folder-entry.ts';
import { type CloneHost, startCustomising } from './clone-site.ts';
import { takeOnboardingJob } from './dispatch.ts';
import { PENDING_KIND_KEY, PENDING_MATERIALS_KEY, PENDING_PROMPT_KEY, PENDING_SITE_KEY } from './feed-stash.ts';
import { type InviteOperations, shareableProjects, useInviteRouting } from './invite-routing.tsx';

/**
 * The address of the test page itself, put back after each test because the cases below rewrite
 * it.
 */
const START = location.href;
const TEAM = { id: 't', slug: 'team', name: 'Team' } as WorkspaceSummary;
const COPY = { workspaceSlug: 'team', folderSlug: 'Night', editorPath: '/app/team/Night/index.html' };

/**
 * One mock for each method of `CloneHost`, typed by that method, so a change of the interface
 * shows up here when types are checked.
 */
let host: { [Name in keyof CloneHost]: ReturnType<typeof vi.fn<CloneHost[Name]>> };
/**
 * Every request that the stubbed `fetch` has seen since the test began, in order.
 */
let asked: { address: string; body?: string }[];

/**
 * Stands in for the server: a POST, which asks for the copy, gets `clone`, and any other request
 * gets `item`. An `Error` as `item` is thrown, as when the network fails.
 */
function feedAnswers(item: Response | Error, clone: Response): void {
  vi.stubGlobal('fetch', async (address: string, { method, body }: { method?: string; body?: string }) => {
    asked.push({ address, body });
    if (method === 'POST') return clone;
    if (item instanceof Error) throw item;
    return item;
  });
}

// The defaults describe the short way: no question about the workspace, and the team if one is
// asked for after all.
beforeEach(() => {
  asked = [];
  host = {
    note: vi.fn(),
    openStream: vi.fn(),
    showWaiting: vi.fn(),
    showTarget: vi.fn(),
    fail: vi.fn(),
    asksWorkspace: vi.fn(() => false),
    pickWorkspace: vi.fn(async () => TEAM),
    openCopy: vi.fn(),
  };
});
// Jobs are read from the address and from the tab's storage, so both are reset; what is left of
// one case would otherwise become the job of the next.
afterEach(() => {
  cleanup();
  sessionStorage.clear();
  history.replaceState(null, '', START);
  vi.unstubAllGlobals();
});

// Each row holds the address, what the tab has stored, the expected job and what remains of the
// address. Parameters that aren't part of the hand-over stay, such as `cs=1`. In the third row the
// 7 is dropped from the ids because it is no string, and the prompt loses its outer blanks. The
// last row has a mode that isn't handled here: no job, and the address stays as it was.
test.each([
  ['?onboarding=clone-site&site=night&cs=1', {}, { kind: 'clone-site', site: 'night' }, '?cs=1'],
  ['?view=files', { [PENDING_SITE_KEY]: 'night' }, { kind: 'clone-site', site: 'night' }, '?view=files'],
  [
    '?onboarding=AI-prompt&step=workspace-confirmation',
    { [PENDING_PROMPT_KEY]: ' A plan ', [PENDING_MATERIALS_KEY]: '["a",7]', [PENDING_KIND_KEY]: 'video' },
    { kind: 'AI-prompt', prompt: 'A plan', materialIds: ['a'], makes: 'video', isFromApp: false },
    '',
  ],
  [
    '?onboarding=AI-prompt&from=app',
    { [PENDING_PROMPT_KEY]: 'A plan', [PENDING_KIND_KEY]: 'spreadsheet' },
    { kind: 'AI-prompt', prompt: 'A plan', materialIds: [], makes: 'spreadsheet', isFromApp: true },
    '',
  ],
  [
    '?onboarding=AI-prompt',
    {},
    { kind: 'AI-prompt', prompt: '', materialIds: [], makes: null, isFromApp: false },
    '',
  ],
  ['?onboarding=templates', { [PENDING_SITE_KEY]: 'night' }, null, '?onboarding=templates'],
])('the job in %s with %j is taken once', (query, kept, job, left) => {
  // Changes the address without loading the page, which would end the test.
  history.replaceState(null, '', query);
  for (const [key, value] of Object.entries(kept)) sessionStorage.setItem(key, value);
  expect(takeOnboardingJob()).toEqual(job);
  expect(location.search).toBe(left);
  // A second call finds neither the parameter nor the stored slug, so a reload or a second mount
  // can't start another copy.
  if (job?.kind === 'clone-site') expect(takeOnboardingJob()).toBeNull();
});

// The title is trimmed and then cut: 200 letters become 120. A blank title or a failed request
// gives null, and the copy is made all the same.
test.each([
  [Response.json({ title: `  ${'x'.repeat(200)}` }), 'x'.repeat(120)],
  [Response.json({ title: '  ' }), null],
  [new Error('gone'), null],
])('a site opens as a copy; its title is only for show', async (item, title) => {
  feedAnswers(item, Response.json(COPY));
  await startCustomising('a/b', host);
  expect(host.openStream).toHaveBeenCalledExactlyOnceWith(title);
  // The slash in the id is encoded, so that "a/b" stays one segment of the path. The body is empty
  // because nobody was asked for a workspace.
  expect(asked.at(-1)).toEqual({ address: '/api/v1/feed/a%2Fb/clone', body: '{}' });
  expect(host.openCopy).toHaveBeenCalledExactlyOnceWith({ workspaceSlug: 'team', folderPath: 'team/Night' });
  expect(host.fail).not.toHaveBeenCalled();
});

test('whoever says nothing about the workspace can say it later; a copy that fails is told', async () => {
  feedAnswers(Response.json({}), new Response(null, { status: 500 }));
  host.asksWorkspace.mockReturnValue(true);
  // Holds for the first question only; the next one falls back to the default from `beforeEach`
  // and answers with the team.
  host.pickWorkspace.mockResolvedValueOnce(null);
  await startCustomising('night', host);
  // The copy hasn't been requested yet: that waits for a workspace.
  expect(asked).toHaveLength(1);
  // The first argument of `showWaiting` is the way to ask again. Calling it puts the question a
  // second time, and now the team is the answer.
  host.showWaiting.mock.lastCall![0]!();
  // The callback's work isn't awaited here, so the test polls until the failure has arrived.
  await expect.poll(() => host.fail.mock.calls.length).toBe(1);
  expect(asked.at(-1)?.body).toBe('{"targetWorkspaceId":"t"}');
  expect(host.note.mock.lastCall?.[0]).toMatchObject({
    type: 'system',
    content: expect.stringContaining('clone 500'),
  });
  expect(host.openCopy).not.toHaveBeenCalled();
});

/**
 * The path serves as the id too, and its last part as the name. Whatever is in `more` wins, even
 * an `id` of undefined.
 */
const project = (path: string, more: Partial<FolderEntry> = {}) =>
  ({ id: path, path, name: path.split('/').at(-1), permissions: { share: true }, ...more }) as FolderEntry;
/**
 * Only the first two qualify. The others fail for one reason each: too deep, no right to share, a
 * system name, another workspace, no id.
 */
const FOLDERS = [
  project('mine/Old', { createdAt: 1 }),
  project('mine/New', { updatedAt: 5, createdAt: 1 }),
  ...[project('mine/a/b'), project('mine/No', { permissions: {} }), project('mine/.data')],
  ...[project('other/Plan'), project('mine/Without', { id: undefined })],
];

test('only projects that the person may share are offered, the newest first', () => {
  // "New" is dated by its change at 5 and "Old" by its creation at 1, as it has no `updatedAt`.
  expect(shareableProjects(FOLDERS, 'mine').map(({ name }) => name)).toEqual(['New', 'Old']);
  expect(shareableProjects(FOLDERS, null)).toEqual([]);
});

/**
 * A small host for the hook: one button for each kind of workspace, with `element` rendered beside
 * them.
 */
function Doors({ to }: { to: InviteOperations }) {
  const { start, element } = useInviteRouting(FOLDERS, to);
  return (
    <>
      <button type="button" onClick={() => start({ id: 't', kind: 'STANDARD' })}>
        Team
      </button>
      <button type="button" onClick={() => start({ id: 'm', slug: 'mine', kind: 'PERSONAL' })}>
        Mine
      </button>
      {element}
    </>
  );
}

test('a team gets invitations, one’s own workspace a choice', async () => {
  const operations = { openWorkspaceInvite: vi.fn(), shareProject: vi.fn(), makeTeamSpace: vi.fn() };
  await render(<Doors to={operations} />);
  await page.getByRole('button', { name: 'Team' }).click();
  expect(operations.openWorkspaceInvite).toHaveBeenCalledExactlyOnceWith('t');
  await page.getByRole('button', { name: 'Mine' }).click();
  await page.getByRole('button', { name: 'Old' }).click();
  expect(operations.shareProject.mock.lastCall?.[0]).toMatchObject({ path: 'mine/Old' });
  // Choosing a project also closes the overlay, without a call of its own from the dialog.
  await expect.poll(() => document.querySelector('[role=dialog]')).toBeNull();
});
