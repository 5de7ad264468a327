import { afterEach, expect, test, vi } from 'vitest';
import { createBrowserBridge } from '../host/browser-bridge.ts';
import {
  clearAuthToken,
  getAuthToken,
  hasSessionHint,
  LOGOUT_MARKER,
  loggedOutInThisTab,
  setAuthToken,
} from '../session/auth-token.ts';
import { session } from '../session/session.ts';
import { GUEST_LIMIT_EVENT, INVITATION_REQUIRED_EVENT, SESSION_EXPIRED_EVENT } from '../window-events.ts';
import { apiCall, apiFetch } from './api-client.ts';

/** A service that answers one status after the other; 0 is a lost answer. */
function service(...answers: [status: number, body?: unknown][]): ReturnType<typeof vi.fn<typeof fetch>> {
  const answer = vi.fn<typeof fetch>(async () => {
    const [status, body] = answers.length > 1 ? answers.shift()! : answers[0]!;
    if (status === 0) throw new TypeError('Failed to fetch');
    return new Response(typeof body === 'string' ? body : JSON.stringify(body ?? null), { status });
  });
  vi.stubGlobal('fetch', answer);
  return answer;
}

afterEach(() => {
  vi.unstubAllGlobals();
  clearAuthToken();
});

test.each([
  ['GET', [[0], [503], [200, { a: 1 }]], 3, { a: 1 }],
  ['POST', [[503], [200, '']], 2, null],
  ['POST', [[0], [200]], 1, { status: 0, code: 'NETWORK' }],
  ['GET', [[500], [200]], 1, { status: 500 }],
  ['GET', [[200, '<html>']], 1, { status: 200, code: 'NOT_JSON' }],
  ['GET', [[404, { message: 'Gone.' }]], 1, { status: 404, message: 'Gone.' }],
] as [string, [number, unknown?][], number, object | null][])(
  '%s over %j asks %i times',
  async (method, answers, times, expected) => {
    const asked = service(...answers);
    const result = await apiFetch(method, '/x', undefined, { silent: true }).catch((error: unknown) => error);
    if (result instanceof Error) expect(result).toMatchObject(expected!);
    else expect(result).toEqual(expected);
    expect(asked).toHaveBeenCalledTimes(times);
  },
);

test('a request that takes too long ends with 408, one that the caller aborts with the abort', async () => {
  vi.stubGlobal(
    'fetch',
    (_: string, init: RequestInit) =>
      new Promise((_resolve, reject) => {
        init.signal!.throwIfAborted();
        init.signal!.addEventListener('abort', () => reject(init.signal!.reason));
      }),
  );
  await expect(apiFetch('GET', '/x', undefined, { timeoutMs: 5, silent: true })).rejects.toMatchObject({
    status: 408,
  });
  await expect(apiFetch('GET', '/x', undefined, { signal: AbortSignal.abort() })).rejects.toMatchObject({
    name: 'AbortError',
  });
});

test('a large page has its time on a slow line', async () => {
  vi.stubGlobal('fetch', async (_: string, { signal }: RequestInit) => {
    await new Promise((resolve) => setTimeout(resolve, 60));
    signal!.throwIfAborted();
    return new Response('{}');
  });
  const send = (length: number) => apiFetch('POST', '/x', 'x'.repeat(length), { timeoutMs: 10, silent: true });
  await expect(send(10)).rejects.toMatchObject({ status: 408 });
  await expect(send(60_000)).resolves.toEqual({});
});

test('so has a large answer', async () => {
  const answers =
    (length: number) =>
    async (_: string, { signal }: RequestInit) => {
      const body = new ReadableStream({
        async start(line) {
          signal!.addEventListener('abort', () => line.error(signal!.reason));
          line.enqueue(new TextEncoder().encode(`"${'x'.repeat(length)}`));
          await new Promise((resolve) => setTimeout(resolve, 700));
          if (signal!.aborted) return;
          line.enqueue(new TextEncoder().encode('"'));
          line.close();
        },
      });
      return new Response(body);
    };
  // The first piece may come late on a busy machine.
  const ask = () => apiFetch('POST', '/x', {}, { timeoutMs: 400, silent: true });
  vi.stubGlobal('fetch', answers(10));
  await expect(ask()).rejects.toMatchObject({ status: 408 });
  vi.stubGlobal('fetch', answers(60_000));
  await expect(ask()).resolves.toHaveLength(60_000);
});

test('answers about the whole session become window events', async () => {
  const heard: string[] = [];
  const names = [INVITATION_REQUIRED_EVENT, GUEST_LIMIT_EVENT, SESSION_EXPIRED_EVENT];
  for (const name of names) window.addEventListener(name, () => heard.push(name));
  const ask = async (status: number, body?: unknown): Promise<void> => {
    service([status, body]);
    await expect(apiCall('GET', '/x')).rejects.toMatchObject({ status });
  };
  await ask(403, { message: { code: 'INVITATION_REQUIRED' } });
  await ask(403, { code: 'GUEST_PAGE_LIMIT' });
  await ask(401);
  expect(heard).toEqual([INVITATION_REQUIRED_EVENT, GUEST_LIMIT_EVENT]);
  setAuthToken('secret');
  await ask(401);
  expect(heard).toHaveLength(3);
  // Every trace of the session has run out with it.
  clearAuthToken();
  session.set({ user: { id: 'ada', displayName: 'Ada', email: null }, authChecked: true });
  await ask(401);
  session.set({ user: null, authChecked: true });
  expect(heard).toHaveLength(4);
});

test('a browser keeps the token out of its storage', () => {
  setAuthToken('secret');
  expect(JSON.stringify({ ...localStorage })).not.toContain('secret');
  expect([getAuthToken(), hasSessionHint()]).toEqual(['secret', true]);
  clearAuthToken();
  expect([getAuthToken(), hasSessionHint()]).toEqual([null, false]);
});

test('a tab that signed out stays so until the session hint is back', () => {
  sessionStorage.setItem(LOGOUT_MARKER, '1');
  // biome-ignore lint/suspicious/noDocumentCookie: the service sets this cookie.
  document.cookie = 'lx_session=10';
  expect(loggedOutInThisTab()).toBe(true);
  // biome-ignore lint/suspicious/noDocumentCookie: the service sets this cookie.
  document.cookie = 'lx_session=1';
  expect([loggedOutInThisTab(), sessionStorage.getItem(LOGOUT_MARKER)]).toEqual([false, null]);
});

test('the browser bridge speaks to the file routes and answers refusals', async () => {
  const asked = service([409, { message: 'The file has changed.', revision: 'r2' }]);
  const answer = await createBrowserBridge().writeFile('~local/a b.html', '<p>', 'r1');
  expect(asked.mock.calls[0]![0]).toBe('/api/v1/files/~local/a%20b.html');
  expect(JSON.parse(await (asked.mock.calls[0]![1]!.body as Blob).text())).toEqual({
    content: '<p>',
    revision: 'r1',
  });
  expect(answer).toEqual({
    success: false,
    status: 409,
    error: 'The file has changed.',
    message: 'The file has changed.',
    revision: 'r2',
  });
});
