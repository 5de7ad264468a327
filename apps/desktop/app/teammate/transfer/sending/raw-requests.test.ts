/*
 * Checks how fetchBytes puts a file together from answers that end early, and that a refusal
 * reaches the caller with its status. Each case replaces the global fetch with a queue of prepared
 * answers and notes the Range header of each request.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { fetchBytes } from './raw-requests.ts';

afterEach(() => void vi.unstubAllGlobals());

/** An answer that ends early after these bytes. */
function broken(text: string, status = 200, length = 10): Response {
  const body = new ReadableStream({
    // The queue holds one chunk by default, so pull fails the stream only after the text has been
    // read; an error in start would discard those bytes.
    start: (controller) => controller.enqueue(new TextEncoder().encode(text)),
    pull: (controller) => controller.error(new TypeError('terminated')),
  });
  return new Response(body, { status, headers: { 'Content-Length': `${length}` } });
}

test('a download that breaks off goes on where it was, and begins anew where it can’t', async () => {
  const rest = new Response('56789', { status: 206, headers: { 'Content-Length': '5' } });
  const whole = new Response('0123456789', { headers: { 'Content-Length': '10' } });
  // First 3 bytes, then 2 of the remaining 7, then the last 5. In the second case the answer to
  // the range is a whole file with status 200, so the 3 bytes already held must not be kept in
  // front of it.
  for (const answers of [
    [broken('012'), broken('34', 206, 7), rest],
    [broken('012'), whole],
  ]) {
    const asked: (string | undefined)[] = [];
    vi.stubGlobal('fetch', async (_: string, { headers }: { headers: Record<string, string> }) => {
      asked.push(headers.Range);
      return answers.shift();
    });
    expect(new TextDecoder().decode(await fetchBytes('/x'))).toBe('0123456789');
    expect(asked.slice(0, 2)).toEqual([undefined, 'bytes=3-']);
  }
  vi.stubGlobal('fetch', async () => new Response('{}', { status: 404 }));
  await expect(fetchBytes('/x')).rejects.toMatchObject({ status: 404 });
});
