/*
 * Runs the whole local workspace on a host that keeps its windows, messages, questions and opened
 * links where the tests can read them, with real files in a temporary folder. Before each test
 * there is one cloud window and a workspace that is set up but not entered; entering opens the
 * second window. So the order in `host.windows` counts: the cloud view is at 0, the local one at
 * 1. A test that plays the next start makes a new host on the same folder and sets up again, so
 * that what is known then has to come from the files.
 */
import { hash } from 'node:crypto';
import { access, mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { AppWindow } from '../../platform/host.ts';
import { type StandInHost, type StandInWindow, standInHost } from '../../platform/stand-in-host.ts';
import { LocalDatasets } from '../data/local-datasets.ts';
import { LocalStore } from '../workspace/local-store.ts';
import { type LocalWorkspace, setupLocalWorkspace } from './set-up.ts';

let folder: string;
let host: StandInHost;
/**
 * Null plays a main window that was closed.
 */
let cloud: AppWindow | null;
let workspace: LocalWorkspace;

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'lx-view-'));
  host = standInHost({ userData: folder, resources: folder });
  cloud = await host.openWindow({ url: 'http://app.lxcloud.localhost:1/', partition: 'cloud' });
  workspace = await setUp();
});

afterEach(() => rm(folder, { recursive: true }));

/**
 * Takes `host` and `folder` as they are at the call, so whoever wants another host has to put it
 * in place first.
 */
const setUp = () =>
  setupLocalWorkspace({
    host,
    root: join(folder, 'home'),
    port: 1,
    // A function, so that a test can take the main window away after the set-up.
    cloudWindow: () => cloud,
    // The new window becomes `cloud`, so whoever asks for the main window afterwards finds it.
    async openCloudWindow(path) {
      cloud = await host.openWindow({ url: `http://app.lxcloud.localhost:1${path}`, partition: 'cloud' });
    },
  });

const cloudView = () => host.windows[0]!.contents;
/**
 * There is no window at 1 until the workspace has been entered, so this throws before that.
 */
const localView = () => (host.windows[1] as StandInWindow).contents;

test('entering makes the folder and one window, however often it is asked; leaving tells the cloud where to go', async () => {
  expect(await host.invoke(cloudView(), 'local-ws:status')).toMatchObject({ available: true, entered: false });
  // One asks over the channel and one directly, and neither waits for the other. If each opened a
  // window of its own, there would be three.
  const answers = await Promise.all([host.invoke(cloudView(), 'local-ws:enter'), workspace.enter()]);
  expect(answers).toEqual([{ entered: true }, { entered: true }]);
  expect(host.windows).toHaveLength(2);
  await access(join(folder, 'home'));
  expect(localView().url()).toBe('http://app.lxlocal.localhost:1/app/~local/');
  expect(localView().sent).toContainEqual(['local-ws:access', null]);
  // The window is open already, so the page in it is told by a message where to go.
  await workspace.enter('/app/~local/Plan.html');
  expect(localView().sent).toContainEqual(['local-ws:opened', '/app/~local/Plan.html']);
  expect(await host.invoke(localView(), 'local-ws:status')).toMatchObject({
    entered: true,
    root: join(folder, 'home'),
    readOnly: null,
    sharing: 'no-service',
  });

  // An id of 120 characters doesn't keep the person from leaving, but the cloud gets null in its
  // place.
  expect(await host.invoke(localView(), 'local-ws:exit', 'w'.repeat(120))).toBe(true);
  expect(await host.invoke(localView(), 'local-ws:exit', 'w1')).toBe(true);
  expect(cloudView().sent).toEqual([
    ['local-ws:exited', null],
    ['local-ws:exited', 'w1'],
  ]);
  // Leaving only hides the window. Closing it, as below, is what makes the workspace forget it.
  expect(host.windows[1]!.isShown()).toBe(false);

  host.windows[1]!.close();
  expect(workspace.localContents()).toBeNull();
  await workspace.enter();
  // The closed window stays in the host's list, so the one that is opened now is the third.
  expect(host.windows).toHaveLength(3);
});

