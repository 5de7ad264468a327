import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { LEFT_HOST, WAITING_FRAME } from '#shared/shell/local-hosts.ts';
import { type StandInHost, standInHost } from '../../platform/stand-in-host.ts';
import { LocalApi } from '../local-api/local-api.ts';
import { LocalStore } from '../workspace/local-store.ts';
import { COMES_WITHIN_MS } from './document-hosts.ts';
import { FONTS_AHEAD } from './fonts-ahead.ts';
import { FrameCapabilities } from './frame-capabilities.ts';
import { buildOf, LastingHosts } from './lasting-hosts.ts';
import { localWorkspaceSession } from './local-session.ts';

const APP = 'http://app.lxlocal.localhost:47831';
const PLAN = '/api/v1/preview/~local/Notes/plan%20b.html';

let folder: string;
let host: StandInHost;
let capabilities: FrameCapabilities;

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'lx-session-'));
  const write = async (path: string, content: string) => {
    await mkdir(join(folder, path, '..'), { recursive: true });
    await writeFile(join(folder, path), content);
  };
  await write('home/Notes/plan b.html', '<!doctype html><head></head><body>Plan B</body>');
  await write('home/Notes/plan.css', 'p{}');
  await write('home/other.html', '<body>Other</body>');
  await write('app/index.html', '<head><title>Lumivex</title></head>');
  await write('app/assets/start-1a2b.js', 'start()');
  await write('static/iframe-preload.js', 'boot()');

  host = standInHost();
  capabilities = new FrameCapabilities();
  const api = new LocalApi({
    store: new LocalStore(join(folder, 'home'), { moveToTrash: async () => {} }),
    identity: () => ({ user: null, cloudWorkspaces: [], localName: 'On this computer', seenAnnouncements: [] }),
    preloadPath: join(folder, 'static/iframe-preload.js'),
    staticRoot: join(folder, 'static'),
  });
  const bridge = async () => ({ script: '' });
  const lasting = new LastingHosts({ holder: () => buildOf(join(folder, 'static/iframe-preload.js')) });
  localWorkspaceSession(host, { api, capabilities, lasting, rendererDir: join(folder, 'app'), bridge });
});

afterEach(() => rm(folder, { recursive: true }));

async function ask(url: string, destination?: string, init: RequestInit = {}) {
  const response = (await host.fetch(url, { destination, ...init })) as Response;
  return { status: response.status, headers: response.headers, text: await response.text() };
}

async function openInFrame(path: string): Promise<string> {
  const { status, headers } = await ask(APP + path, 'iframe');
  expect(status).toBe(302);
  return headers.get('location')!;
}

test('the app: its files, its index page for every place inside it, and the API of the workspace folder', async () => {
  expect((await ask(`${APP}/app/~local/Notes/plan%20b.html`, 'document')).text).toContain('Lumivex');
  const script = await ask(`${APP}/assets/start-1a2b.js`, 'script');
  expect([script.text, script.headers.get('cache-control')]).toEqual([
    'start()',
    'max-age=31536000, immutable',
  ]);
  expect((await ask(`${APP}/static/iframe-preload.js`, 'script')).text).toBe('boot()');
  expect(JSON.parse((await ask(`${APP}/api/v1/files/~local/other.html`)).text).content).toBe(
    '<body>Other</body>',
  );
  for (const path of ['/assets/none.js', '/assets/..%2f..%2fhome/other.html', '/.env.js', '/a%00.js'])
    expect((await ask(APP + path)).status, path).toBe(404);
  expect((await ask(`${APP}/a%ff.js`)).status).toBe(400);
});

