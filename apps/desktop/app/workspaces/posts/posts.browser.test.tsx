// Writing and running posts, with a stand-in for the service.
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import '../../core/kit/look.css';
import type { WorkspacePost } from '#shared/service/posts.ts';
import { publishViewerFace } from '../../core/account/viewer-face.ts';
import { currentNotices, dismissToast } from '../../core/kit/notices/notices.ts';
import { session } from '../../core/session/session.ts';
import type { WorkspaceSummary } from '../../core/workspace/active-workspace.ts';
import { addMedia, postDrafts } from './post-drafts.ts';
import { WorkspacePostsFeed } from './workspace-posts-feed.tsx';

/**
 * Runs the real feed in a browser and answers its requests from the answers table through a
 * stubbed fetch. Tests set the replies they need, act through the field or the draft store, and
 * check the page, the notices and what was sent. Ada, an editor, is signed in before each test.
 * Drafts, local storage and notices outlive a component, so they are cleared after each one.
 */
const QUAY = { id: 'ws-1', slug: 'quay', name: 'Quay', kind: 'STANDARD', role: 'EDITOR' } as WorkspaceSummary;
/**
 * The id doubles as the text, so the texts of the cards show their order. The author is somebody
 * other than Ada unless one is named.
 */
const post = (id: string, pinned = false, author = 'ben'): WorkspacePost => ({
  id,
  body: id,
  mentions: [],
  media: [],
  pinned,
  createdAt: '2026-03-02T09:00:00Z',
  authorRole: 'EDITOR',
  author: { id: author, displayName: author, avatarUrl: null },
});
/**
 * The id is the name in lower case, so the member Ada has the id of the signed-in user and the
 * composer leaves her out of the choices.
 */
const member = (displayName: string) => ({ id: displayName.toLowerCase(), displayName, avatarUrl: null });
/** By "METHOD /path"; a number refuses, a promise is awaited. */
let answers: Record<string, unknown>;
let sent: unknown[];
/**
 * A locator looks its element up anew at each use, so this one serves every render.
 */
const field = page.getByRole('textbox');
const toasts = () => currentNotices().toasts.map(({ message }) => message);

beforeEach(() => {
  sent = [];
  answers = {
    'GET /posts': [post('one', true), post('two', true), post('three'), post('mine', false, 'ada')],
    'GET /workspaces/ws-1/members': [member('Ben'), member('Bea'), member('Ada')],
  };
  // addMedia gives up with a notice unless invoke is a function; one that does nothing is enough.
  vi.stubGlobal('veskarune', { invoke() {} });
  vi.stubGlobal('fetch', async (address: string, { method = 'GET', body }: RequestInit) => {
    // Origin, query and prefix fall away: "/api/v1/posts?workspaceId=ws-1" is looked up as "GET
    // /posts".
    const route = `${method} ${new URL(address, location.origin).pathname.replace('/api/v1', '')}`;
    const said = body && JSON.parse(typeof body === 'string' ? body : await (body as Blob).text());
    // Only what changes something is noted, by its body, or by its route when it has none.
    if (method !== 'GET') sent.push(said ?? route);
    // Looked up at each request, so a test can change an answer midway. A route that isn't listed
    // succeeds with an empty object.
    const answer = await (answers[route] ?? {});
    return typeof answer === 'number' ? Response.json({}, { status: answer }) : Response.json(answer);
  });
  session.set({ user: { id: 'ada', displayName: 'Ada', email: null }, authChecked: true });
  // Differs from the name in the session, so a test can tell which of the two is shown.
  publishViewerFace({ id: 'ada', displayName: 'Ada L.' });
});
afterEach(async () => {
  // The feed goes first, so that it doesn't react while the stubs and stores are being reset.
  await cleanup();
  vi.unstubAllGlobals();
  postDrafts.set(new Map());
  localStorage.clear();
  for (const { id } of currentNotices().toasts) dismissToast(id);
});

test('the keys choose whom to mention; the post comes after the pinned ones, and the field is empty', async () => {
  await render(<WorkspacePostsFeed workspace={QUAY} />);
  await userEvent.click(field);
  await userEvent.keyboard('Hi @be');
  await expect.element(page.getByRole('option', { name: 'Bea' })).toBeVisible();
  await userEvent.keyboard('{ArrowUp}{Enter}@{Escape}{Backspace}@b');
  await userEvent.keyboard('{Tab}{Backspace}{Backspace}');
  await expect.element(field).toHaveValue('Hi @Bea @Be');
  await userEvent.keyboard('{Escape}');
  // Held open so that the read-only field can be seen before the answer comes.
  const answer = Promise.withResolvers<WorkspacePost>();
  answers['POST /posts'] = answer.promise;
  // The second Enter comes while the first post is on its way, and must send nothing.
  await userEvent.keyboard('{Control>}{Enter}{Enter}{/Control}');
  await expect.element(field).toHaveAttribute('readonly');
  answer.resolve({ ...post('new', false, 'ada'), createdAt: new Date().toISOString() });
  await expect.element(field).toHaveValue('');
  // The array must match in length too: one request, with Bea alone as a mention.
  expect(sent).toMatchObject([
    { workspaceId: 'ws-1', body: 'Hi @Bea @Be', mentions: [{ id: 'bea', label: 'Bea' }] },
  ]);
  const cards = () =>
    page
      .getByTestId('post')
      .elements()
      .map((card) => card.querySelector('.pf-body')!.textContent);
  // The new post is the newest of all, yet it stands below both pinned ones.
  await expect.poll(cards).toEqual(['one', 'two', 'new', 'three', 'mine']);
  // The person's name as it is now, and a menu only where they may do something.
  expect(page.getByText('Ada L.').elements()).toHaveLength(2);
  // Of the five cards, two are Ada's: "new" and "mine".
  expect(page.getByRole('button', { name: 'More for this post' }).elements()).toHaveLength(2);
});