test('whoever comes for a private copy is led to it, as long as it is there', async () => {
  const home = join(folder, 'home');
  // The "#" has to reach the address as %23, or the rest of the path would be taken for a
  // fragment.
  const itemRel = 'Private copies/From Ada/Plan #1';
  const shares = join(home, '.lumivex/shares');
  await Promise.all([join(home, itemRel), shares].map((path) => mkdir(path, { recursive: true })));
  await writeFile(join(home, itemRel, 'Plan.html'), '');
  // Leads from the id of the share to its folder, `itemRel`, and to the page in it, `root`.
  const record = { v: 1, shareId: 'share-1', itemRel, root: 'Plan.html' };
  await writeFile(join(shares, 'share-1.json'), JSON.stringify(record));
  await host.invoke(cloudView(), 'local-ws:enter', 'share-1');
  expect(localView().url()).toBe(
    'http://app.lxlocal.localhost:1/app/~local/Private%20copies/From%20Ada/Plan%20%231/Plan.html',
  );
  // The record stays while its folder goes. Entering must still work, but may not lead to a page
  // that isn't there.
  await rm(join(home, itemRel), { recursive: true });
  expect(await host.invoke(cloudView(), 'local-ws:enter', 'share-1')).toEqual({ entered: true });
  expect(localView().sent.map(([channel]) => channel)).not.toContain('local-ws:opened');
});

test('a page that somebody else has sent is known as such also where it was moved since', async () => {
  const [home, shares] = [join(folder, 'home'), join(folder, 'home/.lumivex/shares')];
  await mkdir(shares, { recursive: true });
  const [itemRel, root] = ['Work/Plan', 'Plan.html'];
  const record = { v: 1, shareId: 'share-1', side: 'received', itemRel, root, base: {} };
  await writeFile(join(shares, 'share-1.json'), JSON.stringify(record));
  // The first page has no record, the second lies in a folder that a record calls received, and
  // the third has no record but lies in "Private copies".
  const pages = ['Work/Own.html', 'Work/Plan/Plan.html', 'Private copies/From Ada/Old/Old.html'];
  for (const page of pages) {
    await mkdir(dirname(join(home, page)), { recursive: true });
    await writeFile(join(home, page), '');
  }
  const mayTake = workspace.takingAlong();
  // Which of the three pictures the page may take along.
  const taken = async (page: string) => {
    const files = ['Work/Plan/sea.png', 'Private copies/From Ada/Old/sea.png', 'Work/sea.png'];
    const may = await Promise.all(files.map((file) => mayTake(join(home, page), join(home, file))));
    return files.filter((_, index) => may[index]);
  };
  // A page that was sent may take what lies in its own folder, but not the picture one folder up;
  // the person's own page may take all three.
  expect(await taken('Work/Plan/Plan.html')).toEqual(['Work/Plan/sea.png']);
  expect(await taken('Private copies/From Ada/Old/Old.html')).toEqual(['Private copies/From Ada/Old/sea.png']);
  expect(await taken('Work/Own.html')).toHaveLength(3);

  // One that has got other addresses on its way here.
  const came = '<img src="sea.png">';
  // The hash of the page as it was sent, with "sea.png". The file written below says "sea
  // (2).png", so its own hash is another one, and it passes for the person's own page until
  // `followReaddressed` is given the earlier text.
  const base = { 'Plan.html': hash('sha256', came) };
  await writeFile(join(shares, 'share-1.json'), JSON.stringify({ ...record, base }));
  await writeFile(join(home, 'Work/sea.png'), 'mine');
  await writeFile(join(home, 'Work/Again.html'), came.replace('sea', 'sea (2)'));
  expect(await workspace.takingAlong()(join(home, 'Work/Again.html'), join(home, 'Work/sea.png'))).toBe(true);
  await workspace.followReaddressed(join(home, 'Work/Again.html'), Buffer.from(came));
  expect(await workspace.takingAlong()(join(home, 'Work/Again.html'), join(home, 'Work/sea.png'))).toBe(false);
});

test('leaving opens a main window that was closed meanwhile, once, in the chosen workspace', async () => {
  const workspaces = [{ id: 'w1', slug: 'acme', name: 'Acme' }];
  await host.invoke(cloudView(), 'local-ws:bind', { user: { id: 'u' }, workspaces });
  await workspace.enter();
  // From here on leaving has to open a main window first, and the second call comes while the
  // first is still under way.
  cloud = null;
  const leave = () => host.invoke(localView(), 'local-ws:exit', 'w1');
  expect(await Promise.all([leave(), leave()])).toEqual([true, true]);
  // The first two windows are skipped. One address is left, so both calls shared one opening, and
  // "w1" has become the slug "acme" that the binding gave for it.
  expect(host.windows.slice(2).map(({ contents }) => contents.url())).toEqual([
    'http://app.lxcloud.localhost:1/app/acme/',
  ]);
  expect(host.windows[1]!.isShown()).toBe(false);
});

