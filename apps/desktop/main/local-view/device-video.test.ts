/*
 * Asks through a device object that answers as it is told and keeps the ids of its requests, to
 * see which answers count as the model's words and whether an abort reaches its request.
 */
import { expect, test } from 'vitest';
import type { DeviceAnswer } from '#shared/device-ai/device-states.ts';
import { askDeviceVideo, type DeviceAiRequests } from './device-video.ts';

test('the model’s words come back, anything else is nothing, and an abort ends that one request', async () => {
  const running = new Set<string>();
  const device = (answer: () => Promise<DeviceAnswer>): DeviceAiRequests => ({
    async request(_owner, _path, body, { requestId }) {
      expect(body).toEqual({ task: 'narrate' });
      running.add(requestId);
      return answer();
    },
    abort: (_owner, requestId) => void running.delete(requestId),
  });
  const ask = (answer: () => Promise<DeviceAnswer>, signal = new AbortController().signal) =>
    askDeviceVideo(device(answer), '/video/script', 'narrate', signal);

  expect(await ask(async () => ({ status: 200, body: '{"raw":"Once"}' }))).toBe('Once');
  expect(await ask(async () => ({ status: 200, body: '{"raw":7}' }))).toBeNull();
  expect(await ask(async () => ({ status: 200 }))).toBeNull();
  // The body could be used here; the status alone makes it null.
  expect(await ask(async () => ({ status: 503, body: '{"raw":"Once"}' }))).toBeNull();

  // The requests above were never aborted, so their ids are still in the set and would spoil the
  // count.
  running.clear();
  const stop = new AbortController();
  await ask(async () => {
    // Stops while the request is running, when its id is already in the set.
    stop.abort();
    return { status: 499 };
  }, stop.signal);
  expect(running.size).toBe(0);
});
