/*
 * Types one text after another into a `TextWriting`, saves each, and records which writes ask to
 * keep a version.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { TextWriting } from './text-writing.ts';

afterEach(() => vi.unstubAllGlobals());

// “x” drops the line “a” and is flagged. The empty text drops more, but by then there is nothing
// left to compare with.
test.each([
  ['what only adds to a text keeps nothing', ['a\nb\nc', 'a\nb\nnew\nc', 'first\na\nb\nnew\nc'], []],
  [
    'the first save that takes words away keeps what was there, and no later one',
    ['a\nb', 'a\nb c', 'x', ''],
    ['x'],
  ],
])('%s', async (_what, [first, ...typed], expected) => {
  const kept: string[] = [];
  const writeFile = async (_path: string, text: string, _revision: unknown, keepsVersion: boolean) => {
    if (keepsVersion) kept.push(text);
    return { success: true, revision: text };
  };
  vi.stubGlobal('window', { veskarune: { writeFile }, dispatchEvent: () => true });
  const writing = new TextWriting('ws/list.txt', { text: first!, revision: '' });
  for (const text of typed) {
    writing.type(text);
    // Awaited, so that each text gets a write of its own.
    expect(await writing.save()).toBe(true);
  }
  expect(kept).toEqual(expected);
});
