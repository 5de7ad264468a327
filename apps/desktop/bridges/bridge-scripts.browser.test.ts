// Each test loads a bridge script as a page would, over a line to a main process that only writes down what it hears.
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { TOKEN_KEY } from '#shared/shell/auth-token.ts';
import type { BridgeFacts } from '#shared/shell/window-ipc.ts';
import { chacha20 } from './kept-token.ts';

/**
 * Goes into the query of each import. A module runs once per URL, so without a new number a second
 * load in the same page would do nothing.
 */
let loads = 0;
/**
 * The arguments of each `invoke` and `send`, in the order they came. Both kinds land in the same
 * list.
 */
let asked: unknown[][];
/**
 * One hearer per channel: a later one on the same channel takes the place of the earlier.
 */
let hearers: Map<string, (...args: unknown[]) => void>;

beforeEach(() => {
  asked = [];
  hearers = new Map();
  localStorage.clear();
});

afterEach(() => {
  vi.unstubAllGlobals();
  // The scripts set these on window themselves, so unstubbing globals doesn't remove them, and one
  // test would see the bridge of the one before.
  for (const name of ['veskarune', '__WEBVIEW_PRELOAD_PATH__', 'lxShellClaim'])
    Reflect.deleteProperty(window, name);
});

/**
 * What the line answers to `isLost`. `beforeEach` leaves it alone, so a test that sets it has to
 * put it back.
 */
let isLost = false;

/**
 * The line has to be in place before the import, since a script may read `lxLine.facts` as soon as
 * it runs.
 */
async function load(script: string, facts: BridgeFacts = {}): Promise<void> {
  vi.stubGlobal('lxLine', {
    facts,
    isLost: () => isLost,
    invoke: async (...call: unknown[]) => {
      asked.push(call);
      return 'answer';
    },
    send: (...call: unknown[]) => asked.push(call),
    on(channel: string, hear: (...args: unknown[]) => void) {
      hearers.set(channel, hear);
      return () => hearers.delete(channel);
    },
  });
  await import(/* @vite-ignore */ `/apps/desktop/bridges/${script}.ts?load=${++loads}`);
}

/**
 * Makes a new Response for each call, because a body can be read only once. Calling this again in
 * the same test replaces the earlier answer.
 */
function answerFetch(body: string, status = 200) {
  const fetched = vi.fn(async (_url: string, _asked: RequestInit) => new Response(body, { status }));
  vi.stubGlobal('fetch', fetched);
  return fetched;
}

test('the main window asks the main process on listed channels, the service on its own, and nobody else', async () => {
  await load('main-window');
  const bridge = window.veskarune;
  expect(await bridge.invoke('fs:exists', '/home/a')).toBe('answer');
  // A channel for the main process is passed on with its arguments unchanged and never touches
  // fetch.
  expect(asked).toEqual([['fs:exists', '/home/a']]);

  const fetched = answerFetch('{"message":"Unauthorized"}', 401);
  // A refusal by the service doesn't reject: its JSON body comes back with `success: false` added.
  expect(await bridge.invoke('auth:me')).toEqual({ message: 'Unauthorized', success: false });
  expect(fetched.mock.calls[0]?.[0]).toBe(`${location.origin}/api/v1/auth/me`);
  // A body that isn't JSON is tolerated too. With an error status only `success: false` is left,
  // with a good one an empty object.
  answerFetch('<html>', 502);
  expect(await bridge.invoke('auth:login', { email: 'a@example.org' })).toEqual({ success: false });
  answerFetch('<html>');
  expect(await bridge.invoke('auth:logout')).toEqual({});

  // 'toString' is here because every plain object inherits it: a lookup that didn't insist on own
  // properties would find something under that name.
  for (const channel of ['ai-device:status', 'local-ws:status', 'toString'])
    await expect(bridge.invoke(channel as 'fs:exists', '')).rejects.toThrow(`Unknown IPC channel: ${channel}`);
  // Unlike `invoke`, which rejects, this throws at once, so the call is wrapped in a function.
  expect(() => bridge.onMenuEvent('private-mode:changed', () => {})).toThrow(
    'IPC receive not allowed on channel: private-mode:changed',
  );
  // Still only fs:exists: neither the calls to the service nor the refused ones reached the main
  // process.
  expect(asked).toHaveLength(1);
});

