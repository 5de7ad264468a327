import { afterEach, expect, test, vi } from 'vitest';
import { formatBytes, probeFile } from './probe-file.ts';

afterEach(() => void vi.unstubAllGlobals());

test.each([
  [0, '0 B'],
  [1023, '1023 B'],
  [1024, '1 KB'],
  [1536, '1.5 KB'],
  [10752, '11 KB'],
  [1048576, '1 MB'],
  [2048 * 1024 ** 4, '2048 TB'],
  [undefined, '—'],
])('%s bytes are written %s', (count, text) => {
  expect(formatBytes(count)).toBe(text);
});

test.each<[Record<string, string>, number | null]>([
  [{ 'x-file-size': '12', 'content-length': '7' }, 12],
  [{ 'content-length': '7' }, 7],
  [{ 'x-file-size': 'abc' }, null],
  [{}, null],
])('%j gives the size %s', async (headers, sizeBytes) => {
  vi.stubGlobal('fetch', async () => new Response(null, { headers }));
  expect(await probeFile('ws/a b.zip')).toMatchObject({ sizeBytes, ok: true, status: 200 });
});

test('a line that is down is an answer, too', async () => {
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('offline')));
  expect(await probeFile('ws/a.zip')).toEqual({ sizeBytes: null, contentType: null, ok: false, status: 0 });
});