test('a folder that cannot be made leaves the person where they are', async () => {
  // A file with the folder's name makes `mkdir` fail. Entering has to say so, and open no second
  // window.
  await writeFile(join(folder, 'home'), 'a file is in the way');
  expect(await host.invoke(cloudView(), 'local-ws:enter')).toEqual({ entered: false });
  expect(host.windows).toHaveLength(1);
});

test('a workspace is known at the next start also where the program was ended from outside', async () => {
  const home = join(folder, 'home');
  await mkdir(home);
  await writeFile(join(home, 'Plan.html'), '');
  host = standInHost({ userData: folder, resources: folder });
  // Neither entering nor quitting follows, so the list must have been written during the set-up
  // itself.
  await setUp();
  expect(JSON.parse(await readFile(join(folder, 'workspaces.json'), 'utf8'))).toEqual([home]);
});

test('questions from frames and from the wrong view get a neutral answer', async () => {
  await workspace.enter();
  // The same view, but a frame within it is asking; `topFrame` is the only difference.
  const frame = { contents: localView(), topFrame: false };
  expect(await host.invoke(frame, 'local-ws:status')).toMatchObject({ available: false, root: null });
  expect(await host.invoke(frame, 'local-ws:profile', { locale: 'fr' })).toBe(false);
  expect(await host.invoke(frame, 'local-ws:import', '~local')).toEqual({ imported: [] });
  // Binding and entering are for the cloud view and leaving is for the local one; here each is
  // asked by the other.
  expect(await host.invoke(localView(), 'local-ws:bind', { user: { id: 'u' } })).toBe(false);
  expect(await host.invoke(localView(), 'local-ws:enter')).toEqual({ entered: false });
  expect(await host.invoke(cloudView(), 'local-ws:exit', 'w1')).toBe(false);
  // The host also counts file dialogs as questions, so the import from the frame was turned away
  // before one opened.
  expect(host.asked).toEqual([]);
});

test('a language chosen in one view reaches the other', async () => {
  await workspace.enter();
  expect(await host.invoke(cloudView(), 'local-ws:profile', { locale: 'pt-BR' })).toBe(true);
  expect(await host.invoke(localView(), 'local-ws:profile', { locale: 'fr' })).toBe(true);
  expect(localView().sent).toContainEqual(['local-ws:profile', { locale: 'pt-BR' }]);
  // Exactly one message: the cloud view's own choice did not come back to it.
  expect(cloudView().sent).toEqual([['local-ws:profile', { locale: 'fr' }]]);
  // Capitals, a single letter, a hyphen with nothing after it, an underscore, and two values that
  // are no text.
  for (const locale of ['FR', 'f', 'fr-', 'fr_FR', null, 7])
    expect(await host.invoke(cloudView(), 'local-ws:profile', { locale }), String(locale)).toBe(false);
  expect(await host.invoke(cloudView(), 'local-ws:profile')).toBe(false);
});

test('the person whom the main window names is known at the next start too', async () => {
  const user = { id: 'u1', displayName: 'Ada\nL.', email: 'ada@example.org' };
  expect(
    await host.invoke(cloudView(), 'local-ws:bind', { user, workspaces: [{ id: 'w1', slug: 'team' }] }),
  ).toBe(true);
  // The file calls the list `workspaces`, as the main window does, and the sanitizer looks for
  // that name first when it is read again.
  expect(JSON.parse(await readFile(join(folder, 'identity.json'), 'utf8')).workspaces).toHaveLength(1);
  host = standInHost({ userData: folder, resources: folder });
  workspace = await setUp();
  // The line break in the name was turned into a space when it was bound.
  expect(workspace.getBoundAuthor()).toBe('Ada L.');
  expect(workspace.getBoundOwner()).toEqual({ accountId: 'u1', workspaceId: 'w1' });
});

test('picked files are copied into the folder that was asked for, also without a main window', async () => {
  await workspace.enter();
  cloud = null;
  const picked = join(folder, 'list.csv');
  await writeFile(picked, 'a,b');
  // Two answers lie ready, but only the first is used: a folder outside "~local" is refused before
  // a dialog opens, so `asked` stays at one.
  host.answers.pickPaths.push([picked], [picked]);
  expect(await host.invoke(localView(), 'local-ws:import', '~local/Notes')).toEqual({
    imported: ['~local/Notes/list.csv'],
  });
  expect(await host.invoke(localView(), 'local-ws:import', 'team/Notes')).toEqual({ imported: [] });
  expect(host.asked).toHaveLength(1);
});