test('a save carries the revision, and a refused one comes back with the status and the current revision', async () => {
  localStorage.setItem(TOKEN_KEY, 'secret');
  await load('main-window');
  const fetched = answerFetch('{"message":"This file has changed","revision":"b2"}', 409);
  // The last argument is the revision the edit was based on, 'a1'; the service answers that it now
  // holds 'b2'.
  const answer = await window.veskarune.writeFile('team/Plan #1.html', '<p>', 'a1');
  expect(answer).toEqual({
    success: false,
    status: 409,
    error: 'This file has changed',
    message: 'This file has changed',
    revision: 'b2',
  });
  const [url, sent] = fetched.mock.calls[0]!;
  // Each part of the path is encoded but the slash stays. Left as it is, the '#' would begin a
  // fragment and cut the address short.
  expect(url).toBe(`${location.origin}/api/v1/files/team/Plan%20%231.html`);
  expect(JSON.parse(sent.body as string)).toEqual({ content: '<p>', revision: 'a1' });
  expect(sent.headers).toMatchObject({ Authorization: 'Bearer secret' });
});

test('the streamed reply of a provider reaches its four hearers until they unsubscribe', async () => {
  await load('main-window');
  const heard: unknown[] = [];
  const stop = window.veskarune.onAIStream({
    onChunk: (text) => heard.push(text),
    onProgress: (progress) => heard.push(progress),
    onEnd: (end) => heard.push(end),
    onError: (message) => heard.push(message),
  });
  hearers.get('ai:stream-chunk')?.('Once');
  hearers.get('ai:stream-progress')?.(42);
  hearers.get('ai:stream-progress')?.({ tokens: 50 });
  hearers.get('ai:stream-progress')?.('many');
  hearers.get('ai:stream-end')?.();
  hearers.get('ai:stream-error')?.('No key');
  // A bare 42 is wrapped as { tokens: 42 }, an object passes as it is, and the string 'many' is
  // dropped. An end arrives with no arguments and is reported as confirmed.
  expect(heard).toEqual(['Once', { tokens: 42 }, { tokens: 50 }, { confirmed: true }, 'No key']);
  stop();
  // The one function returned has to take off all four hearers.
  expect(hearers.size).toBe(0);
});

test('capabilities go to the web origin only, once in each page load', async () => {
  // Neither a foreign web origin nor, in the next load, a missing one may lead to a claim.
  await load('cloud-view', { webOrigin: 'https://elsewhere.example' });
  expect(window.lxShellClaim).toBeUndefined();
  await load('cloud-view', {});
  expect(window.lxShellClaim).toBeUndefined();

  // Each pass runs the script anew, as a reload would. Within one pass the first claim gets the
  // shell and the second gets null.
  for (const _ of ['first load', 'after a reload']) {
    await load('cloud-view', { webOrigin: location.origin, platform: 'linux' });
    const shell = window.lxShellClaim?.();
    expect(shell?.platform).toEqual({ version: 1, capabilities: [], os: 'linux' });
    expect(shell?.localWorkspace.isLocalContext).toBe(false);
    expect(shell?.build).toBeUndefined();
    expect(window.lxShellClaim?.()).toBeNull();
  }
});

test('the token lies sealed in the storage, where another page of the same address finds it', async () => {
  // The script replaces these methods on the prototype. The originals are kept to see what really
  // lies in the storage, past the sealing, and to put them back afterwards even if the test fails.
  const { getItem, setItem } = Storage.prototype;
  onTestFinished(() => void Object.assign(Storage.prototype, { getItem, setItem }));
  const stored = () => getItem.call(localStorage, TOKEN_KEY);
  // Left by an earlier version.
  setItem.call(localStorage, TOKEN_KEY, 'secret');
  const facts = { webOrigin: location.origin, tokenKey: '07'.repeat(32) };
  await load('cloud-view', facts);
  // Loading alone seals a token that was lying there in plain text; nobody has to write it again.
  // Reading it the usual way still gives the plain token.
  expect(stored()).toMatch(/^sealed:[\da-f]+$/);
  expect(localStorage.getItem(TOKEN_KEY)).toBe('secret');
  const before = stored();
  // 600 characters, with one outside ASCII in each repeat, so the text runs over many 64-byte
  // cipher blocks and its byte length differs from its character length.
  localStorage.setItem(TOKEN_KEY, 'sécret'.repeat(100));
  localStorage.setItem('other', 'as it is');
  expect([localStorage.getItem(TOKEN_KEY), getItem.call(localStorage, 'other')]).toEqual([
    'sécret'.repeat(100),
    'as it is',
  ]);
  setItem.call(localStorage, TOKEN_KEY, before!);
  // Puts the original methods back before the next load; otherwise the script with the other key
  // would wrap the methods of the first.
  Object.assign(Storage.prototype, { getItem, setItem });
  await load('cloud-view', { ...facts, tokenKey: '08'.repeat(32) });
  // What was sealed under another key reads as no token at all, not as garbled text or an error.
  expect(localStorage.getItem(TOKEN_KEY)).toBeNull();
});

