/*
 * Starts a real service over a temporary folder and asks it as browsers and programs would, to pin
 * down which host answers what. Requests go through `visit`, which reads the host from the address
 * but connects to 127.0.0.1. `beforeAll` signs ada in and keeps her cookies, and `open` uses them,
 * unless given others, to learn to which host a page is sent. The tests share that one service and
 * its sessions, so those that sign somebody out do it with ben or dana and leave ada's cookies
 * working.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { type IncomingHttpHeaders, request } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { LEFT_HOST } from '#shared/shell/local-hosts.ts';
import { type Service, startService } from '../service.ts';

const folder = mkdtempSync(join(tmpdir(), 'lx-hosts-'));
const PREVIEW = '/api/v1/preview/harbour/Spring%20fair';
let service: Service;
let cookie: string;

beforeAll(async () => {
  mkdirSync(join(folder, 'static'));
  // A later test asks for this script by its address and expects 200. Its content doesn't matter.
  writeFileSync(join(folder, 'static/iframe-preload.js'), '');
  // With port 0 the system picks a free one, so addresses are read from the service afterwards.
  // There is no built app in the folder, which the demo's test counts on.
  service = await startService({ port: 0, folder, built: folder, desktopPort: 0 });
  cookie = await signIn('ada');
});
afterAll(async () => {
  await service.close();
  rmSync(folder, { recursive: true, force: true });
});

interface Told {
  status: number;
  headers: IncomingHttpHeaders;
  body: string;
}

/** As a browser asks, which finds names that end in "localhost" on this computer. */
function visit(address: string, headers: Record<string, string> = {}, method = 'GET'): Promise<Told> {
  const { host, port, pathname, search } = new URL(address, service.appOrigin);
  return new Promise((resolve, reject) => {
    // The connection goes to the number and the name goes into the Host header, by which the
    // service tells its hosts apart. Redirects aren't followed, so a 302 or 307 comes back with
    // its `location`.
    const options = { host: '127.0.0.1', port, path: pathname + search, method, headers: { host, ...headers } };
    request(options, async (answer) =>
      resolve({ status: answer.statusCode!, headers: answer.headers, body: await text(answer) }),
    )
      .on('error', reject)
      .end();
  });
}

async function signIn(person: string): Promise<string> {
  const { headers } = await visit(`/sign-in/${person}`);
  // Keeps the name and value of each cookie: `a=1; Path=/` and `b=2; HttpOnly` become `a=1; b=2`,
  // as a browser sends them back.
  return headers['set-cookie']!.map((line) => line.split(';')[0]).join('; ');
}

async function open(page: string, by = cookie): Promise<string> {
  const asked = { cookie: by, 'sec-fetch-dest': 'iframe', 'sec-fetch-site': 'same-origin' };
  // The app's host doesn't serve the page itself here: its answer is a redirect, and `location` is
  // the page's address on its own host.
  return (await visit(`${PREVIEW}/${page}?mode=edit`, asked)).headers.location!;
}

// The site and destination are what browsers send about a request, and a program sends neither. A
// link from elsewhere may open /outbox but not /sign-in/ben, which would change who is signed in.
test.each<[who: string, line: string, site: string, dest: string, status: number]>([
  ['the app itself', 'POST /api/v1/auth/forgot-password', 'same-origin', 'empty', 200],
  ['a program', 'POST /api/v1/auth/forgot-password', '', '', 200],
  ['a page on another port', 'POST /api/v1/auth/forgot-password', 'same-site', 'empty', 403],
  ['any website', 'POST /api/v1/auth/forgot-password', 'cross-site', 'document', 403],
  ['a document that reads', 'GET /api/v1/auth/me', 'same-site', 'empty', 403],
  ['a document that shows the app', 'GET /login', 'same-site', 'iframe', 403],
  ['a link that signs in', 'GET /sign-in/ben', 'cross-site', 'document', 403],
  ['the person, signing in', 'GET /sign-in/ben', 'none', 'document', 302],
  ['a link to a page', 'GET /outbox', 'cross-site', 'document', 200],
])('%s asks: %s', async (_who, line, site, dest, status) => {
  const [method, path] = line.split(' ') as [string, string];
  const about: Record<string, string> = site ? { 'sec-fetch-site': site, 'sec-fetch-dest': dest } : {};
  const answer = await visit(path, { cookie, ...about }, method);
  expect(answer.status).toBe(status);
  // A refused sign-in mustn't hand out a session beside its 403.
  if (status === 403) expect(answer.headers['set-cookie']).toBeUndefined();
});

test('a browser is led on from the number to the app’s own host, a program is answered there', async () => {
  const opened = { 'sec-fetch-site': 'none', 'sec-fetch-dest': 'document' };
  const { status, headers } = await visit(`${service.origin}/sign-in/ada?next=/app/`, opened);
  expect([status, headers.location]).toEqual([307, `${service.appOrigin}/sign-in/ada?next=/app/`]);
  expect((await visit(`${service.origin}/sign-in/ada`)).status).toBe(302);
  expect((await visit(service.origin.replace('127.0.0.1', 'elsewhere.test'))).status).toBe(421);
});

