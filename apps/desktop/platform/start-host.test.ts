/*
 * Exercises `startHost` end to end with a headless browser instead of mocks. Typically a test
 * takes a free port, starts a host on a fresh settings folder, registers its page through
 * `serveHost` and opens a window. `contents.run` then evaluates expressions inside that page, and
 * the results are compared with what the host itself heard. Running hosts collect in `hosts`, so
 * that `afterEach` can end them before it removes the folder. Pages load at their own pace, so
 * tests poll with `until` before they rely on a page's state.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { WINDOW_CHANNELS } from '#shared/shell/window-channels.ts';
import { WINDOW_CLOSING_EVENT, WINDOW_LEAVING_EVENT } from '#shared/shell/window-closing.ts';
import { findBrowser } from './find-browser.ts';
import { type RunningHost, startHost } from './start-host.ts';

const APP = 'app.lxlocal.localhost';

let userData: string;
let hosts: RunningHost[];

beforeEach(() => {
  userData = mkdtempSync(join(tmpdir(), 'lx-host-'));
  hosts = [];
});

afterEach(async () => {
  // A test may have ended its host already: `quit` then returns at once and `ended` is resolved,
  // so going through it again does no harm. The wait matters because the browser's profile lies
  // inside the folder that is removed next.
  for (const host of hosts) {
    host.quit();
    await host.ended;
  }
  rmSync(userData, { recursive: true });
});

/**
 * `more` is spread last over the options and `settings` last over the environment, so a test can
 * replace what is set here, even `LX_USER_DATA`. Null means that a program already running took
 * the request; such a start has nothing to end and stays out of `hosts`.
 */
async function start(port: number, more = {}, settings = {}): Promise<RunningHost | null> {
  const env = {
    ...process.env,
    DISPLAY: '',
    WAYLAND_DISPLAY: '',
    LX_USER_DATA: userData,
    LX_DESKTOP_PORT: `${port}`,
    ...settings,
  };
  const host = await startHost({ resources: '', version: '1.0.0', env, headless: true, ...more });
  if (host) hosts.push(host);
  return host;
}

/**
 * Answers the app's host with the same page whatever the path, so tests can fetch addresses such
 * as `/saved` or `/moved` without registering them. The bridge script puts `lxLine` on the window
 * as `line`; where `line.facts` can be read, the script has run.
 */
function serveApp(host: RunningHost, page = '<!doctype html><title>App</title>'): string {
  host.serveHost(
    {
      is: (name) => name === APP,
      windowsOnly: true,
      partition: 'local',
      channels: WINDOW_CHANNELS.local,
      bridge: async () => ({ script: 'window.line = lxLine;', facts: { platform: 'test' } }),
    },
    async () => new Response(page, { headers: { 'content-type': 'text/html' } }),
  );
  return `http://${APP}:${host.port}`;
}

/**
 * Port 0 lets the system choose. The probe is closed completely before its number is returned,
 * because the host has to listen on that same port itself.
 */
async function freePort(): Promise<number> {
  const server = createServer().listen(0, '127.0.0.1');
  await new Promise((resolve) => server.on('listening', resolve));
  const { port } = server.address() as AddressInfo;
  await new Promise((resolve) => server.close(resolve));
  return port;
}

/**
 * `vi.waitFor` repeats while the callback throws or rejects, and takes any returned value as
 * success, even false or null. A condition therefore needs an `expect` inside; a bare `line.facts`
 * works because reading it fails until `line` exists.
 */
const until = (look: () => unknown) => vi.waitFor(look, { interval: 100 });

test('a window and the main process talk both ways, and still do after a reload', async () => {
  const host = (await start(await freePort()))!;
  const origin = serveApp(host);
  // Sending back the id of the calling window lets the page's answer be compared with
  // `contents.id`, which shows that a call is matched to the window it came from.
  host.handle('local-ws:status', ({ contents, topFrame }) => ({ id: contents.id, topFrame }));
  host.handle('local-ws:enter', () => {
    throw new Error('Not today');
  });
  const { contents } = await host.openWindow({ url: `${origin}/app/`, partition: 'local' });

  for (const _load of ['first', 'after a reload']) {
    await until(() => contents.run('window.line.facts.platform'));
    expect(await contents.run("line.invoke('local-ws:status')")).toEqual({ id: contents.id, topFrame: true });
    await expect(contents.run("line.invoke('local-ws:enter')")).rejects.toThrow('Not today');
    await expect(contents.run("line.invoke('fs:deleteItem', '/')")).rejects.toThrow('Unknown IPC channel');
    await contents.run("void line.on('local-ws:exited', (id) => (window.heard = id))");
    // A JPEG begins so.
    expect([...(await contents.picture()).subarray(0, 2)]).toEqual([0xff, 0xd8]);
    contents.send('local-ws:exited', 'w1');
    await until(async () => expect(await contents.run('window.heard')).toBe('w1'));
    await contents.run('void location.reload()');
    // `heard` belongs to the old document, so its absence shows that the reload has happened.
    // Without this wait the second round could still be talking to the page of the first.
    await until(async () => expect(await contents.run('window.heard ?? null')).toBeNull());
  }
});

