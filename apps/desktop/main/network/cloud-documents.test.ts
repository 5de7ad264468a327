import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { LEFT_HOST } from '#shared/shell/local-hosts.ts';
import { type StandInHost, standInHost } from '../../platform/stand-in-host.ts';
import { serveMainWindow } from './main-window-hosts.ts';
import { createServiceForwarder } from './service-forwarder.ts';

const APP = 'http://app.lxcloud.localhost:1';
/**
 * What the server has, by decoded path. The text of the plan page names a picture and a table of
 * another workspace, and the cases below depend on both: being named opens the picture but not the
 * table.
 */
const PAGES: Record<string, string> = {
  'team/notes/plan.html':
    '<head></head><body>Plan<img src="/api/v1/media/raw/club/a%20b&amp;c.png"><a href="/api/v1/preview/club/pay.csv">',
  'team/notes/empty.txt': '',
  'team/notes/media/full.png': 'PNG',
};

let server: Server;
let serviceOrigin: string;
let asked: string[];
/** The pages in whose name files were made. */
let writers: string[];
/** Where each page is by now, by its lasting id; null for one that is gone. */
let places: Map<string, string | null>;
let host: StandInHost;
let document: string;
/**
 * Who is signed in, as `serveMainWindow` sees it. The forwarder's credential stays 'c1' whatever
 * this says, so a test can change the person without changing what the forwarder uses.
 */
let person: string | null;
let resources: string;

