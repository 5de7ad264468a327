/*
 * Runs the editor's counting buffer against a fake sender and a timer that never fires, so a batch
 * leaves only when a test calls flush.
 */
import { expect, test, vi } from 'vitest';
import { createCensusBuffer } from './editor-ai-census.ts';

const SHOWN = { feature: 'autocomplete', action: 'shown', kind: 'text', words: 'a secret' };

function bufferThat(signedIn: boolean, ...answers: boolean[]) {
  // Each send takes the next answer; once they run out, the batch counts as done with.
  const send = vi.fn(async () => answers.shift() ?? true);
  return {
    send,
    buffer: createCensusBuffer({ signedIn: () => signedIn, send, setTimer: () => 0, clearTimer() {} }),
  };
}

test('what happened is counted without a word of it, and goes in one batch', async () => {
  const { buffer, send } = bufferThat(true);
  buffer.count(SHOWN);
  buffer.count(SHOWN);
  await buffer.flush(false);
  const counts = [{ feature: 'autocomplete', part: 'text', sub: '', action: 'shown', n: 2 }];
  expect(send).toHaveBeenCalledExactlyOnceWith(JSON.stringify({ counts }), false);
});

test('nothing is counted for somebody who is signed out, and a failed batch is tried again', async () => {
  const out = bufferThat(false);
  out.buffer.count(SHOWN);
  await out.buffer.flush(false);
  // With canSend false, flush clears the waiting rows before it reaches send.
  expect(out.send).not.toHaveBeenCalled();
  expect(out.buffer.pending()).toEqual([]);
  const failing = bufferThat(true, false);
  failing.buffer.count(SHOWN);
  await failing.buffer.flush(false);
  // The refused batch is merged back before flush settles.
  expect(failing.buffer.pending()).toHaveLength(1);
});