test('a window stays on its addresses: other ones are told, and new windows there never open', async () => {
  const host = (await start(await freePort()))!;
  const origin = serveApp(host, '<!doctype html><a target="_blank" href="https://example.invalid/blank">x</a>');
  const { contents } = await host.openWindow({ url: `${origin}/app/`, partition: 'local' });
  // The predicate says which addresses the window may go to. The others are stopped and reach the
  // `leaving` listener below.
  contents.keepFromLeaving((url) => url.startsWith(origin));
  const left: string[] = [];
  contents.on('leaving', ({ url }) => left.push(url));
  await until(() => contents.run('line.facts'));

  await contents.run("void (location.href = 'https://example.invalid/away')");
  await until(() => expect(left).toEqual(['https://example.invalid/away']));
  await contents.run("document.querySelector('a').click()");
  // Comparing the whole list shows that each attempt is told once and in order. Names under
  // `.invalid` are reserved and never resolve, so no real site is involved.
  await until(() => expect(left).toEqual(['https://example.invalid/away', 'https://example.invalid/blank']));
  expect(await contents.run('location.pathname')).toBe('/app/');
});

test('the main process hears where the frames of a page go', async () => {
  const host = (await start(await freePort()))!;
  const origin = serveApp(host);
  const document = origin.replace('app', 'd-1');
  host.serveHost(
    { is: (name) => name.startsWith('d-1.'), windowsOnly: false, partition: 'local' },
    async () => new Response('<iframe src="/inner"></iframe>', { headers: { 'content-type': 'text/html' } }),
  );
  const { contents } = await host.openWindow({ url: `${origin}/app/`, partition: 'local' });
  const heard = new Map<string, unknown>();
  contents.on('frame-navigation', ({ url, frame }) => heard.set(url, frame));
  await until(() => contents.run('line.facts'));
  const frame = { id: expect.any(Number), name: 'page', inTopFrame: true };
  // The trailing `0` is what the script evaluates to, in place of the long assigned string.
  await contents.run(`document.body.innerHTML = '<iframe name="page" src="${document}/"></iframe>'; 0`);
  await until(() => expect(heard.get(`${document}/`)).toEqual(frame));
  await contents.run(`void (document.querySelector('iframe').src = '${document}/next')`);
  // The entry is compared with the first one, id included: a frame keeps its identity when it goes
  // to another address. `/inner` lies one level deeper, so its parent is not the top page.
  await until(() => expect(heard.get(`${document}/next`)).toEqual(heard.get(`${document}/`)));
  expect(heard.get(`${document}/inner`)).not.toMatchObject({ inTopFrame: true });
});

test('another site opens beside the app, tells when it has loaded, and is closed by the program', async () => {
  const site = createServer((_, response) => response.end('<script>var result = { token: "t1" }</script>'));
  await new Promise<void>((resolve) => site.listen(0, '127.0.0.1', resolve));
  const url = `http://127.0.0.1:${(site.address() as AddressInfo).port}/callback`;
  const host = (await start(await freePort()))!;
  const main = await host.openWindow({ url: `${serveApp(host)}/app/`, partition: 'local' });
  const { contents, close } = await host.openWindow({ url, partition: 'outside', over: main });
  // Nothing may be awaited between opening the window and adding this listener: a `loaded` told
  // before then would be missed, and the promise would never resolve.
  expect(await new Promise((resolve) => contents.on('loaded', (about) => resolve(about.url)))).toBe(url);
  expect(await contents.run('result.token')).toBe('t1');
  close();
  await until(() => expect(contents.isAlive()).toBe(false));
  expect(main.contents.isAlive()).toBe(true);
  site.close();
});