test('the teammate’s demo gets the built app, in a frame of the app alone, and nothing of the workspace', async () => {
  const demo = APP.replace('app.', 'demo.');
  const { text, headers } = await ask(`${demo}/?lang=en`, 'iframe');
  expect(text).toContain('Lumivex');
  const policy = headers.get('content-security-policy');
  expect(policy).toContain(`frame-ancestors ${APP}`);
  expect(policy).toContain("connect-src 'self' data: blob:; form-action 'none'");
  expect((await ask(`${demo}/assets/start-1a2b.js`, 'script')).text).toBe('start()');
  for (const path of ['/api/v1/files/~local/other.html', PLAN, '/teammate-files/x'])
    expect((await ask(demo + path)).status, path).toBe(404);
  expect((await ask(`${demo}/`, 'empty', { method: 'POST' })).status).toBe(404);
});

test('a page opened for editing runs the page runtime on a host of its own', async () => {
  const address = await openInFrame(`${PLAN}?mode=edit&t=1`);
  expect(address).toMatch(
    /^http:\/\/d-[0-9a-f]{32}\.lxlocal\.localhost:47831\/api\/v1\/preview\/~local\/Notes\/plan%20b\.html\?mode=edit&t=1$/,
  );

  const { revision } = JSON.parse((await ask(`${APP}/api/v1/files/~local/Notes/plan%20b.html`)).text);
  const { text, headers } = await ask(address, 'iframe');
  expect(text).toBe(
    `<!doctype html><head>${FONTS_AHEAD}<script src="/static/iframe-preload.js" data-veskarune-preload="true"></script><link rel="stylesheet" href="/static/fonts.css" data-veskarune-overlay="typefaces"><meta data-veskarune-overlay="revision" content="${revision}"></head><body>Plan B</body>`,
  );
  expect(headers.get('origin-agent-cluster')).toBe('?1');
  expect((await ask(address.replace('mode=edit', 'mode=view'), 'iframe')).text).toContain(
    'data-veskarune-preview-links',
  );
  expect((await ask(`${new URL(address).origin}/static/iframe-preload.js`, 'script')).text).toBe('boot()');

  const still = await ask(`${APP + PLAN}?capture=1`, 'iframe');
  expect([still.status, still.headers.get('content-security-policy')]).toEqual([
    200,
    expect.stringMatching(/^script-src 'none'; img-src /),
  ]);
});

/** As the page says when its frame goes. */
const leave = (host: string) =>
  ask(`http://${host}:47831${LEFT_HOST}`, 'empty', {
    method: 'POST',
    headers: { 'sec-fetch-site': 'same-origin' },
  });

test('a page is edited on the same host again and again, and on no other page’s nor its own preview’s', async () => {
  const hostOf = async (path: string) => new URL(await openInFrame(path)).hostname;
  const own = await hostOf(`${PLAN}?mode=edit`);
  // It is still open in another window, or it hangs and will never say that it goes.
  const second = await hostOf(`${PLAN}?mode=edit`);
  expect(second).not.toBe(own);
  // Its window loads anew: the old page is just going.
  const again = hostOf(`${PLAN}?mode=edit&t=1`);
  await leave(own);
  expect(await again).toBe(own);
  await leave(own);
  expect(await hostOf(`${PLAN}?mode=edit&slide=2`)).toBe(own);
  const others = [PLAN, PLAN, `${PLAN}?mode=preview`, '/api/v1/preview/~local/other.html?mode=edit'];
  expect(new Set([own, ...(await Promise.all(others.map(hostOf)))]).size).toBe(1 + others.length);
  // However often it is looked at meanwhile, the open page keeps its host.
  for (let n = 0; n < 10; n++) await hostOf(PLAN);
  expect(capabilities.forHost(own)?.docRel).toBe('Notes/plan b.html');

  await ask(`${APP}/api/v1/preview/~local/moved.html?movedFrame=${own}`, 'empty', {
    method: 'POST',
    headers: { 'sec-fetch-site': 'same-origin' },
  });
  await leave(own);
  expect(await hostOf('/api/v1/preview/~local/moved.html?mode=edit')).toBe(own);
  expect(await hostOf(`${PLAN}?mode=edit`)).not.toBe(own);
});