// A 403 has words of its own; 500 stands for the other failures, which share one text.
test.each([
  [403, /only read/],
  [500, /still here/],
])(
  'a post that is refused with %d stays in its field, also while one looks elsewhere',
  async (status, said) => {
    answers['POST /posts'] = status;
    await render(<WorkspacePostsFeed workspace={QUAY} />);
    await userEvent.fill(field, 'Ahoy');
    await userEvent.click(page.getByRole('button', { name: 'Post', exact: true }));
    await expect.poll(toasts).toEqual([expect.stringMatching(said)]);
    // This unmounts the feed but leaves the draft store alone, so the second render finds the text
    // there.
    await cleanup();
    await render(<WorkspacePostsFeed workspace={QUAY} />);
    await expect.element(field).toHaveValue('Ahoy');
    // A refused post isn't sent again by itself, neither at once nor when the feed returns.
    expect(sent).toHaveLength(1);
  },
);

test('what is posted while the others can’t be read brings them back', async () => {
  answers['GET /posts'] = 500;
  answers['POST /posts'] = post('new');
  await render(<WorkspacePostsFeed workspace={QUAY} />);
  await userEvent.fill(field, 'Hi');
  // The answer to the POST holds just one post, so two cards can only come from a second reading
  // of the list.
  answers['GET /posts'] = [post('new'), post('old')];
  await userEvent.keyboard('{Control>}{Enter}{/Control}');
  await expect.poll(() => page.getByTestId('post').elements()).toHaveLength(2);
});

test('a post that was begun is there again after the window was closed or the session ended, for nobody else', async () => {
  const person = (id: string) => ({ user: { id, displayName: id, email: null }, authChecked: true });
  await render(<WorkspacePostsFeed workspace={QUAY} />);
  await userEvent.fill(field, 'Ahoy');
  await cleanup();
  // Does what closing the window does: the store is empty, and only local storage still has the
  // text.
  postDrafts.set(new Map());
  await render(<WorkspacePostsFeed workspace={QUAY} />);
  await expect.element(field).toHaveValue('Ahoy');
  // Signing out empties the store directly, not through changePost, so the copy under Ada's key
  // remains.
  session.set({ user: null, authChecked: true });
  await expect.element(field).toHaveValue('');
  // The storage key contains the person's id, so Bea's lookup doesn't meet Ada's text.
  session.set(person('bea'));
  await expect.element(field).toHaveValue('');
  session.set({ user: null, authChecked: true });
  session.set(person('ada'));
  await expect.element(field).toHaveValue('Ahoy');
});

test('a post that was begun before the program was updated is still there, until it is sent', async () => {
  const begun = { body: 'Ahoy', media: [], mentions: [] };
  // The older form is a list of pairs in session storage. recallPost turns to it because local
  // storage has nothing for this person and workspace.
  sessionStorage.setItem('lx_post_drafts', JSON.stringify([['ws-1', begun]]));
  await render(<WorkspacePostsFeed workspace={QUAY} />);
  await expect.element(field).toHaveValue('Ahoy');
  // Clearing the field removes the local copy, and the old entry was taken out when it was first
  // read. The second render thus has nowhere to get the text from.
  await userEvent.clear(field);
  await cleanup();
  await render(<WorkspacePostsFeed workspace={QUAY} />);
  await expect.element(field).toHaveValue('');
});

test('one picture that fails holds up no other; other files are left out', async () => {
  const files = [
    new File(['a'], 'Quai à l’aube.png', { type: 'image/png' }),
    new File(['b'], 'notes.txt', { type: 'text/plain' }),
    new File(['c'], 'b.mp4', { type: 'video/mp4' }),
  ];
  let count = 0;
  // A getter, so that each request counts: the first gets 400, later ones an empty object. That
  // object has no key, so the wanted path becomes the key.
  Object.defineProperty(answers, 'POST /media/upload', { get: () => (count++ ? {} : 400) });
  // The picture goes in twice, at places 0 and 1, before the text file at 2 and the film at 3.
  // Place 0 is refused and 2 is skipped, which leaves 1 and 3.
  await addMedia(QUAY, [files[0]!, ...files]);
  const { media, isUploading } = postDrafts.get().get('ws-1')!;
  expect(isUploading).toBe(false);
  expect(media.map(({ key, mediaType }) => [key.replace(/\d{9,}/, 'T'), mediaType])).toEqual([
    ['quay/.posts-media/T-1-Quai_l_aube.png', 'image'],
    ['quay/.posts-media/T-3-b.mp4', 'video'],
  ]);
  // Only the refused picture is told; the text file is dropped silently.
  expect(toasts()).toEqual([expect.stringContaining('Quai à l’aube.png')]);
});
