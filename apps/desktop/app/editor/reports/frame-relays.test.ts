import { expect, test, vi } from 'vitest';
import { INSERT_BLOCK_RESULT_EVENT } from '../../core/window-events.ts';
import type { SendToFrame } from '../frame/frame-target.ts';
import { relayInsertBlockResult } from './insert-block-result.ts';
import { mirroredObjectKey } from './object-keys.ts';
import { flushEditorWriting, noteTypingFlushed } from './writing-flush.ts';

test.each([
  [
    { requestId: 'r', ok: true },
    { requestId: 'r', ack: { ok: true } },
  ],
  [
    { requestId: 'r', ok: 'true' },
    { requestId: 'r', ack: { ok: false, reason: 'error' } },
  ],
  [
    { requestId: 'r', ok: false, reason: 'no-place' },
    { requestId: 'r', ack: { ok: false, reason: 'no-place' } },
  ],
  [
    { requestId: 'r', ok: false, reason: 'tired' },
    { requestId: 'r', ack: { ok: false, reason: 'error' } },
  ],
  [{ requestId: 1, ok: true }, null],
  [null, null],
])('the answer %j to a block', (payload, detail) => {
  const target = new EventTarget();
  const heard: unknown[] = [];
  target.addEventListener(INSERT_BLOCK_RESULT_EVENT, (event) => heard.push((event as CustomEvent).detail));
  relayInsertBlockResult(payload, target);
  expect(heard).toEqual(detail ? [detail] : []);
});

/** A frame that gets the request of a flush. */
const frame = (take: (request: { id: string }) => void) =>
  ((_: string, request: { id: string }) => take(request)) as unknown as SendToFrame;

test('a save waits for the typing that the frame still holds, but not for long', async () => {
  vi.useFakeTimers();
  await expect(flushEditorWriting(frame(noteTypingFlushed))).resolves.toBe(true);
  let id = '';
  const silent = flushEditorWriting(
    frame((request) => {
      id = request.id;
    }),
  );
  vi.advanceTimersByTime(400);
  noteTypingFlushed({ id });
  await expect(silent).resolves.toBe(false);
  const gone = frame(() => {
    throw new Error('gone');
  });
  await expect(flushEditorWriting(gone)).resolves.toBe(false);
  vi.useRealTimers();
});

/** "C+S+g" is Control, Shift and G. */
const press = (keys: string, tagName = 'BUTTON') => ({
  key: keys.split('+').at(-1) ?? '',
  code: '',
  ctrlKey: keys.includes('C+'),
  metaKey: keys.includes('M+'),
  altKey: keys.includes('A+'),
  shiftKey: keys.includes('S+'),
  target: { tagName } as unknown as EventTarget,
});
const selected = { editing: true, hasSelection: true };

test.each([
  ['C+c', selected, '', 'copy'],
  ['M+c', selected, 'words', null],
  ['C+S+c', selected, '', null],
  ['C+c', { editing: true, hasSelection: false }, '', null],
  ['C+v', { editing: true, hasSelection: false }, '', 'paste'],
  ['C+A+v', selected, '', null],
  ['C+v', { editing: false, hasSelection: true }, '', null],
  ['M+g', selected, '', 'group'],
  ['M+S+G', selected, '', 'ungroup'],
  ['C+g', { editing: true, hasSelection: false }, '', null],
  ['g', selected, '', null],
  ['C+x', selected, '', null],
] as const)('%s with %j and the text %j', (keys, state, text, key) => {
  expect(mirroredObjectKey(press(keys), state, text)).toBe(key);
});

test('a text field of the shell keeps its keys', () => {
  expect(mirroredObjectKey(press('C+v', 'INPUT'), selected)).toBeNull();
});