test('on its lasting host a page finds nothing that it kept, and is shown by the app alone', async () => {
  const address = await openInFrame(`${PLAN}?mode=edit`);
  const from = async (site: string, destination = 'iframe') => {
    const { status, headers } = await ask(address, destination, { headers: { 'sec-fetch-site': site } });
    return [status, headers.get('clear-site-data'), headers.get('content-security-policy')];
  };
  const shownBy = `frame-ancestors 'self' ${APP}`;
  expect(await from('same-site')).toEqual([200, '"storage"', shownBy]);
  expect(await from('cross-site')).toEqual([200, '"storage"', shownBy]);
  // It has loaded itself again.
  expect(await from('same-origin')).toEqual([200, null, shownBy]);
  expect(await from('cross-site', 'document')).toEqual([403, null, null]);

  const keeps = async (path: string) =>
    (await ask(new URL(path, address).href, 'script')).headers.get('cache-control');
  expect(await keeps('/static/iframe-preload.js')).toBe('max-age=31536000, immutable');
  expect(await keeps('/static/none.js')).toBe('no-store');
  expect(await keeps('/api/v1/preview/~local/Notes/plan.css')).toBe('no-store');
});

test('a host that waits has the page runtime and nothing else, and takes in one page', async () => {
  const waiting = new URL(await openInFrame(WAITING_FRAME));
  const blank = await ask(waiting.href, 'iframe');
  expect(blank.text).toContain('iframe-preload.js');
  expect((await ask(`${waiting.origin}/static/iframe-preload.js`, 'script')).text).toBe('boot()');
  for (const path of [PLAN, '/api/v1/preview/~local/Notes/plan.css', '/api/v1/files/~local/other.html'])
    expect((await ask(waiting.origin + path, 'iframe')).status, path).toBe(404);

  const named = `mode=edit&waitingHost=${waiting.hostname}`;
  const plan = await openInFrame(`${PLAN}?${named}`);
  expect(plan).toBe(`${waiting.origin + PLAN}?mode=edit`);
  // The person writes there, and looks at the page as its readers see it now and then.
  for (let n = 0; n < 10; n++) await openInFrame(`${PLAN}?mode=preview`);
  expect((await ask(plan, 'iframe')).text).toContain('Plan B');
  const other = await openInFrame(`/api/v1/preview/~local/other.html?${named}`);
  expect(new URL(other).origin).not.toBe(waiting.origin);
  // It isn't the page's own for good.
  expect(new URL(await openInFrame(`${PLAN}?${named}`)).origin).not.toBe(waiting.origin);
});

test('whoever reads a page’s file can ask where its frame will be', async () => {
  const read = (path: string, asked = 'edit') =>
    ask(`${APP}/api/v1/files/${encodeURIComponent(path)}`, 'empty', { headers: { 'X-LX-Frame': asked } });
  const { text, headers } = await read('~local/Notes/plan b.html');
  expect(JSON.parse(text).content).toContain('Plan B');
  const address = headers.get('x-lx-frame')!;
  await leave(new URL(address).hostname);
  expect(await openInFrame(`${PLAN}?mode=edit`)).toBe(address);
  for (const [path, asked] of [
    ['~local/Notes/plan.css', 'edit'],
    ['~local/none.html', 'edit'],
    ['~local/other.html', 'preview'],
  ])
    expect((await read(path!, asked)).headers.has('x-lx-frame'), path).toBe(false);
});

test('a window that opens on a page is told where its frame can begin, unless the page is open already', async () => {
  const told = async (path: string) =>
    /<meta name="lx-frame" content="([^"]+)">/.exec((await ask(`${APP}/app/${path}`, 'document')).text)?.[1];
  const early = (await told('~local/Notes/plan%20b.html'))!;
  const { text, headers } = await ask(early, 'iframe');
  expect([text, headers.get('origin-agent-cluster')]).toEqual(['', '?1']);
  expect(headers.get('content-security-policy')).toBe(`frame-ancestors 'self' ${APP}`);
  const page = await openInFrame(`${PLAN}?mode=edit`);
  expect(new URL(page).origin).toBe(new URL(early).origin);
  expect(await told('~local/Notes/plan%20b.html')).toBeUndefined();
  for (const none of ['~local/Notes', '~local/%2e%2e%2fx.html', '~local/a%00.html'])
    expect(await told(none), none).toBeUndefined();
});

