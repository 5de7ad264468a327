import { expect, test } from 'vitest';
import * as Y from 'yjs';
import { SHARED_TEXT } from '#shared/service/sync-events.ts';
import { keptLetters, knownLetters } from './known-letters.ts';

test('of words that read alike, the very same letters are known again', () => {
  const text = new Y.Doc().getText(SHARED_TEXT);
  text.insert(0, 'so is it');
  text.insert(8, ' so');
  const before = text.toString();
  const letters = knownLetters(text)!;
  text.insert(0, 'so ');
  text.delete(3, 1);
  text.insert(3, 's');
  text.delete(6, 2);
  const kept = keptLetters(letters, text);
  expect(text.toString()).toBe('so so  it so');
  expect(kept).toEqual([
    { was: 1, is: 4, length: 2 },
    { was: 5, is: 6, length: 6 },
  ]);
  for (const { was, is, length } of kept)
    expect(text.toString().slice(is, is + length)).toBe(before.slice(was, was + length));
});
