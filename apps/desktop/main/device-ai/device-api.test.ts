/*
 * Checks both ways to the workspace's API against mocks: a `fetch` in place of the hosted service
 * and a `handle` in place of the workspace on this computer. The first test runs through one api
 * in a fixed order, since each answer queued with `mockResolvedValueOnce` serves the next request
 * and the person is signed out near the end. The second takes a table of paths and checks that
 * refused ones never reach `handle`.
 */
import { expect, test, vi } from 'vitest';
import { createDeviceApi, createLocalDeviceApi } from './device-api.ts';

test('steps at the service go in the person’s name, and a refusal tells why', async () => {
  let credential: string | null = 'token';
  const send = vi.fn<typeof fetch>(async () => Response.json({ ok: 1 }));
  const { post } = createDeviceApi({
    fetch: send,
    credential: () => credential,
    apiOrigin: 'https://service',
    client: 'desktop/1',
  });
  expect(await post('/files/a', { content: 'x' })).toEqual({ ok: 1 });
  const [address, request] = send.mock.calls[0]!;
  expect([address, request?.body]).toEqual(['https://service/api/v1/files/a', '{"content":"x"}']);
  expect(request?.headers).toMatchObject({
    Authorization: 'Bearer token',
    'X-LX-Private': '1',
    'X-LX-Client': 'desktop/1',
  });

  const message = 'a'.repeat(500);
  send.mockResolvedValueOnce(Response.json({ error: 'Conflict', message }, { status: 409 }));
  await expect(post('/files/a')).rejects.toMatchObject({
    status: 409,
    code: 'Conflict',
    reason: message.slice(0, 200),
  });
  // The body is no JSON, so the code falls back to 'http'.
  send.mockResolvedValueOnce(new Response('oops', { status: 500 }));
  await expect(post('/files/a')).rejects.toThrow('device api 500 http');
  credential = null;
  // Nobody is signed in by now, yet the answer is 400 and not 401: the path is checked before the
  // credential.
  for (const path of ['files', '/files/../chat', '/files/%2e%2E/chat'])
    await expect(post(path)).rejects.toThrow('400 bad_path');
  await expect(post('/files/a')).rejects.toThrow('401 signed_out');
  // The success, the 409 and the 500. Bad paths and the missing credential sent nothing.
  expect(send).toHaveBeenCalledTimes(3);
});

test.each([
  ['/files/~local%2Fa%20b.html', 200],
  ['/chat/device/begin', 200],
  ['/ai/page-edit-inline/device/begin', 200],
  ['/files/harbour%2Fa.html', 403],
  ['/files/%E0%A4%A', 403],
  ['/ai/page-edit-inline', 403],
])('in the workspace on this computer, %s answers %d', async (path, status) => {
  const handle = vi.fn(async () => ({ status: 200, headers: {}, body: 'null' }));
  const { post } = createLocalDeviceApi(() => ({ handle }), 'http://app');
  const asked = post(path, { a: 1 });
  if (status === 200) {
    expect(await asked).toBeNull();
    expect(handle).toHaveBeenCalledWith(expect.objectContaining({ method: 'POST', origin: 'device' }));
  } else {
    await expect(asked).rejects.toMatchObject({ status, code: 'private_mode' });
    expect(handle).not.toHaveBeenCalled();
  }
});