test('once the program has ended, a tab asks on without its token', async () => {
  const { getItem, setItem } = Storage.prototype;
  const { setRequestHeader } = XMLHttpRequest.prototype;
  // Undoes what outlasts the test: the flag, and the methods the script may have changed on shared
  // prototypes.
  onTestFinished(() => {
    isLost = false;
    Object.assign(Storage.prototype, { getItem, setItem });
    Object.assign(XMLHttpRequest.prototype, { setRequestHeader });
  });
  const sent: (string | null)[] = [];
  vi.stubGlobal('fetch', async (input: RequestInfo, init?: RequestInit) => {
    sent.push(new Request(input, init).headers.get('authorization'));
    return new Response();
  });
  await load('cloud-view', { webOrigin: location.origin, tokenKey: '07'.repeat(32) });
  const ask = (address: string) =>
    window.fetch(address, { method: 'POST', body: 'words', headers: { Authorization: 'Bearer secret' } });
  await ask('/api/v1/files');
  isLost = true;
  await ask('/api/v1/files');
  await ask('https://elsewhere.example/');
  // The flag is asked at each call, not once at load. After the loss only the request to the
  // page's own origin loses its header; the one to another origin keeps it.
  expect(sent).toEqual(['Bearer secret', null, 'Bearer secret']);
});

test('the cipher is that of RFC 8439', () => {
  const key = Uint8Array.from({ length: 32 }, (_, at) => at);
  const words =
    "Ladies and Gentlemen of the class of '99: If I could offer you only one tip for the future, sunscreen would be it.";
  const nonce = Uint8Array.fromHex('000000000000004a00000000');
  // The block counter starts at 1, as in the RFC's example. The text fills one 64-byte block and
  // part of a second, so the step to the next block is checked as well.
  expect(chacha20(new TextEncoder().encode(words), key, nonce, 1).toHex()).toBe(
    '6e2e359a2568f98041ba0728dd0d6981e97e7aec1d4360c20a27afccfd9fae0bf91b65c5524733ab8f593dabcd62b3571639d624e65152ab8f530c359f0861d807ca0dbf500d6a6156a38e088a22b65e52bc514d16ccf806818ce91ab77937365af90bbf74a35be6b40b8eedf2785e42874d',
  );
});

test('the local view finds a token, and keeps one that is there', async () => {
  await load('local-view');
  // The storage was cleared before the test, so this value can only come from the script. The
  // second load must not write over 'mine'.
  expect(localStorage.getItem(TOKEN_KEY)).toBe('desk-presence');
  localStorage.setItem(TOKEN_KEY, 'mine');
  await load('local-view');
  expect(localStorage.getItem(TOKEN_KEY)).toBe('mine');

  const shell = window.lxShellClaim?.();
  expect(shell?.localWorkspace.isLocalContext).toBe(true);
  expect(shell?.auth).toBeUndefined();
  shell?.build?.booted();
  await shell?.localWorkspace.privateShare.status('~local/a.html');
  // Also shows the form of the messages: booted goes out with no arguments, and the bare key is
  // wrapped in an object.
  expect(asked).toEqual([['web-build:booted'], ['private-share:status', { key: '~local/a.html' }]]);
});

test('a streamed device request hears its own chunks, also those before the answer, and none after the end', async () => {
  await load('local-view');
  const device = window.lxShellClaim?.()?.aiDevice;
  const chunks: unknown[] = [];
  // Not awaited yet, so that the chunks below arrive while the request is still open.
  const answer = device?.request('/chat/send', {}, { stream: true, requestId: 'a' }, (chunk) =>
    chunks.push(chunk),
  );
  // Found right after the call, so the request must start listening before it waits for anything;
  // otherwise early chunks would be lost.
  const push = hearers.get('ai-device:chunk');
  push?.('a', 'one');
  push?.('b', 'of another request');
  push?.('a', null);
  await answer;
  // The chunk for 'b' is left out by its request id, while the closing null is handed on like any
  // other chunk.
  expect(chunks).toEqual(['one', null]);
  expect(hearers.has('ai-device:chunk')).toBe(false);
});
