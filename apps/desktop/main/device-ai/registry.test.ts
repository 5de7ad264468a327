/*
 * Checks how the registry pairs requests with tasks and when it forgets them. One handler streams
 * a piece and answers 200 without a body, which keeps its request open until the window goes. The
 * second test sends malformed requests, which are rejected rather than answered with a status.
 */
import { expect, test } from 'vitest';
import { DeviceRegistry } from './registry.ts';

const PATH = '/ai/doc-tools/define';
const options = (requestId: string, stream = false) => ({ requestId, stream });

test('a request finds its task, ends when its window goes, and is answered once', async () => {
  const registry = new DeviceRegistry();
  const heard: unknown[] = [];
  const hear = (...chunk: unknown[]) => heard.push(chunk);
  expect(await registry.request(1, PATH, {}, options('request-1'), hear)).toMatchObject({ status: 503 });
  const off = registry.register(PATH, async (_body, { signal, chunk }) => {
    chunk('data: 1\n\n');
    // Sent after the abort, so it must not turn up in `heard`.
    signal.addEventListener('abort', () => chunk('late'));
    return { status: 200 };
  });
  expect(await registry.request(1, PATH, {}, options('request-1', true), hear)).toEqual({ status: 200 });
  // The first stream hasn't ended, so its id is taken. Window 2 may use the same id, as the key
  // holds the owner too.
  expect(await registry.request(1, PATH, {}, options('request-1', true), hear)).toMatchObject({ status: 409 });
  expect(await registry.request(2, PATH, {}, options('request-1', true), hear)).toEqual({ status: 200 });
  registry.disconnect(1);
  expect(heard).toEqual([
    ['request-1', 'data: 1\n\n'],
    ['request-1', 'data: 1\n\n'],
  ]);
  // The disconnect has freed the id.
  expect(await registry.request(1, PATH, {}, options('request-1', true), hear)).toEqual({ status: 200 });
  off();
  expect(await registry.request(1, PATH, {}, options('request-2'), hear)).toMatchObject({ status: 503 });
});

test.each([
  ['/ai/none', {}, options('request-1'), 'Invalid device path'],
  [PATH, {}, null, 'Invalid device options'],
  [PATH, {}, options('a b'), 'Invalid device request id/options'],
  [PATH, [], options('request-1'), 'Invalid device body'],
  [PATH, { text: 'é'.repeat(9 * 2 ** 20) }, options('request-1'), 'Device body too large'],
])('a malformed request is refused: %s', async (path, body, wrong, message) => {
  // No task is registered, yet these reject instead of answering 503: the check comes before the
  // search. The long text has 9 * 2 ** 20 characters but 18 MiB in UTF-8, as 'é' takes two bytes.
  const registry = new DeviceRegistry();
  await expect(registry.request(1, path, body, wrong as never, () => {})).rejects.toThrow(message);
});
