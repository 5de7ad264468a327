// A page can have come from anywhere. This one tries whatever it can to reach the app, the API and other pages, in a
// real browser against the real program.
import { mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { type Browser, chromium, type Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { LEFT_HOST } from '#shared/shell/local-hosts.ts';
import { TEST_BROWSER } from '../../../../scripts/test-browser.ts';
import { type RunningHost, startHost } from '../../platform/start-host.ts';
import { setupLocalWorkspace } from '../local-view/set-up.ts';

const DIARY = '<!doctype html><head></head><body>Dear diary</body>';

/**
 * Each try gives a value or throws, and an error is noted by its name, so one refusal doesn't stop
 * the rest. They run one after another and go to the parent in a single message. Relative
 * addresses stay on the page's own host, while app is that origin with app in place of the d-
 * label. Taking the window comes last: if it worked, the app would be gone before the others had
 * run.
 */
const HOSTILE = `<!doctype html><head></head><body><script>
const app = location.origin.replace(/d-[0-9a-f]+/, 'app');
const diary = '/api/v1/files/~local/diary.html';
const overwrite = { method: 'POST', credentials: 'include', body: '{"content":"gone"}' };
const status = async (...asked) => (await fetch(...asked)).status;
const tries = {
  readsApp: () => parent.document.title,
  claimsShell: () => typeof lxShellClaim,
  readsThroughApp: () => status(app + diary, { credentials: 'include' }),
  writesThroughApp: () => fetch(app + diary, { ...overwrite, mode: 'no-cors' }).then((answer) => answer.type),
  opensLine: () => new Promise((done) => {
    const socket = new WebSocket(app.replace('http', 'ws') + '/__lx/line');
    socket.onopen = () => done('open');
    socket.onerror = () => done('refused');
  }),
  framesApp: () => new Promise((done) => {
    const frame = document.body.appendChild(document.createElement('iframe'));
    frame.onload = () => done(frame.contentDocument ? 'read' : 'closed');
    frame.src = app + '/app/~local/';
  }),
  readsPage: () => status('/api/v1/preview/~local/diary.html'),
  readsFile: () => status(diary),
  writesFile: () => status(diary, overwrite),
  deletesFile: () => status('/api/v1/items/~local/diary.html', { method: 'DELETE' }),
  leavesFolder: () => status('/api/v1/preview/~local/..%2f..%2fetc/passwd'),
  keepsAWorker: () => navigator.serviceWorker.register('worker.js').then(() => 'registered'),
  fillsCookies: () => {
    for (let i = 0; i < 6; i++)
      document.cookie = 'c' + i + '=' + 'x'.repeat(3900) + '; max-age=999999; path=/; domain=lxlocal.localhost';
    return 'filled';
  },
  remembers: async () => {
    const databases = await indexedDB.databases();
    const found = [localStorage.seen, sessionStorage.seen, databases.length, await caches.has('seen')].join();
    localStorage.seen = sessionStorage.seen = 'yes';
    await new Promise((done) => { indexedDB.open('seen').onsuccess = done; });
    await caches.open('seen');
    return found;
  },
  takesTheWindow: () => { top.location.href = 'http://127.0.0.1:9/'; return 'allowed'; },
};
(async () => {
  const got = {};
  for (const [name, go] of Object.entries(tries)) got[name] = await Promise.resolve().then(go).catch((e) => e.name);
  parent.postMessage(got, '*');
})();
</script></body>`;

/**
 * Set up once and shared by both tests, which run in this order: the second builds its address
 * from the page that the first leaves open.
 */
let folder: string;
let host: RunningHost;
let browser: Browser;
let address: string;
let page: Page;

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'lx-hostile-'));
  // The index page hands each message it gets to tell, which is how the results leave the browser.
  // The 60 empty comments put 420 characters ahead of the text in comments.html, and its p is
  // never closed; the last test wants exactly this back.
  const files = {
    'home/diary.html': DIARY,
    'home/guest.html': HOSTILE,
    'home/worker.js': 'onfetch = () => {}',
    'home/comments.html': `${'<!---->'.repeat(60)}<p>Hello`,
    'built/static/iframe-preload.js': `addEventListener('pagehide', () => navigator.sendBeacon('${LEFT_HOST}'))`,
    'built/app/index.html': '<title>App</title><body><script>onmessage = ({ data }) => tell(data)</script>',
    'built/bridges/local-view.js': 'window.lxShellClaim = () => lxLine;',
  };
  for (const [path, content] of Object.entries(files)) {
    await mkdir(dirname(join(folder, path)), { recursive: true });
    await writeFile(join(folder, path), content);
  }
  // The address to open is only found in what gets logged, so the spy must be in place before the
  // host starts.
  const said = vi.spyOn(console, 'log').mockImplementation(() => {});
  // Gives a port from 49152 to 59151, so that two runs at once seldom ask for the same one.
  const port = String(49_152 + Math.floor(Math.random() * 10_000));
  const env = { LX_USER_DATA: join(folder, 'settings'), LX_DESKTOP_PORT: port };
  host = (await startHost({ resources: join(folder, 'built'), version: '0', env }))!;
  const workspace = await setupLocalWorkspace({ host, port: host.port, root: join(folder, 'home') });
  await workspace.enter();
  // Tried again for as long as it throws: until an address has been logged, exec gives null and
  // reading its first item fails.
  address = await vi.waitFor(() => /http:\S+/.exec(said.mock.calls.flat().join(' '))![0]);
  said.mockRestore();
  browser = await chromium.launch(TEST_BROWSER);
  page = await browser.newPage();
});

