// Which overlay each door opens and with what, and what the shell asks the service itself.
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { updateUser } from '../../core/session/session.ts';
import { GIVE_TO_CLASS_EVENT } from '../../core/window-events.ts';
import { collectsAnswers, documentTitleOf, giveOfferFor } from '../../publishing/give-to-class.ts';
import { setPlace } from '../place/place.ts';
import { closeSignUpAsk, signUpAsk, takeHeldAction } from '../session/guests/sign-up-ask.ts';
import { handleExportZip } from './folder-export.ts';
import { connectGitHub, onGitHubCommit, onGitHubPull } from './github-doors.ts';
import { publishOneFile } from './publish-doors.ts';
import { copyPublishedLink, onViewLive } from './published-link.ts';
import { onPublishNow, onShare, onShareFile, openSharePublished, shareLink } from './share-doors.ts';
import { openedOverlays, serviceAnswers, showPage, startInWorkspace, toastTexts } from './test-answers.ts';

// Each test starts signed in, with no page open and two folders: Site has unpublished changes and
// may be published, Locked may not. Tests that need a page or a guest set that themselves.
beforeEach(() =>
  startInWorkspace([
    { id: 'f1', name: 'Site', slug: 'Site', dirty: true, permissions: { publish: true } },
    { id: 'f2', name: 'Locked', slug: 'Locked', permissions: { publish: false } },
  ]),
);
afterEach(() => {
  // Clocks, fetch, window.open and the clipboard are replaced in single tests; left in place, they
  // would reach into the next one.
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

describe('publishing', () => {
  // The folder is the one right around the page, "ws/Site/a", but its permissions come from the
  // record of Site, as "a" has none of its own.
  const deep = { folderPath: 'ws/Site/a', folderName: 'a', filePath: 'p.html', permissions: { publish: true } };
  // Each row gives a path, what publishOneFile returns and the overlays then open. A bare
  // workspace holds no page, and Locked refuses for what is deep inside it too. A page beside the
  // folders opens an overlay of its own, and the slash at its end is dropped.
  it.each([
    ['ws', false, {}],
    ['ws/Locked/a/p.html', false, {}],
    ['ws/p.html/', true, { publishWorkspaceRoot: { wsSlug: 'ws', file: 'p.html' } }],
    ['ws/Site/a/p.html', true, { publish: deep }],
  ])('of %s', (path, isPossible, opened) => {
    // An array is evaluated from left to right, so the overlays are read after the call.
    expect([publishOneFile(path), openedOverlays()]).toEqual([isPossible, opened]);
  });

  it('waits for a guest to have an account, and is dropped when they close the dialog', () => {
    updateUser((user) => ({ ...user, isGuest: true }));
    // The answer is true although no overlay has opened: publishing is possible, and only held
    // until there is an account.
    expect([publishOneFile('ws/Site/a/p.html'), signUpAsk.get()?.reason]).toEqual([true, 'publish']);
    closeSignUpAsk();
    // Closing the dialog has dropped the action, yet there is still a function to call; it does
    // nothing.
    takeHeldAction()();
    expect(openedOverlays()).toEqual({});
    // The same again without closing the dialog: now the held action opens the overlay.
    publishOneFile('ws/Site/a/p.html');
    takeHeldAction()();
    expect(openedOverlays()).toEqual({ publish: deep });
  });
});

describe('sharing', () => {
  // Site has a record and so an id. "ws/Site/deep" has none and takes only the workspace from
  // another folder of "ws". No folder belongs to "other", so just the slug from the path is left.
  // The keys left out may be undefined in the overlay, which toEqual lets pass.
  it.each([
    ['ws/Site', { id: 'f1', wsId: 'w1', wsSlug: 'ws', wsKind: 'STANDARD' }],
    // Never the id of another folder.
    ['ws/Site/deep', { wsId: 'w1', wsSlug: 'ws', wsKind: 'STANDARD' }],
    ['other/Theirs', { wsSlug: 'other' }],
  ])('the folder %s', (path, known) => {
    setPlace({ selectedFolderPath: path });
    onShare();
    expect(openedOverlays()).toEqual({ shareFolder: { path, name: path.split('/').at(-1), ...known } });
  });

  it('what is published knows of changes, and leads on to publishing them', () => {
    showPage('ws/Site/p.html');
    // In the list beside the page.
    setPlace({ selectedFolderPath: 'ws/Locked' });
    // The page wins over the selected folder, so this is about Site and not Locked. Site is the
    // root folder itself, is dirty and may be published, which makes isDirty true.
    openSharePublished();
    const target = { folderPath: 'ws/Site', folderName: 'Site', filePath: 'p.html' };
    expect(openedOverlays()).toEqual({ sharePublished: { ...target, isDirty: true } });
    // Nothing but the publish overlay may remain: the one that led here has to be closed first.
    onPublishNow();
    expect(openedOverlays()).toEqual({ publish: { ...target, permissions: { publish: true } } });
  });

  it('the home page of the workspace is sharing its address', () => {
    // The capitals check that the home page is recognised whatever the case of its name.
    showPage('ws/INDEX.html');
    openSharePublished();
    expect(openedOverlays()).toEqual({ workspaceProfileUrl: true });
  });

  it('a quiz offers the two doors for students', async () => {
    // The named textarea inside a form is what makes this page a quiz. The title has its tags
    // removed, its entity decoded and its outer spaces cut, which leaves "Q & A".
    const content = '<title> Q &amp; <b>A</b></title><form><textarea name="why"></textarea></form>';
    serviceAnswers({ 'GET /files/ws/Site/q.html': { content } });
    await onShareFile('ws/Site/q.html', 'Quiz');
    const heard = vi.fn();
    window.addEventListener(GIVE_TO_CLASS_EVENT, (event) => heard((event as CustomEvent).detail), {
      once: true,
    });
    // The event must be sent within this call, since the next line looks for it without waiting.
    // Its title comes from the page's content, not from the name "Quiz" given above.
    shareLink.get()!.onGiveToClass!();
    expect(heard).toHaveBeenCalledWith({ filePath: 'ws/Site/q.html', title: 'Q & A', source: 'share' });
    shareLink.get()!.onStudentLink!();
    expect(openedOverlays().publish).toMatchObject({ filePath: 'q.html', startVisibility: 'unlisted' });
    // The table doesn't name this page, so reading it gives a 404. The sheet opens all the same,
    // only without the doors for students.
    await onShareFile('ws/Site/gone.html', 'Gone');
    expect(shareLink.get()).toEqual({ path: 'ws/Site/gone.html', name: 'Gone' });
  });

  it('does not wait for a slow page', async () => {
    vi.useFakeTimers();
    // This fetch never settles, so only a time limit inside giveOfferFor can end the wait, and it
    // must be no longer than the 1500 ms advanced below.
    vi.stubGlobal('fetch', () => new Promise(() => {}));
    const offer = giveOfferFor('ws/q.HTML');
    await vi.advanceTimersByTimeAsync(1500);
    expect(await offer).toBeNull();
  });

  // A write target is enough without a form, while a named input needs one around it. Hidden
  // inputs, blank names and data-name don't count; capital tags and single quotes do.
  it.each([
    ['<button data-lx-write-target="k">', true],
    ['<input name="a">', false],
    ['<form><input type="hidden" name="a"><input name=" "><input data-name="b"></form>', false],
    ["<FORM class='f'><select name='a'></select></FORM>", true],
  ])('%s collects answers: %s', (html, collects) => expect(collectsAnswers(html)).toBe(collects));

  it('a title far down the page is none', () => {
    // Only the beginning of a page is searched for its title, and 20,000 spaces put this one
    // beyond it.
    expect(documentTitleOf(`${' '.repeat(20_000)}<title>Late</title>`)).toBe('');
  });
});

describe('the published link', () => {
  const live = { status: 'PUBLISHED', url: 'https://site/p.html' };
  // The rows go from a page in a folder, asked for by workspace id, and one beside the folders,
  // asked for by slug, to the ways it can fail: a draft that has an address, a refusal with 403,
  // and a clipboard that doesn't take the text.
  it.each([
    ['ws/Site/a/p.html', 'w1/folders/Site/a/publish/status', live, true, 'Link copied'],
    ['ws/p.html', 'ws/publish-root/file', live, true, 'Link copied'],
    [
      'ws/Site/p.html',
      'w1/folders/Site/publish/status',
      { status: 'DRAFT', url: 'https://site/p' },
      true,
      'isn’t published',
    ],
    ['ws/Site/p.html', 'w1/folders/Site/publish/status', 403, true, 'couldn’t be copied'],
    ['ws/Site/p.html', 'w1/folders/Site/publish/status', live, false, 'couldn’t be copied'],
  ])(
    'of %s (%s) with the answer %j, the clipboard taking it: %s',
    async (path, route, answer, success, said) => {
      serviceAnswers({ [`GET /workspaces/${route}?file=p.html`]: answer });
      const clipboardWrite = vi.fn(async () => ({ success }));
      vi.stubGlobal('veskarune', { clipboardWrite });
      showPage(path);
      await copyPublishedLink();
      expect(toastTexts()).toEqual([expect.stringContaining(said)]);
      // The address is copied without its ".html". Comparing with the live object picks the rows
      // that get as far as the clipboard, including the one where it refuses.
      expect(clipboardWrite.mock.calls).toEqual(answer === live ? [['https://site/p']] : []);
    },
  );

  // The route shows how each path is read: a leading slash is dropped, the dot in "Menu 1.5"
  // doesn't make it a file, and the workspace itself stands for its index.html.
  it.each([
    ['file', '/ws/Site/a b/p.html', 'folders/Site/a b/publish/status?file=p.html'],
    ['folder', 'ws/Menu 1.5', 'folders/Menu 1.5/publish/status'],
    ['file', 'ws/p.html', 'publish-root/file?file=p.html'],
    ['folder', 'ws', 'publish-root/file?file=index.html'],
  ] as const)('of the %s %s is opened where the service says', async (type, path, route) => {
    const open = vi.fn();
    vi.stubGlobal('open', open);
    const owner = route.startsWith('folders') ? 'w1' : 'ws';
    serviceAnswers({ [`GET /workspaces/${owner}/${route}`]: live });
    await onViewLive({ path, type });
    // Here the address is used just as the service gave it, with the ".html" that copying leaves
    // out.
    expect(open).toHaveBeenCalledWith(live.url, '_blank', 'noopener,noreferrer');
  });
});

it('an export that is refused says so, and nothing else stays on screen', async () => {
  serviceAnswers({});
  const exporting = handleExportZip('ws/Site', 'Site');
  // Read before anything is awaited: the notice has to be up as soon as the export begins. The
  // last check then finds a single toast, so this one must be gone by then.
  expect(toastTexts()).toEqual(['Packing “Site”…']);
  await exporting;
  expect(toastTexts()).toEqual([expect.stringContaining('couldn’t be downloaded')]);
});

describe('GitHub', () => {
  const connected = { type: 'lumivex-github-connected' };
  const message = (origin: string) => new MessageEvent('message', { origin, data: connected });
  // Either sign alone means connected: a message from the app's own origin, or the mark in the
  // storage. The third row carries the same data, so its origin alone makes the difference.
  it.each([
    ['a message of the app', message(location.origin), true],
    ['a mark in the storage', new StorageEvent('storage', { key: 'lumivex_github_callback_at' }), true],
    ['a message of another origin', message('https://elsewhere.test'), false],
  ])('after %s, and the pop-up closing', async (_what, event, isConnected) => {
    // Only intervals are faked; promises and other timers run as usual, so the request for the
    // address can be answered.
    vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
    serviceAnswers({ 'GET /github/auth-url': { url: 'https://github.test' } });
    const opened = Promise.withResolvers<void>();
    // The pop-up counts as closed from the start, so the first look at it ends the wait, also
    // where no valid sign has come.
    const popup = { closed: true, close() {} };
    vi.stubGlobal('open', () => {
      opened.resolve();
      return popup;
    });
    const answer = connectGitHub();
    // The event may be sent only once the pop-up has been asked for; sent earlier, it could come
    // before anyone listens.
    await opened.promise;
    window.dispatchEvent(event);
    vi.advanceTimersByTime(500);
    // The timers are counted after the answer is in: the interval must be cleared whether it
    // connected or not.
    expect([await answer, vi.getTimerCount()]).toEqual([isConnected, 0]);
  });

  it('dialogs open on the folder as the service knows it', async () => {
    // The three folders end differently: Site opens under the service's id "uuid" rather than the
    // local "f1", Gone is answered but not found, and Broken isn't in the table, so its request
    // fails with a 404 and gets another message.
    serviceAnswers({
      'GET /workspaces/w1/folders/resolve-path?q=ws/Site': { found: true, folder: { id: 'uuid' } },
      'GET /workspaces/w1/folders/resolve-path?q=ws/Gone': { found: false },
    });
    await onGitHubCommit('ws/Site', 'Site');
    await onGitHubPull('ws/Gone', 'Gone');
    await onGitHubPull('ws/Broken', 'Broken');
    expect(openedOverlays()).toEqual({ githubCommit: { folderId: 'uuid', folderName: 'Site' } });
    expect(toastTexts()).toEqual(['“Gone” could not be found.', expect.stringContaining('pull couldn’t')]);
  });
});