test('a host that was asked for and never used is free again, and one with a page isn’t', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const plan = `${APP}/api/v1/files/${encodeURIComponent('~local/Notes/plan b.html')}`;
  const { headers } = await ask(plan, 'empty', { headers: { 'X-LX-Frame': 'edit' } });
  vi.advanceTimersByTime(COMES_WITHIN_MS);
  const address = await openInFrame(`${PLAN}?mode=edit`);
  expect(address).toBe(headers.get('x-lx-frame'));
  await ask(address, 'iframe');
  vi.advanceTimersByTime(COMES_WITHIN_MS);
  expect(await openInFrame(`${PLAN}?mode=edit`)).not.toBe(address);
});

test('a document reaches what is its own; others and other sites get nothing from its host', async () => {
  const own = new URL(await openInFrame(PLAN)).origin;
  expect((await ask(`${own}/api/v1/preview/~local/Notes/plan.css`, 'style')).text).toBe('p{}');
  expect((await ask(`${own}/api/v1/preview/~local/other.html`)).status).toBe(403);
  expect((await ask(`${own}/api/v1/files/~local/other.html`)).status).not.toBe(200);
  expect((await ask(`${own}/`, 'document')).status).toBe(404);
  for (const site of ['same-site', 'cross-site'])
    for (const [destination, method] of [
      ['empty', 'GET'],
      ['iframe', 'POST'],
      ['document', 'POST'],
    ]) {
      const sent = { method, headers: { 'Sec-Fetch-Site': site } };
      expect((await ask(own + PLAN, destination, sent)).status, `${site} ${destination}`).toBe(403);
    }

  capabilities.clear();
  expect((await ask(own + PLAN, 'iframe')).status).toBe(404);
});

test('a document that shows another one gets it on a third host, only to look at, and always the same', async () => {
  const own = new URL(await openInFrame(`${PLAN}?mode=edit`)).origin;
  const inside = async () =>
    (await ask(`${own}/api/v1/preview/~local/other.html?mode=edit`, 'iframe')).headers.get('location')!;
  const address = await inside();
  expect(new URL(address).origin).not.toBe(own);
  expect(await inside()).toBe(address);
  // The page is opened anew: what the one inside it kept stays behind.
  await ask(`${own + PLAN}?mode=edit`, 'iframe', { headers: { 'sec-fetch-site': 'same-site' } });
  expect(await inside()).not.toBe(address);
  expect((await ask(address, 'iframe')).text).not.toContain('iframe-preload');
});

test('addresses that name nothing in the workspace are refused in its own words', async () => {
  expect((await ask(`${APP}/api/v1/preview/~local/none.html`, 'iframe')).status).toBe(302);
  expect((await ask(await openInFrame('/api/v1/preview/~local/none.html'), 'iframe')).status).toBe(404);
  for (const key of ['~local/.ssh/a.html', 'team/a.html', '~local/%2e%2e%2fa.html', '~local/%ff.html'])
    expect((await ask(`${APP}/api/v1/preview/${key}`, 'iframe')).status, key).toBe(400);
});

test('only the app can say that the page of a frame has moved', async () => {
  const frame = new URL(await openInFrame(PLAN));
  const moved = `/api/v1/preview/~local/other.html?movedFrame=${frame.hostname}`;
  const post = (origin: string, site: string) =>
    ask(origin + moved, 'empty', { method: 'POST', headers: { 'sec-fetch-site': site } });
  await post(frame.origin, 'same-origin');
  await post(APP, 'same-site');
  expect(capabilities.forUrl(frame)?.docRel).toBe('Notes/plan b.html');
  await post(APP, 'same-origin');
  expect(capabilities.forUrl(frame)).toMatchObject({ docRel: 'other.html', folderRel: '' });
});