test('a second start says what the running program does not do for it', async () => {
  const port = await freePort();
  const host = (await start(port, { workspace: '/work' }))!;
  expect(await start(port, { workspace: '/work' })).toBeNull();
  // The workspace is compared before anything else, so this fails although no address was given.
  await expect(start(port, { workspace: '/other' })).rejects.toThrow('with another workspace: /work');
  const page = { workspace: '/work', opened: '/work/a.html' };
  // Nobody listens for opened addresses yet, so the running host answers that the address was not
  // heard. Once `onOpenedAddress` has a listener, the same start hands the address over and ends
  // with null.
  await expect(start(port, page)).rejects.toThrow('Open "/work/a.html" in its window');
  const opened = vi.fn();
  host.onOpenedAddress(opened);
  expect(await start(port, page)).toBeNull();
  expect(opened).toHaveBeenCalledWith('/work/a.html');
  // A folder can't be made beneath a file, so opening the user data fails before any port is
  // tried, and the error names the variable to change.
  const settings = { LX_USER_DATA: join(import.meta.filename, 'none') };
  await expect(start(port, {}, settings)).rejects.toThrow('LX_USER_DATA');
});

test('a page that crashed comes back', async () => {
  const host = (await start(await freePort()))!;
  const origin = serveApp(host);
  const { contents } = await host.openWindow({ url: `${origin}/app/`, partition: 'local' });
  await until(() => contents.run('line.facts'));
  const crashes: string[] = [];
  contents.on('crashed', ({ url }) => crashes.push(url));
  // The mark lives in the document that is about to die. Finding `line` without `isOld` later
  // proves that a new page has loaded and its bridge has run again.
  await contents.run('window.isOld = true');
  // The folder's path in the pattern limits the match to renderers of this test's browser, so
  // those of other tests or of the person's own browser are not killed.
  const renderers = execFileSync('pgrep', ['-f', `type=renderer.*${userData}`])
    .toString()
    .trim()
    .split('\n');
  for (const renderer of renderers) process.kill(Number(renderer), 'SIGSEGV');
  await until(async () =>
    expect(await contents.run('[typeof line, typeof isOld]')).toEqual(['object', 'undefined']),
  );
  // Several renderers may have been killed, yet the window tells of one crash, with the address it
  // was showing.
  expect(crashes).toEqual([`${origin}/app/`]);
});

test('the filters of a partition see what leaves this computer and what stays', async () => {
  const host = (await start(await freePort()))!;
  const origin = serveApp(host);
  const seen: string[] = [];
  host.filterRequests('local', {
    // `cancel` stops a request, a `redirect` sends it elsewhere and undefined lets it pass. The
    // request is noted before the decision, so cancelled ones are in `seen` too.
    before({ url, type }) {
      seen.push(`${type} ${url}`);
      if (url.includes('/drop')) return 'cancel';
      return url.endsWith('/move') ? { redirect: `${origin}/moved` } : undefined;
    },
  });
  const { contents } = await host.openWindow({ url: `${origin}/app/`, partition: 'local' });
  await until(() => contents.run('line.facts'));
  const outcome = (url: string) => contents.run(`fetch('${url}').then((r) => r.url, () => 'failed')`);
  expect(await outcome(`${origin}/drop`)).toBe('failed');
  expect(await outcome(`${origin}/move`)).toBe(`${origin}/moved`);
  // These names would fail to load without a filter as well, so `failed` proves little here. The
  // entries in `seen` show that the filter was asked about addresses outside this computer.
  expect(await outcome('https://ads.invalid/drop')).toBe('failed');
  expect(await outcome('http://ads.invalid/drop')).toBe('failed');
  expect(seen).toEqual(
    expect.arrayContaining([
      `page ${origin}/app/`,
      `fetch ${origin}/drop`,
      'fetch https://ads.invalid/drop',
      'fetch http://ads.invalid/drop',
    ]),
  );
});

test('a document that fills the cookies of its site takes nothing from the app, nor from the next start', async () => {
  // Both rounds share the port and the user data folder, so the second start opens the browser
  // profile that the first one left full of cookies.
  const port = await freePort();
  for (const round of ['first', 'second']) {
    const host = (await start(port))!;
    const origin = serveApp(host);
    const document = origin.replace('app', 'd-1');
    // The cookies are set for the parent domain, so they would go along to the app's host too.
    // Together they far exceed the 16 KiB of headers that Node accepts by default.
    const fill = `<!doctype html><script>
      for (let i = 0; i < 200; i++)
        document.cookie = 'c' + i + '=' + 'x'.repeat(3900) + '; domain=lxlocal.localhost; max-age=9999; path=/; secure';
      parent.postMessage(document.cookie.length, '*');
    </script>`;
    host.serveHost(
      { is: (name) => name.startsWith('d-1.'), windowsOnly: false, partition: 'local' },
      async () => {
        return new Response(fill, { headers: { 'content-type': 'text/html' } });
      },
    );
    const { contents } = await host.openWindow({ url: `${origin}/app/`, partition: 'local' });
    await until(() => contents.run('line.facts'));
    const status = () => contents.run("fetch('/').then((answer) => answer.status)");
    // In the second round this check comes before any new filling, so it covers what the first
    // round left behind.
    expect(await status(), round).toBe(200);
    // Each cookie adds about 3,905 characters, so passing 100,000 takes at least 26 of them. If
    // the browser had refused the cookies, the promise would stay pending and the test could not
    // pass emptily.
    await contents.run(`new Promise((filled) => {
      onmessage = ({ data }) => data > 100_000 && filled();
      document.body.innerHTML = '<iframe src="${document}/"></iframe>';
    })`);
    expect(await status(), round).toBe(200);
    // The host has to end inside the loop: while it runs, a start on the same port and folder
    // would give null.
    host.quit();
    await host.ended;
  }
});