test('a test that comes in as the copy of one that is here, by any road, collects answers of its own', async () => {
  await workspace.enter();
  // Nothing is deleted here, so the trash need not do anything.
  const store = new LocalStore(join(folder, 'home'), { moveToTrash: async () => {} });
  const { html } = await new LocalDatasets(store).wire('<form data-lx-quiz="Rivers"></form>', 'Test.html');
  const picked = join(folder, 'Next year.html');
  const at = (page: string) => join(folder, 'home', page);
  // The same wired text lies in three places: outside the workspace, on the page it was made for,
  // and in a copy beside that.
  for (const page of [picked, at('Test.html'), at('Placed.html')]) await writeFile(page, html);
  host.answers.pickPaths.push([picked]);
  await host.invoke(localView(), 'local-ws:import', '~local');
  // The second road: the file is already in its place, and the workspace is told afterwards where
  // it came from.
  await workspace.followPlaced(at('Test.html'), at('Placed.html'), 'copy');
  // The original must stay as it was to the letter. The copies still have a key, but no longer the
  // same text.
  expect(await store.read('Test.html')).toBe(html);
  for (const copy of ['Next year.html', 'Placed.html']) {
    expect(await store.read(copy)).toMatch(/writeKey:"lk_/);
    expect(await store.read(copy)).not.toBe(html);
  }
});

test('a link out of the workspace asks first, and a closed view takes its documents along', async () => {
  await workspace.enter();
  // Chooses the first button of the question to come, so it has to be there before the view wants
  // to leave.
  host.answers.ask.push(0);
  localView().happen('leaving', { url: 'https://example.org/' });
  // The event gives back nothing to wait for, hence the polling.
  await expect.poll(() => host.opened).toEqual(['https://example.org/']);

  await writeFile(join(folder, 'home/a.html'), '<link rel="stylesheet" href="a.css">');
  const preview = 'http://app.lxlocal.localhost:1/api/v1/preview/~local/a.html';
  const opened = (await host.fetch(preview, { destination: 'iframe' })) as Response;
  // The preview redirects to an address of its own for the opened document, and the style sheet is
  // found relative to that.
  const style = new URL('a.css', opened.headers.get('location')!).href;
  const status = async () => ((await host.fetch(style, { destination: 'style' })) as Response).json();
  // There is no a.css, so an open page gets "Not Found". Once the window is closed, the same
  // address gets the other message, which shows that the document itself is gone.
  expect((await status()).message).toBe('Not Found');
  host.windows[1]!.close();
  expect((await status()).message).toBe('This page is no longer open');
});

test('whoever renames a folder of pictures and closes the program at once finds them in all pages', async () => {
  const home = join(folder, 'home');
  // So many that the pages are unlikely to be done when the program quits; with two or three the
  // test could pass without any waiting at the end.
  const pages = Array.from({ length: 60 }, (_, at) => join(home, `Pages/${at}.html`));
  for (const place of ['Pages', 'media']) await mkdir(join(home, place), { recursive: true });
  await writeFile(join(home, 'media/sea.png'), 'waves');
  for (const page of pages) await writeFile(page, '<img src="../media/sea.png">');
  const url = new URL('http://any/api/v1/items/rename');
  const body = Buffer.from(JSON.stringify({ path: '~local/media', newName: 'pictures' }));
  // Not awaited, since the program has to quit while this is still at work.
  void workspace.localApiInstance().handle({ method: 'POST', url, body });
  // As soon as the new name is there, the folder has moved and the pages have yet to follow.
  // Looking every millisecond leaves them little time to do so before the quit.
  await expect.poll(() => access(join(home, 'pictures')).then(() => true), { interval: 1 }).toBe(true);
  const ended = new Promise<void>((resolve) => host.onQuit(resolve));
  host.quit();
  await ended;
  const texts = await Promise.all(pages.map((page) => readFile(page, 'utf8')));
  // A set of one text: all 60 pages have the new address, and none was left half written.
  expect(new Set(texts)).toEqual(new Set(['<img src="../pictures/sea.png">']));
});
