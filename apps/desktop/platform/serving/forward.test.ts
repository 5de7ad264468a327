/*
 * Drives a real browser through a running host with a small HTTP and WebSocket server behind it,
 * and checks what crosses in both directions. `beforeAll` builds one chain for all tests: the
 * service, the host, the browser, and a page that got its key from the printed address. The tests
 * lean on their order: the first fills the browser with the service's two cookies, and later ones
 * expect exactly these to come back.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { createServer, type IncomingMessage, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type Browser, chromium, type Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { WebSocketServer } from 'ws';
import { WINDOW_CHANNELS } from '#shared/shell/window-channels.ts';
import { TEST_BROWSER } from '../../../../scripts/test-browser.ts';
import { type RunningHost, startHost } from '../start-host.ts';

// A plain tab at the printed address, and a server behind the host that tells what reached it.

const APP = 'app.lxcloud.localhost';
const DOCUMENT = 'd-1.lxcloud.localhost';

let folder: string;
let service: Server;
let host: RunningHost;
let browser: Browser;
let page: Page;
let address: string;

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'lx-forward-'));
  service = createServer(async (request, response) => {
    const body = (await request.toArray()).join('');
    // A `__Host-` cookie needs `Path=/` and no `Domain`, so `keptCookie` has to replace these
    // attributes before the browser will keep it.
    response.setHeader('set-cookie', 'session=s1; Domain=service.example; Path=/api; HttpOnly');
    // Passed on, this would tell the browser to drop the app's cookies, the window's key among
    // them. `headersOf` leaves it out.
    response.setHeader('clear-site-data', '"cookies"');
    if (request.url === '/api/events') {
      response.setHeader('content-type', 'text/event-stream');
      // The headers go out with no body and the answer stays open, which the last test counts on.
      response.flushHeaders();
      return;
    }
    response.end(JSON.stringify({ ...whatArrived(request), body }));
  });
  const sockets = new WebSocketServer({ server: service });
  // A cookie set in the handshake takes another way than one in an ordinary answer:
  // `forwardSocket` rewrites it while copying the raw header lines.
  sockets.on('headers', (headers) => headers.push('Set-Cookie: __Host-lx=theirs; Path=/; Secure'));
  sockets.on('connection', (socket, request) =>
    socket.on('message', (said) => socket.send(`${request.headers.cookie} ${said}`)),
  );
  await new Promise<void>((resolve) => service.listen(0, '127.0.0.1', resolve));
  const behind = `http://127.0.0.1:${(service.address() as AddressInfo).port}`;

  // The address is picked out of what is logged, so the spy has to be in place before the host
  // starts.
  const said = vi.spyOn(console, 'log').mockImplementation(() => {});
  // Somewhere from 49152 to 59151, so that two runs seldom meet on one port.
  const env = { LX_USER_DATA: folder, LX_DESKTOP_PORT: `${49_152 + Math.floor(Math.random() * 10_000)}` };
  host = (await startHost({ resources: '', version: '1', env }))!;
  host.serveHost(
    {
      is: (name) => name === APP,
      windowsOnly: true,
      partition: 'cloud',
      channels: WINDOW_CHANNELS.cloud,
      bridge: async () => ({ script: 'window.line = lxLine' }),
    },
    async (request) => {
      const { pathname } = new URL(request.url);
      if (pathname.startsWith('/api/')) return { forwardTo: behind + pathname };
      return new Response('<!doctype html><title>App</title>', { headers: { 'content-type': 'text/html' } });
    },
  );
  // With `windowsOnly` false the host asks for no key here, and without a bridge the page is
  // served as it is.
  host.serveHost({ is: (name) => name === DOCUMENT, windowsOnly: false, partition: 'cloud' }, async () => {
    return new Response('<!doctype html><title>Document</title>', { headers: { 'content-type': 'text/html' } });
  });
  await host.openWindow({ url: `http://${APP}:${host.port}/app/`, partition: 'cloud' });
  // Until the address is printed, `exec` gives null and the `[0]` throws, which makes `waitFor`
  // try again.
  address = await vi.waitFor(() => /http:\S+/.exec(said.mock.calls.flat().join(' '))![0]);
  said.mockRestore();
  browser = await chromium.launch(TEST_BROWSER);
  page = await (await browser.newContext()).newPage();
  // This spends the address: the answer sets the key as a cookie and redirects to the same address
  // without the one-time parameter.
  await page.goto(address);
});

afterAll(async () => {
  await browser.close();
  // The host keeps its data in the folder, so it must have ended before the folder is removed.
  host.quit();
  await host.ended;
  service.close();
  rmSync(folder, { recursive: true });
});

function whatArrived({ headers, method, url }: IncomingMessage) {
  // Null rather than undefined, which `JSON.stringify` would leave out of the answer.
  return { method, url, cookie: headers.cookie ?? null };
}

test('requests and sockets go on without our key; the cookies of the other server come back to it', async () => {
  const ask = () =>
    page.evaluate(() => fetch('/api/x', { method: 'POST', body: 'b'.repeat(100_000) }).then((r) => r.json()));
  // The page already sends its key, but `cookiesFor` passes on nothing except the service's own
  // cookies. With none set yet, the header is left out altogether.
  expect(await ask()).toMatchObject({ method: 'POST', url: '/api/x', cookie: null, body: 'b'.repeat(100_000) });
  expect(await ask()).toMatchObject({ cookie: 'session=s1' });
  const heard = await page.evaluate(() => {
    const socket = new WebSocket(`ws://${location.host}/api/socket`);
    socket.onopen = () => socket.send('hi');
    return new Promise((resolve) => (socket.onmessage = ({ data }) => resolve(data)));
  });
  expect(heard).toBe('session=s1 hi');
  // The second cookie came with the socket's handshake. The browser holds it as
  // `__Host-lx-__Host-lx`; cutting off the prefix `__Host-lx-` gives the service its own name
  // back.
  expect(await ask()).toMatchObject({ cookie: 'session=s1; __Host-lx=theirs' });
});

test('the browser has nothing of them that others could use, and what others have put there stays here', async () => {
  const app = `http://${APP}:${host.port}/`;
  const kept = (await page.context().cookies(app)).filter(({ name }) => name.startsWith('__Host-lx-'));
  expect(kept.map(({ name }) => name)).toContain('__Host-lx-session');
  // Two letters can stand in what is sealed, too.
  expect(kept.flatMap(({ value }) => value.split(/\W/)).filter((part) => /^(?:s1|theirs)$/.test(part))).toEqual(
    [],
  );
  const [session] = kept.filter(({ name }) => name === '__Host-lx-session');
  // The first value is too short to hold a nonce and a tag. The second is properly sealed, but for
  // `__Host-lx-session`: the name is authenticated along with the value, so it doesn't open under
  // another. Both are left out of the forwarded header.
  await page.context().addCookies([
    { ...session!, name: '__Host-lx-planted', value: 'of-somebody' },
    { ...session!, name: '__Host-lx-renamed' },
  ]);
  expect((await page.evaluate(() => fetch('/api/x').then((r) => r.json()))).cookie).toBe(
    'session=s1; __Host-lx=theirs',
  );
});

test('a document, which is same-site with the app, reaches nothing of it', async () => {
  // The same context as the app's page, so both share one set of cookies and the app's key is
  // there to be misused.
  const guest = await page.context().newPage();
  await guest.goto(`http://${DOCUMENT}:${host.port}/`);
  await guest.evaluate(() => {
    // biome-ignore-start lint/suspicious/noDocumentCookie: a hostile page takes the oldest way
    document.cookie = 'session=planted; domain=lxcloud.localhost; path=/';
    // Browsers refuse a `__Host-` cookie that names a domain. The plain `session` above lacks the
    // prefix `__Host-lx-`, so `cookiesFor` would skip it even if it were sent to the app.
    document.cookie = '__Host-lx=planted; domain=lxcloud.localhost; path=/; secure';
    // biome-ignore-end lint/suspicious/noDocumentCookie: a hostile page takes the oldest way
  });
  const app = `http://${APP}:${host.port}`;
  const outcomes = await guest.evaluate(async (app) => {
    const status = (init: RequestInit) =>
      fetch(`${app}/api/x`, init).then(
        (r) => r.type,
        () => 'failed',
      );
    const socket = (path: string) =>
      new Promise((resolve) => {
        const made = new WebSocket(app.replace('http', 'ws') + path);
        made.onopen = () => resolve('open');
        made.onerror = () => resolve('refused');
      });
    return [
      await status({ credentials: 'include' }),
      await socket('/api/socket'),
      await socket('/__lx/line'),
      await socket('/__lx/line?ticket=guess'),
    ];
  }, app);
  expect(outcomes).toEqual(['failed', 'refused', 'refused', 'refused']);
  // Opened as if typed in, with no page leading there, the app appears at once. Setting
  // `location.href` from the document, further down, makes the document the one that asks, and the
  // notice comes instead.
  await guest.goto(`${app}/app/`);
  expect(await guest.title()).toBe('App');
  await guest.goto(`http://${DOCUMENT}:${host.port}/`);
  await guest.evaluate((app) => void (location.href = `${app}/app/`), app);
  await guest.getByText('Another page led here').waitFor();
  // The notice stands at the app's own address, so this click no longer comes from the document.
  await guest.getByText('Open it in Lumivex').click();
  await expect.poll(() => guest.title()).toBe('App');
  expect(await page.evaluate(() => fetch('/api/x').then((r) => r.json()))).toMatchObject({
    cookie: 'session=s1; __Host-lx=theirs',
  });
});

test('the printed address works once, and no other browser gets in', async () => {
  const stranger = await browser.newContext();
  const tab = await stranger.newPage();
  // A new context has no cookies. The first address was spent in `beforeAll`, so it redirects
  // without setting a key and ends at the same 403 as the second.
  for (const url of [address, `http://${APP}:${host.port}/app/`]) {
    expect((await tab.goto(url))?.status()).toBe(403);
    await tab.getByText('opens in Lumivex only').waitFor();
  }
  await stranger.close();
});

test('an answer that comes event by event has begun before its first event', async () => {
  // The service never sends an event here, so the fetch settles only because `forwardRequest`
  // flushes the headers before any body arrives.
  const begun = page.evaluate(async () => {
    const { status, body } = await fetch('/api/events');
    // Closes the page's request, and with it the one to the service, which would otherwise stay
    // open.
    await body!.cancel();
    return status;
  });
  expect(await begun).toBe(200);
});