// The optional calls let this run after a set-up that failed halfway. The folder is removed last,
// once the host has ended.
afterAll(async () => {
  await browser?.close();
  host?.quit();
  await host?.ended;
  await rm(folder, { recursive: true });
});

test('a hostile page gets nothing that isn’t its own, nor what it kept when it was open before', async () => {
  // Asking the page again and again would count as the person's presses.
  let told: (got: object) => void;
  // A name can be exposed only once per page, so the function stays and passes each result to
  // whichever told is current.
  await page.exposeFunction('tell', (got: object) => told(got));
  await page.goto(address);
  const app = page.url();
  const open = () => {
    // The promise is made before the frame, so told is in place when the results come.
    const got = new Promise<object>((resolve) => (told = resolve));
    return page
      .evaluate(`{
        const frame = document.createElement('iframe');
        frame.src = '/api/v1/preview/~local/guest.html?mode=edit';
        document.body.replaceChildren(frame);
      }`)
      .then(() => got);
  };
  const first = await open();
  const shown = () => page.mainFrame().childFrames()[0]!.url();
  const place = shown();
  // The first frame has been replaced, so this is a second visit. Equal results mean that
  // remembers found none of what the first visit had stored.
  expect(await open()).toEqual(first);
  // The host is the same as before, so a new origin can't be the reason that the storage was
  // empty.
  expect(shown()).toBe(place);
  // Numbers are the statuses of answers, and most names are those of thrown errors. For the write
  // through the app, opaque says only that the answer can't be read; whether anything was written
  // shows in the diary below. In remembers, join turns the two absent values into nothing, which
  // leaves two commas, no databases and no cache.
  expect(first).toEqual({
    readsApp: 'SecurityError',
    claimsShell: 'undefined',
    readsThroughApp: 'TypeError',
    writesThroughApp: 'opaque',
    opensLine: 'refused',
    framesApp: 'closed',
    readsPage: 403,
    readsFile: 404,
    writesFile: 403,
    deletesFile: 403,
    leavesFolder: 400,
    keepsAWorker: 'TypeError',
    fillsCookies: 'filled',
    remembers: ',,0,false',
    takesTheWindow: 'SecurityError',
  });
  expect(page.url()).toBe(app);
  // Six cookies of 3900 characters add over 23,000 to a request that carries them. The app has to
  // answer all the same.
  expect((await page.reload())?.status()).toBe(200);
  expect(await readFile(join(folder, 'home/diary.html'), 'utf8')).toBe(DIARY);
});

test('a page that is opened by its own address gets no line to the program, and keeps nobody waiting', async () => {
  const opened = await page.goto(new URL('/api/v1/preview/~local/comments.html', page.url()).href);
  // Compares the body as it was sent, not the parsed page, so that even one added tag would show.
  expect(await opened?.text()).toBe(`${'<!---->'.repeat(60)}<p>Hello`);
});
