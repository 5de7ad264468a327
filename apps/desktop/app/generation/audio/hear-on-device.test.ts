/*
 * Checks how samples are packed for the speech request, and how the route's answer becomes either
 * words or a reason. `fetch` is stubbed, so no engine has to run, and the stub is taken away after
 * each test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { hearOnDeviceDetailed, toPcm16Base64 } from './hear-on-device.ts';

afterEach(() => vi.unstubAllGlobals());

test('samples become signed 16 bit numbers, low byte first; what is too loud is clipped', () => {
  const bytes = Buffer.from(toPcm16Base64(Float32Array.of(0, 1, -1, 0.5, -0.5, 3, -3)), 'base64');
  const numbers = Array.from({ length: 7 }, (_, i) => bytes.readInt16LE(i * 2));
  // 0.5 × 32767 is 16383.5, which is cut to 16383, while -0.5 × 32768 is exactly -16384.
  expect(numbers).toEqual([0, 32_767, -32_768, 16_383, -16_384, 32_767, -32_768]);
});

test.each([
  [200, { text: 'hello', lang: 'en' }, { text: 'hello', lang: 'en' }],
  [200, {}, { text: '', lang: null }],
  [200, { error: 'no_audio' }, { error: 'no_audio' }],
  [200, { error: 'crashed' }, { error: 'failed' }],
  [503, {}, { error: 'unavailable' }],
  [500, {}, { error: 'failed' }],
])('an answer of %s with %j', async (status, body, hearing) => {
  vi.stubGlobal('fetch', async () => Response.json(body, { status }));
  expect(await hearOnDeviceDetailed(new Float32Array(4), null)).toEqual(hearing);
});