test('a window that the person closes or loads again waits for what its page saves', async () => {
  // One more way into the browser, to close its window from outside.
  const debugging = await freePort();
  const program = join(userData, 'browser.sh');
  // `exec` puts the browser in the place of the shell, so the host's process is the browser
  // itself, and `"$@"` passes on the arguments the host chose.
  writeFileSync(program, `#!/bin/sh\nexec '${findBrowser()}' --remote-debugging-port=${debugging} "$@"\n`, {
    mode: 0o700,
  });
  const host = (await start(await freePort(), {}, { LX_BROWSER: program }))!;
  const saved: string[] = [];
  // The save waits 700 ms before it fetches `/saved`, so a window that went away at once would
  // never get to send it.
  const origin = serveApp(
    host,
    `<!doctype html><script>
      addEventListener('${WINDOW_LEAVING_EVENT}', (event) => event.preventDefault());
      const save = async () => {
        await new Promise((done) => setTimeout(done, 700));
        await fetch('/saved');
      };
      addEventListener('${WINDOW_CLOSING_EVENT}', ({ detail }) => detail.waitUntil(save()));
    </script>`,
  );
  // `void` matters: `push` returns a number, while the filter has to return undefined to let the
  // request through.
  host.filterRequests('local', { before: ({ url }) => void saved.push(new URL(url).pathname) });
  const { contents } = await host.openWindow({ url: `${origin}/app/`, partition: 'local' });
  host.handle('local-ws:status', () => 'connected');
  const connected = () => until(() => contents.run("line.invoke('local-ws:status')"));
  await connected();
  await contents.run('isOld = true; void location.reload()');
  await until(async () => expect(await contents.run('typeof isOld')).toBe('undefined'));
  await connected();
  // `splice(0)` also empties the list, so the `/saved` expected at the end can come from closing
  // alone.
  expect(saved.splice(0)).toContain('/saved');
  const outside = await chromium.connectOverCDP(`http://127.0.0.1:${debugging}`);
  const page = outside.contexts()[0]!.pages()[0]!;
  page.on('dialog', () => {}); // Whoever listens is not answered for.
  // `runBeforeUnload` closes the page as a person would, giving it the chance to object. Nothing
  // here calls `quit`: the host ends because its last window has closed.
  await page.close({ runBeforeUnload: true });
  await host.ended;
  expect(saved).toContain('/saved');
});

test('closing the last window ends the program, and the page can still save while it closes', async () => {
  const host = (await start(await freePort()))!;
  const saved: string[] = [];
  // `keepalive` lets the request outlive its page. Browsers limit such bodies to 64 KiB, and
  // 60,000 bytes stay just below that.
  const page = `<!doctype html><script>
    addEventListener('pagehide', () => fetch('/save', { method: 'POST', keepalive: true, body: 'x'.repeat(60000) }));
  </script>`;
  const origin = serveApp(host, page);
  host.serveHost({ is: () => true, windowsOnly: false, partition: 'local' }, async () => new Response());
  host.filterRequests('local', { before: ({ url }) => void saved.push(url) });
  const window = await host.openWindow({ url: `${origin}/app/`, partition: 'local' });
  const another = await host.openWindow({ url: `${origin}/app/2`, partition: 'local' });
  // `+` binds tighter than `===`, so the joined text is compared. The protocol is part of it
  // because a blank first page may be `complete` as well, but gives `about:complete`.
  const isLoaded = "location.protocol + document.readyState === 'http:complete'";
  for (const { contents } of [window, another])
    await until(async () => expect(await contents.run(isLoaded)).toBe(true));
  another.close();
  await until(() => expect(another.contents.isAlive()).toBe(false));
  expect(window.contents.isAlive()).toBe(true);
  // The host closes its browser before its server, which is why the request sent from `pagehide`
  // can still arrive.
  window.close();
  await host.ended;
  expect(saved).toContain(`${origin}/save`);
});
