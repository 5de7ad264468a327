/*
 * Feeds one answer to readEventFrames in chunks of several sizes and expects the same events and
 * result each time.
 */
import { expect, test } from 'vitest';
import { readEventFrames } from './event-frames.ts';

test('events come one by one, also when they are cut anywhere, and the result last', async () => {
  // The last record has no empty line behind it, so it is read only when the stream ends.
  const text = 'data: {"phase":"drawing","alt":"é"}\n\nnoise\ndata: {broken\n\ndata: {"done":true,"png":"x"}';
  const bytes = new TextEncoder().encode(text);
  // At size 1 the two bytes of "é" arrive apart.
  for (const size of [1, 7, 1000]) {
    const events: unknown[] = [];
    const body = new ReadableStream<Uint8Array>({
      start(stream) {
        for (let at = 0; at < bytes.length; at += size) stream.enqueue(bytes.slice(at, at + size));
        stream.close();
      },
    });
    expect(await readEventFrames(body, (event) => events.push(event), '[test]')).toEqual({
      done: true,
      png: 'x',
    });
    expect(events).toEqual([{ phase: 'drawing', alt: 'é' }]);
  }
});
