/*
 * Drives the network filters through a host made for tests. Each test installs one policy, takes
 * the first filter that the host has recorded and calls its `before` or `received` directly, so no
 * request is ever sent. What counts is the verdict that `before` returns, or what `received` has
 * done to the headers it was given. One test sends events through a window's contents instead, and
 * reads what the page was told.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { RequestType } from '../../platform/host.ts';
import { type StandInHost, standInHost } from '../../platform/stand-in-host.ts';
import { installNetBackstop } from './backstop.ts';
import { createEditorFramePolicy } from './frame-policy.ts';
import { shutOffAnswers } from './service-forwarder.ts';

const API = 'http://app.lxcloud.localhost:1';
let host: StandInHost;
// The tests pick filters by their index, so each one needs a host on which nothing is installed
// yet.
beforeEach(() => {
  host = standInHost();
});

test('AI requests are dropped while Private Mode keeps AI off the cloud, and go on afterwards', () => {
  let isPrivate = true;
  const warned = vi.spyOn(console, 'warn').mockImplementation(() => {});
  installNetBackstop(host, 'cloud', {
    api: API,
    rendererDir: '/nowhere',
    isCloudPrivateAi: () => isPrivate,
  });
  const before = (url: string) => host.filters[0]!.filter.before!({ url, method: 'POST', type: 'fetch' });
  const address = `${API}/api/v1/ai/doc-tools/proofread`;
  expect(before(address)).toBe('cancel');
  // The log line holds the method and the route family only; `proofread`, the rest of the path, is
  // left out.
  expect(warned.mock.lastCall).toEqual(['[net-backstop] blocked an AI request (POST ai/doc-tools)']);
  // The filter asks `isCloudPrivateAi` at each request, so the change takes effect without another
  // install.
  isPrivate = false;
  expect(before(address)).toBeUndefined();
  expect(before('https://x.doubleclick.net/')).toBe('cancel');
  expect(before('file:///static/a.svg')).toEqual({ redirect: `${API}/static/a.svg` });
});

// `sent` are the headers of the service and `kept` what remains of them for a window under the
// policy. Values are trimmed and compared without regard to case, and only SAMEORIGIN goes: of
// `SAMEORIGIN, DENY` the stricter DENY stays.
test.each<[url: string, type: RequestType, sent: Record<string, string>, kept: Record<string, string>]>([
  [
    '/api/v1/media/raw/a.png',
    'image',
    { 'cross-origin-resource-policy': 'same-origin' },
    { 'cross-origin-resource-policy': 'cross-origin' },
  ],
  ['/api/v1/preview/a.html', 'frame', { 'x-frame-options': ' SameOrigin ' }, {}],
  ['/api/v1/preview/a.html', 'frame', { 'x-frame-options': 'SAMEORIGIN, DENY' }, { 'x-frame-options': 'DENY' }],
  ['/api/v1/files/a.html', 'frame', { 'x-frame-options': 'SAMEORIGIN' }, { 'x-frame-options': 'SAMEORIGIN' }],
  [
    '/api/v1/files/a.html',
    'fetch',
    { 'cross-origin-resource-policy': 'same-origin' },
    { 'cross-origin-resource-policy': 'same-origin' },
  ],
  ['/other/a.png', 'image', {}, {}],
])('the answer to %s as %s', async (path, type, sent, kept) => {
  const install = createEditorFramePolicy(host, API);
  const { contents } = await host.openWindow({ url: API, partition: 'cloud' });
  // Two windows of one partition share a single filter; the second install only adds its id to the
  // set that the filter reads.
  install(contents);
  install((await host.openWindow({ url: API, partition: 'cloud' })).contents);
  expect(host.filters).toHaveLength(1);
  const received = (contentsId: number, url = API + path) => {
    const headers = new Headers(sent);
    host.filters[0]!.filter.received!({ url, type, contentsId, headers });
    return Object.fromEntries(headers);
  };
  const untouched = Object.fromEntries(new Headers(sent));
  // Only the first of these four calls meets both conditions, a registered window and the API's
  // origin. The id 99 was never installed, and closing the window takes its id out of the set
  // again.
  expect(received(contents.id)).toEqual(kept);
  expect(received(99)).toEqual(untouched);
  expect(received(contents.id, `http://elsewhere${path}`)).toEqual(untouched);
  host.windows[0]!.close();
  expect(received(contents.id)).toEqual(untouched);
});

test('the page hears where its own frames go, not the frames inside them', async () => {
  await host.openWindow({ url: API, partition: 'cloud' });
  const { contents } = host.windows[0]!;
  createEditorFramePolicy(host, API)(contents);
  contents.happen('frame-navigation', { url: 'http://a/', frame: { id: 7, name: 'page', inTopFrame: true } });
  contents.happen('frame-navigation', { url: 'http://b/', frame: { id: 8, name: '', inTopFrame: false } });
  expect(contents.sent).toEqual([
    ['ai-device:frame-navigation', { frameId: 7, frameName: 'page', url: 'http://a/' }],
  ]);
});

/**
 * An origin other than the app's. There an answer is shut off only when it is opened as a page,
 * frame or object, so the same drawing passes as an image.
 */
const DOCUMENT = `http://d-${'0'.repeat(32)}.lxcloud.localhost:1`;
// On the app's own origin the request type doesn't matter: whatever isn't purely a PDF is shut
// off. A comma after the PDF type means that another type follows, so the exception no longer
// holds.
test.each<[origin: string, type: RequestType, contentType: string, isShutOff: boolean]>([
  [API, 'page', 'text/html', true],
  [API, 'fetch', 'application/json', true],
  [API, 'page', 'application/pdf', false],
  [API, 'page', 'application/pdf; charset=utf-8', false],
  // Browsers read the last type.
  [API, 'page', 'application/pdf, text/html', true],
  [API, 'page', 'application/pdf;a=b, text/html', true],
  [DOCUMENT, 'frame', 'image/svg+xml', true],
  [DOCUMENT, 'page', 'image/svg+xml', true],
  [DOCUMENT, 'image', 'image/svg+xml', false],
])('what %s opens as a %s of the type %s', (origin, type, contentType, isShutOff) => {
  shutOffAnswers(host, API);
  const headers = new Headers({ 'content-type': contentType });
  host.filters[0]!.filter.received!({ url: `${origin}/api/v1/media/raw/a`, type, contentsId: 1, headers });
  expect(headers.has('content-security-policy')).toBe(isShutOff);
});