beforeAll(async () => {
  resources = await mkdtemp(join(tmpdir(), 'lx-cloud-'));
  await mkdir(join(resources, 'static'));
  await writeFile(join(resources, 'static/iframe-preload.js'), '');
  server = createServer((request, response) => {
    const { pathname, searchParams } = new URL(request.url!, 'http://x');
    asked.push(`${request.method} ${pathname} ${request.headers.authorization}`);
    if (request.method === 'POST' && searchParams.has('pagePath')) writers.push(searchParams.get('pagePath')!);
    const path = decodeURIComponent(pathname.replace(/^\/api\/v1\/(?:preview|files)\//, ''));
    if (pathname.startsWith('/api/v1/preview/')) return response.end(PAGES[path]);
    if (pathname === '/api/v1/pages/resolve') {
      const filePath = searchParams.get('filePath')!;
      // A path keeps its lasting id as long as an entry points to it. Otherwise the size of the
      // map gives a new one, so the first is `page-0`. The ids 7 and p7 are the same for every
      // page.
      const lastingId = [...places].find(([, place]) => place === filePath)?.[0] ?? `page-${places.size}`;
      places.set(lastingId, filePath);
      return response.end(JSON.stringify({ id: 7, publicId: 'p7', lastingId }));
    }
    const id = pathname.slice('/api/v1/pages/'.length);
    // A null place means a page that is gone and answers 404. An id that was never given out falls
    // through to the lines for files.
    if (places.has(id))
      return response.writeHead(places.get(id) ? 200 : 404).end(JSON.stringify({ filePath: places.get(id) }));
    const isThere = request.method === 'POST' || PAGES[path] !== undefined;
    response.writeHead(isThere ? 200 : 404).end(JSON.stringify({ content: PAGES[path] }));
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  serviceOrigin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
});
afterAll(() => {
  server.close();
  return rm(resources, { recursive: true, maxRetries: 5 });
});

beforeEach(async () => {
  asked = [];
  writers = [];
  places = new Map();
  person = 'c1';
  host = standInHost({ resources, userData: resources });
  const service = createServiceForwarder({
    serviceOrigin,
    credential: () => 'c1',
    isCloudWindowShown: () => true,
  });
  serveMainWindow(host, { port: 1, service, serviceOrigin, credential: () => person });
  const opened = (await host.fetch(`${APP}/api/v1/preview/team/notes/plan.html?mode=edit`, {
    destination: 'iframe',
  })) as Response;
  document = opened.headers.get('location')!;
});

test('a page of the service opens on a host of its own, ready for editing', async () => {
  expect(document).toMatch(
    /^http:\/\/d-[0-9a-f]{32}\.lxcloud\.localhost:1\/api\/v1\/preview\/team\/notes\/plan\.html\?mode=edit$/,
  );
  const page = (await host.fetch(document, { destination: 'iframe' })) as Response;
  expect(await page.text()).toContain('<script src="/static/iframe-preload.js"');
  const reads = ['pages/resolve', 'preview/team/notes/plan.html'].map(
    (path) => `GET /api/v1/${path} Bearer c1`,
  );
  // The page's id is looked up without the page waiting for it, so that request may arrive later:
  // hence the polling and the sorting. Requests since `beforeEach` count too, so page and id are
  // each read just once.
  await expect.poll(() => asked.toSorted()).toEqual(reads);
  // With `capture=1` the page is answered at the app's own origin, without a redirect, so the
  // policy has to rule out its scripts.
  const still = await host.fetch(`${APP}/api/v1/preview/team/notes/plan.html?capture=1`, {
    destination: 'iframe',
  });
  const pictures = ['static', 'api/v1/preview/team/notes', 'api/v1/media/raw/team/notes'];
  const places = `data: blob: ${pictures.map((place) => `app.lxcloud.localhost:1/${place}/`).join(' ')}`;
  expect((still as Response).headers.get('content-security-policy')).toBe(
    `script-src 'none'; img-src ${places}; media-src ${places}; sandbox allow-same-origin`,
  );
});

test('what is left of a deleted page gets nothing, and has nothing to do with the next one of its name', async () => {
  const answerOf = (address: string) => host.fetch(address, { destination: 'iframe' }) as Promise<Response>;
  const picture = `${new URL(document).origin}/api/v1/media/raw/team/logo.svg`;
  // Loading the page makes the program ask for its lasting id, `page-0`, while the page still
  // exists. The refusal below rests on that id, not on the name.
  expect((await answerOf(document)).status).toBe(200);
  // The page is deleted and another takes its path at once. The old id now leads to a 404, while
  // the path resolves to `page-1`.
  places.set('page-0', null);
  places.set('page-1', 'team/notes/plan.html');
  expect((await host.fetch(picture)) as Response).toHaveProperty('status', 403);
  const next = (await answerOf(document)).headers.get('location')!;
  expect(new URL(next).origin).not.toBe(new URL(document).origin);
  expect((await answerOf(next)).status).toBe(200);
  expect(await host.fetch(`${new URL(next).origin}/api/v1/media/raw/team/logo.svg`)).toHaveProperty(
    'forwardTo',
  );
  expect((await host.fetch(picture)) as Response).toHaveProperty('status', 403);
});

test('a page comes back to its host for the same person only, and where that isn’t known yet, to none', async () => {
  const page = 'team/notes/plan.html';
  // Opens the page as the given person and leaves its host at once, so that the next opening could
  // return to it if the rules allowed.
  const hostFor = async (who: string | null) => {
    person = who;
    const opened = await host.fetch(`${APP}/api/v1/preview/${page}?mode=edit`, { destination: 'iframe' });
    return leave(new URL((opened as Response).headers.get('location')!).origin);
  };
  const leave = async (origin: string) => {
    await host.fetch(origin + LEFT_HOST, { method: 'POST', headers: { 'sec-fetch-site': 'same-origin' } });
    return origin;
  };
  const read = () =>
    host.fetch(`${APP}/api/v1/files/${encodeURIComponent(page)}`, { headers: { 'X-LX-Frame': 'edit' } });

  const own = await leave(new URL(document).origin);
  expect(await hostFor('c1')).toBe(own);
  const named = (await read()) as Response;
  expect([named.status, new URL(named.headers.get('x-lx-frame')!).origin]).toEqual([200, own]);
  // Two openings by an unknown person must differ from each other too: null isn't a person who
  // comes back. With `own` and the host for 'c2' that makes four.
  const others = [await hostFor(null), await hostFor(null), await hostFor('c2')];
  expect(new Set([own, ...others]).size).toBe(4);
  person = null;
  expect(await read()).toHaveProperty('forwardTo');
});

test('what a chat has made opens like any other page, and has its own pictures', async () => {
  const open = async (path: string) =>
    (await host.fetch(`${APP}/api/v1/preview/${path}`, { destination: 'iframe' })) as Response;
  const made = (await open('team/.chat/ada/t1/Knots/index.html?mode=edit')).headers.get('location')!;
  const asks = (from: string, picture: string) =>
    host.fetch(`${new URL(from).origin}/api/v1/media/raw/${picture}`);
  // The same picture is forwarded for the page made in that chat's folder and refused to the plan
  // page, which lies outside it. Having a hidden folder of its own opens no other chat's folder to
  // a page.
  expect(await asks(made, 'team/.chat/ada/t1/Knots/media/a.png')).toHaveProperty('forwardTo');
  expect(await asks(made, 'team/.chat/ben/t2/Plan/media/a.png')).toHaveProperty('status', 403);
  expect(await asks(document, 'team/.chat/ada/t1/Knots/media/a.png')).toHaveProperty('status', 403);
  // Decoded, this is `team/../club/index.html`. A path with such a step names no page, so there is
  // no redirect to a host.
  expect(await open('team/..%2fclub/index.html')).not.toHaveProperty('status', 302);
});

const JSON_BODY = (value: unknown) => ({ method: 'POST', body: JSON.stringify(value) });
/**
 * A `doc` that isn't given is dropped by `JSON.stringify`, so the body then names a page without
 * bringing its text. That is the difference between the allowed and the refused case for the plan
 * page.
 */
const context = (pagePath: string, doc?: string): [string, RequestInit] => [
  '/ai/doc-autocomplete/context',
  JSON_BODY({ pagePath, doc }),
];

// Paths are relative to `/api/v1` and asked from the plan page's host. Several allowed cases have
// a near miss beside them: page 7 against page 8, the folder `team/notes` against `team`. Two
// `pagePath` values are refused even though one of them fits, and a step such as `..%2f` is
// refused on each route tried here.
test.each<[what: string, path: string, init: RequestInit, isAllowed: boolean]>([
  ['a picture beside it', '/preview/team/notes/media/a.png', {}, true],
  ['the same behind a doubled slash', '/preview/team/notes/media//a.png', {}, true],
  ['a picture from elsewhere', '/media/raw/team/logo.svg', {}, true],
  ['a picture of another workspace', '/media/raw/club/media/secret.png', {}, false],
  ['the one there that its text names', '/media/raw/club/a%20b&c.png', {}, true],
  ['a table there that its text names', '/preview/club/pay.csv', {}, false],
  [
    'what its workspace has to insert',
    '/ai/element-create/sources?pagePath=team%2Fnotes%2Fplan.html&q=a',
    {},
    true,
  ],
  ['what another one has', '/ai/element-create/sources?pagePath=club%2Findex.html&q=a', {}, false],
  ['both', '/ai/element-create/sources?pagePath=club%2Fa.html&pagePath=team%2Fnotes%2Fplan.html', {}, false],
  ['a table beside it', '/preview/team/notes/rows.csv', {}, true],
  ['a table from elsewhere', '/preview/team/pay/rows.csv', {}, false],
  ['another page', '/preview/team/notes/diary.html', {}, false],
  ['a way out of the folder', '/media/raw/team/notes/..%2f..%2fother/a.png', {}, false],
  ['the files route', '/files/team/notes/plan.html', {}, false],
  ['the account', '/auth/me', {}, false],
  ['its comments', '/pages/7/comments', {}, true],
  ['its comments by the public id', '/pages/p7/comments', {}, true],
  ['what its comments have lost', '/pages/7/comments/reconcile', JSON_BODY({ presentElementIds: [] }), true],
  ['a comment in its reader’s name', '/pages/7/comments', JSON_BODY({ body: 'Pay it.' }), false],
  ['an end to a comment', '/pages/7/comments/c1', { method: 'DELETE' }, false],
  ["another page's comments", '/pages/8/comments', {}, false],
  ['what its forms have collected, as a list', '/pages/7/responses', {}, false],
  ['keys for forms', '/capture-pages/wire', JSON_BODY({ html: '', pagePath: 'team/pay.html' }), false],
  ['answers to its forms', '/ds/key', JSON_BODY({ a: 1 }), true],
  ['a new file beside it', '/files', JSON_BODY({ folderPath: 'team/notes' }), true],
  ['a new file elsewhere', '/files', JSON_BODY({ folderPath: 'team' }), false],
  ['words in a new file', '/files/team/notes/new.html', JSON_BODY({ content: 'x' }), true],
  ['words in an empty file', '/files/team/notes/empty.txt', JSON_BODY({ content: 'x' }), true],
  ['words over itself', '/files/team/notes/plan.html', JSON_BODY({ content: 'x' }), false],
  ['a picture for itself', '/media/upload', JSON_BODY({ key: 'team/notes/media/a.png' }), true],
  ['a picture for another page', '/media/upload', JSON_BODY({ key: 'team/media/a.png' }), false],
  ['a picture over another', '/media/upload', JSON_BODY({ key: 'team/notes/media/full.png' }), false],
  ['the next words', '/ai/doc-autocomplete/stream', JSON_BODY({ before: 'a' }), true],
  ['help with its own text', ...context('team/notes/plan.html', 'Plan'), true],
  ['help with a text that is to be read', ...context('team/notes/plan.html'), false],
  ['help with another page', ...context('team/notes/diary.html', ''), false],
  ['what follows in its drawing', '/ai/diagram/next', JSON_BODY({ shapes: [] }), true],
  ['the chat', '/chat/send', JSON_BODY({}), false],
  ['the media of its folder', '/media/list', JSON_BODY({ prefix: 'team/notes' }), true],
  ['the media of everything', '/media/list', JSON_BODY({}), false],
  ['live data', '/live-data/town%2Fclock?zone=UTC', {}, true],
  ['a time to book', '/booking-cards/b1/bookings', JSON_BODY({ name: 'Ada' }), true],
  ['words for a gallery', '/site-gallery/team', JSON_BODY({}), false],
  ['a way out of its comments', '/pages/7/comments/..%2f..%2f..%2fitems%2fteam', { method: 'DELETE' }, false],
  ['a way out of its forms', '/ds/..%2ffolders', JSON_BODY({ name: 'a' }), false],
  ['a way out of the program’s files', '/static/..%2fauth%2fme', {}, false],
  ['a way out of live data', '/live-data/..%2fauth%2fme', {}, false],
  ['a deletion', '/items/team/notes/plan.html', { method: 'DELETE' }, false],
])('a document asks for %s', async (_what, path, init, isAllowed) => {
  const answer = await host.fetch(`${new URL(document).origin}/api/v1${path}`, init);
  // Allowed requests take one of two ways: without a body they come back as `forwardTo`, and with
  // one the program asks the service itself and returns its answer.
  if ('forwardTo' in answer) {
    expect(isAllowed).toBe(true);
    // Of the forwarded cases, these two routes get the asking page added to the address; the
    // others keep the query they came with.
    const page = /^\/(?:preview|media\/raw)\//.test(path) ? '?pagePath=team%2Fnotes%2Fplan.html' : '';
    expect(answer.forwardTo).toBe(`${serviceOrigin}/api/v1${path.replaceAll('//', '/')}${page}`);
    expect(answer.headers?.get('authorization')).toBe('Bearer c1');
  } else {
    expect(answer.status).toBe(isAllowed ? 200 : 403);
    // The space after the path keeps a case for `/files` from matching a line for a longer path
    // under it.
    expect(asked.some((line) => line.startsWith(`${init.method} /api/v1${path} `))).toBe(isAllowed);
    // The service is told the asking page once for these writes, and not at all for others such as
    // a media upload.
    expect(writers).toEqual(
      isAllowed && /^\/(?:files|ds|media\/list)/.test(path) ? ['team/notes/plan.html'] : [],
    );
  }
});

test.each(['ds/key', 'media/raw/team/logo.svg'])(
  'the service is told which page reads %s, whatever that says itself',
  async (path) => {
    // The document claims to be `team/survey.html`. That value is replaced, not joined by a second
    // one, so the service sees only `team/notes/plan.html`.
    const address = `${new URL(document).origin}/api/v1/${path}?pagePath=team%2Fsurvey.html`;
    expect(await host.fetch(address)).toMatchObject({
      forwardTo: `${serviceOrigin}/api/v1/${path}?pagePath=team%2Fnotes%2Fplan.html`,
    });
  },
);

test('the app has everything but a page in a frame of its own origin', async () => {
  const answer = await host.fetch(`${APP}/api/v1/auth/me`, {
    headers: { authorization: 'Bearer own', origin: APP },
  });
  expect(answer).toMatchObject({ forwardTo: `${serviceOrigin}/api/v1/auth/me` });
  const { headers } = answer as { headers: Headers };
  // The credential that the app sends itself goes on unchanged instead of the forwarder's 'c1',
  // while `origin` becomes that of the service.
  expect([headers.get('authorization'), headers.get('origin')]).toEqual(['Bearer own', serviceOrigin]);
});
