/*
 * Reads replies into blocks or whole documents, and puts single blocks into small pages. Both
 * tables use toMatchObject, so a row names only the fields that matter to it.
 */
import { expect, test } from 'vitest';
import { applyPatchBlocks } from './apply-patch.ts';
import { CLOSE, MID, OPEN, parsePatchReply } from './patch-reply.ts';

/** "|" ends a line; "S", "M" and "C" alone on one are the markers. */
const reply = (text: string) =>
  text
    .split('|')
    .map((line) => ({ S: OPEN, M: MID, C: CLOSE })[line] ?? line)
    .join('\n');

// An empty replacement works because the line feed that ends the divider may also begin the
// closing marker. With two dividers the first one counts, which leaves the other in the
// replacement, and the reply is refused.
test.each([
  [
    'Here:|S|a|M|b|C|and|S|c|M|C',
    {
      kind: 'patch',
      blocks: [
        { search: 'a', replace: 'b' },
        { search: 'c', replace: '' },
      ],
    },
  ],
  ['```html|<!DOCTYPE html><p>x|```', { kind: 'document', html: '<!DOCTYPE html><p>x' }],
  ['```html|<html>x</html>|```|It is blue now.', { kind: 'document', html: '<html>x</html>' }],
  [' ', { reason: 'empty reply' }],
  ['<htm', { reason: 'no SEARCH/REPLACE block' }],
  ['S', { reason: 'block 1: nothing after SEARCH' }],
  ['S|a|M|b|C|S|c', { reason: 'block 2: no ======= divider' }],
  ['S|a|M|b', { reason: 'block 1: no >>>>>>> REPLACE' }],
  ['S|a|M|b|M|c|C', { reason: 'block 1: a second ======= divider in its replacement' }],
])('reads %j', (text, read) => {
  expect(parsePatchReply(reply(text))).toMatchObject(read);
});

// "aa" stands in "aaa" at 0 and at 1, as overlapping hits count. "$&" must arrive as written, not
// as the text it replaces.
test.each([
  ['one\r\ntwo', 'two', { ok: true, html: 'one\n$&', loose: 0 }],
  ['  a\n    b\nc', 'a\nb\n', { ok: true, html: '$&\nc', loose: 1 }],
  ['aaa', 'aa', { failures: [{ reason: 'ambiguous', matches: 2 }] }],
  ['a', 'b', { failures: [{ reason: 'not-found' }] }],
  ['a b', ' ', { failures: [{ reason: 'empty-search', matches: 0 }] }],
])('in %j, %j is replaced only where it stands once', (page, search, result) => {
  expect(applyPatchBlocks(page, [{ search, replace: '$&' }])).toMatchObject(result);
});
