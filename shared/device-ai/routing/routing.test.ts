// Where an AI call goes, from the window's request to the answer.
import { expect, test, vi } from 'vitest';
import { UNREACHABLE_HEADER } from '../../shell/unreachable-service.ts';
import { deviceCallId } from './call-ids.ts';
import type { DeviceBridge } from './device-transport.ts';
import { routingManifest } from './manifest.ts';
import { routedAiFetch, withJson } from './routed-fetch.ts';
import { deviceRoutingClient } from './routing-client.ts';

const DEFINE = '/api/v1/ai/doc-tools/define';
const post = (body: object, signal?: AbortSignal): RequestInit => ({
  method: 'POST',
  body: JSON.stringify(body),
  signal,
});

/**
 * A window with the real routing between a fake model and a fake service. Its clock stands at 0
 * until `later` moves it, and a failure rules the service out for 1000 ms.
 */
function window_({ isPrivate = false, ready = true, hasDevice = true } = {}) {
  let now = 0;
  const device = {
    request: vi.fn<DeviceBridge['request']>(async () => ({ status: 200, body: '{"from":"device"}' })),
    abort: vi.fn(async () => {}),
    status: vi.fn(async () => ({ ready })),
    privateMode: { get: async () => isPrivate },
  };
  const service = vi.fn<typeof fetch>(async () => Response.json({ from: 'service' }));
  const client = deviceRoutingClient(
    routingManifest,
    () => (hasDevice ? device : null),
    () => true,
    { now: () => now, retryMs: 1000 },
  );
  const ask = routedAiFetch(client, service);
  const from = async (path = DEFINE, body = {}) =>
    ((await (await ask(path, post(body))).json()) as { from?: string }).from;
  return { device, service, ask, from, later: (ms: number) => void (now += ms) };
}

// Routes are named with or without the API's base. A single job names the call in place of
// 'suggestions', and 'constructor', not being a known kind, ends as 'custom'.
test.each([
  ['/chat/send', {}, 'chat.assistant'],
  ['/api/v1/ai/doc-tools/proofread', {}, 'doc.proofread'],
  ['/ai/doc-autocomplete/outline-start', {}, 'autocomplete.outline-start'],
  ['/ai/page-intelligence/suggestions', { jobs: ['look'] }, 'page-intelligence.look'],
  ['/ai/element-create', { kind: 'quiz' }, 'element-create.quiz'],
  ['/ai/element-create', { kind: 'image', source: 'search' }, 'element-create.image.search'],
  ['/ai/element-create', { kind: 'constructor' }, 'element-create.custom'],
  ['/ai/diagram/next', undefined, 'diagram.next'],
])('%s with %j is the call %s', (path, body, id) => expect(deviceCallId(path, body)).toBe(id));

test('in Private Mode the model of this computer answers, and nothing reaches the service', async () => {
  const { device, service, ask, from } = window_({ isPrivate: true });
  expect(await from(DEFINE, { word: 'salt' })).toBe('device');
  // The model gets the path without the API's base, and the body parsed.
  expect(device.request.mock.calls[0]?.slice(0, 2)).toEqual(['/ai/doc-tools/define', { word: 'salt' }]);
  expect(await (await ask('/api/v1/ai/doc-autocomplete/preference', post({}))).json()).toEqual({});
  // This call has no entry in the manifest, so a ready model doesn't help.
  await expect(from('/ai/doc-tools/cite-lookup')).rejects.toMatchObject({ reason: 'private' });
  expect(service).not.toHaveBeenCalled();
});

test.each<[string, () => Promise<Response>]>([
  ['a failed connection', () => Promise.reject(new TypeError('Failed to fetch'))],
  [
    'the program’s own answer',
    async () => new Response('', { status: 502, headers: { [UNREACHABLE_HEADER]: '1' } }),
  ],
])('without the service this computer answers, and so do the next calls for a while: %s', async (_, dead) => {
  const { device, service, from, later } = window_();
  expect(await from()).toBe('service');
  // While the service can be asked, the model's status is of no interest.
  expect(device.status).not.toHaveBeenCalled();
  // Only one call fails. It is answered by the model within the same request, and the next one
  // skips the service, which leaves two service calls in all: the first good one and the failed
  // one.
  service.mockImplementationOnce(dead);
  expect([await from(), await from()]).toEqual(['device', 'device']);
  expect(service).toHaveBeenCalledTimes(2);
  await expect(from('/ai/doc-tools/cite-lookup')).rejects.toMatchObject({ reason: 'offline' });
  // The wait was set at 0 and lasts until 1000, and that moment itself already counts as over.
  later(1000);
  expect(await from()).toBe('service');
});

test('a browser gets the service’s failures, an answer that refuses is no failure, and neither is a stop', async () => {
  // Without a bridge the second choice is the service again, so the first error is passed on.
  const browser = window_({ hasDevice: false });
  browser.service.mockRejectedValue(new TypeError('Failed to fetch'));
  await expect(browser.from()).rejects.toThrow('Failed to fetch');

  const { service, device, ask } = window_();
  // A 503 without the header is an answer like any other. Routing hands it over, and only `json`
  // makes an error of it.
  service.mockResolvedValueOnce(new Response('', { status: 503 }));
  await expect(withJson(ask).json(DEFINE, {})).rejects.toThrow('AI request failed (503)');
  const stop = new AbortController();
  // The reason is a TypeError on purpose: by its type it looks like a failed connection, and only
  // the aborted signal keeps the call from going to the model.
  service.mockImplementationOnce(async () => {
    stop.abort(new TypeError('left'));
    throw stop.signal.reason;
  });
  await expect(ask(DEFINE, post({}, stop.signal))).rejects.toThrow('left');
  expect(device.request).not.toHaveBeenCalled();
});

test('a streamed answer is read as the service’s, from the first piece on, and stops when nobody wants it', async () => {
  const { device, ask } = window_({ isPrivate: true });
  let say: (piece: string | null) => void = () => {};
  device.request.mockImplementation(async (_path, _body, { stream }, onChunk) => {
    if (stream) say = onChunk!;
    // The first piece comes before the request has resolved, so the stream has to hold it until
    // somebody reads.
    say('data: {"text":"é"}\n\n');
    return { status: 200 };
  });
  const answer = await ask('/api/v1/chat/send', post({}));
  // Without this end, `text()` below would wait forever.
  say(null);
  expect(await answer.text()).toBe('data: {"text":"é"}\n\n');
  expect(device.abort).not.toHaveBeenCalled();

  const stop = new AbortController();
  // This stream is never ended by the model, so the stop finds it open. Its reader then fails with
  // the reason of the stop, although a piece was already waiting.
  const stopped = await ask('/api/v1/chat/send', post({}, stop.signal));
  stop.abort(new Error('enough'));
  await expect(stopped.text()).rejects.toThrow('enough');
  // Exactly one abort, with the id of the second request: the first answer ended by itself and
  // caused none.
  expect(device.abort).toHaveBeenCalledExactlyOnceWith(device.request.mock.calls[1]![2].requestId);
});
