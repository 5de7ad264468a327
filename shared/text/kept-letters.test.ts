/*
 * Checks that kept letters survive a change of spelling: runs found in one markup must, once
 * keptRespelled has moved them, cut the same text out of both spelled versions, with "brown" still
 * among them.
 */
import { expect, test } from 'vitest';
import { keptRespelled } from './kept-letters.ts';

test('letters are known again where a browser has put a point beside the one that it stood in', () => {
  const spelled = ['<li>a</li><li>brown</li>', '<li>a</li><li>so brown</li>'] as const;
  const kept = [
    { was: 0, is: 0, length: 9 },
    { was: 9, is: 12, length: 15 },
  ];
  const known = keptRespelled(kept, ['<li>a<li>brown</li></li>', '<li>a<li>so brown</li></li>'], spelled);
  for (const { was, is, length } of known)
    expect(spelled[1].slice(is, is + length)).toBe(spelled[0].slice(was, was + length));
  expect(known.map(({ was, length }) => spelled[0].slice(was, was + length)).join('')).toContain('brown');
});