test('a page opens on a host of its own, where its scripts reach what belongs to it', async () => {
  const address = await open('Plan/index.html');
  expect(address).toMatch(/^http:\/\/d-[0-9a-f]{32}\.lxservice\.localhost:\d+\/api\/v1\/preview\/harbour\//);
  const page = await visit(address, { cookie, 'sec-fetch-dest': 'iframe', 'sec-fetch-site': 'same-site' });
  expect(page.body).toContain('iframe-preload.js');
  // Asks from within the page: `new URL(path, address)` changes the path and keeps the page's
  // host, so same-origin means that host and not the app's.
  const own = (path: string, method = 'GET') =>
    visit(
      new URL(path, address).href,
      { cookie, 'sec-fetch-site': 'same-origin', 'sec-fetch-dest': 'empty' },
      method,
    );
  expect((await own(`${PREVIEW}/media/quay.svg`)).status).toBe(200);
  for (const path of ['/api/v1/auth/me', '/api/v1/files/harbour/Spring%20fair/Pitch/index.html'])
    expect((await own(path)).status, path).toBe(403);
  expect((await own('/api/v1/account', 'DELETE')).status).toBe(403);
  expect((await own('/app/')).status).toBe(404);
});

test('whoever has learned the name of a page’s host gets nothing there', async () => {
  const address = await open('Plan/index.html');
  const ben = await signIn('ben');
  const shown = cookie.split('; ').find((pair) => pair.startsWith('lx_shown='))!;
  // A whole address given as `path` replaces the page's host, which the last check uses to reach
  // the app's.
  const statusFor = async (by: Record<string, string>, path = address) =>
    (await visit(new URL(path, address).href, { ...by, 'sec-fetch-dest': 'iframe' })).status;
  expect(await statusFor({})).toBe(404);
  expect(await statusFor({ cookie: ben })).toBe(404);
  expect(await statusFor({ cookie: ben }, `${PREVIEW}/Pitch/index.html`)).toBe(404);
  // A page can write one of the same name.
  expect(await statusFor({ cookie: `lx_shown=no; ${shown}` })).toBe(200);
  // Scripts load these without cookies.
  expect(await statusFor({}, '/static/iframe-preload.js')).toBe(200);
  expect(await statusFor({ cookie: shown }, service.appOrigin + PREVIEW)).toBe(401);
});

test('whoever signed in long ago gets the cookie for their pages with the app, or with the first page', async () => {
  // Leaves the cookies of a session that has no `lx_shown` yet. The pattern needs another cookie
  // before it.
  const old = cookie.replace(/; lx_shown=[^;]*/, '');
  const asked = { cookie: old, 'sec-fetch-dest': 'iframe', 'sec-fetch-site': 'same-origin' };
  for (const path of ['/app/', `${PREVIEW}/Plan/index.html?mode=edit`])
    expect(String((await visit(path, asked)).headers['set-cookie']), path).toContain('lx_shown=');
});

test('a page comes back to its own host, as long as the same person is signed in', async () => {
  const hostFor = async (by = cookie) => {
    const { origin, host } = new URL(await open('Plan/index.html', by));
    // Tells the host that its page was left, so the next call shows whether the same name is given
    // again.
    await visit(origin + LEFT_HOST, { cookie: by, 'sec-fetch-site': 'same-origin' }, 'POST');
    return host;
  };
  const dana = await signIn('dana');
  const hosts = [await hostFor(), await hostFor(dana)];
  expect(await hostFor()).toBe(hosts[0]);
  expect(await hostFor(dana)).toBe(hosts[1]);
  await visit('/api/v1/auth/logout', { cookie: dana }, 'POST');
  hosts.push(await hostFor(await signIn('dana')));
  // Ada's host, dana's first and the one after her new sign-in: if two were alike, the set would
  // be smaller.
  expect(new Set(hosts).size).toBe(3);
});

test('the demo’s host has the built app and nothing else, whoever is signed in', async () => {
  const demo = service.appOrigin.replace('app.lxservice', 'demo');
  const asked = (path: string, method = 'GET') =>
    visit(demo + path, { cookie, 'sec-fetch-site': 'same-origin', 'sec-fetch-dest': 'empty' }, method);
  expect((await asked('/api/v1/auth/me')).status).toBe(404);
  expect((await asked('/api/v1/account', 'DELETE')).status).toBe(404);
  for (const path of ['/', '/sign-in/ben', '/outbox']) {
    const { body, headers } = await asked(path);
    expect([body, headers['set-cookie']], path).toEqual(['Build the app first: npm run build', undefined]);
  }
  // The same cookie still works on the app's host, so the 404s above come from the demo's host,
  // and the DELETE has removed nothing.
  expect((await visit('/api/v1/auth/me', { cookie })).status).toBe(200);
});

test('what somebody has opened is closed when they sign out, and stays open to others', async () => {
  const [ben, dana] = await Promise.all(['ben', 'dana'].map(signIn));
  const pages = [await open('Plan/index.html', ben), await open('Plan/index.html', dana)];
  await visit('/api/v1/auth/logout', { cookie: ben! }, 'POST');
  // Both still send their cookies, so ben's 404 comes from his sign-out alone.
  const shown = pages.map((page, i) => visit(page, { cookie: [ben, dana][i]!, 'sec-fetch-dest': 'iframe' }));
  expect((await Promise.all(shown)).map(({ status }) => status)).toEqual([404, 200]);
});
