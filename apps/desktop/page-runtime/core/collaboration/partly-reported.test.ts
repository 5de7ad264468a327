/*
 * Checks how innerPartlyReported puts an element's content together when the shell took in only
 * some of the reports. Each table row gives the ids taken and pending, then the content expected
 * and whether it is certain.
 */
import { expect, test } from 'vitest';
import { innerPartlyReported } from './partly-reported.ts';

/** Blocks as `a:one b:two`: the id, and the words in it. */
const html = (line: string) =>
  line.replace(/(\w+):(\S*) ?/g, (_all, id, words) => `<p data-lumivex-ele-id="${id}">${words}</p>`);

test.each<[string, string, string, string[], string[], string, boolean]>([
  ['only what was taken in', 'a:1 b:1', 'a:2 b:2', ['a'], ['b'], 'a:2 b:1', true],
  ['a block that came', 'a:1 b:1', 'a:1 n:new b:2', ['n'], ['b'], 'a:1 n:new b:1', true],
  ['one that came first', 'a:1', 'n:new a:2', ['n'], ['a'], 'n:new a:1', true],
  ['a block that went', 'a:1 b:1', 'b:2', ['a'], ['b'], 'b:1', true],
  ['something unknown', 'a:1', 'a:2', ['x'], ['a'], 'a:1', false],
])('the shell holds %s', (_what, before, after, taken, pending, inner, exact) => {
  expect(innerPartlyReported(html(before), html(after), taken, pending)).toEqual({ inner: html(inner), exact });
});

test('of two changes in one block, one of them taken in, nothing is certain', () => {
  const list = (one: string, two: string) =>
    `<ul data-lumivex-ele-id="u"><li data-lumivex-ele-id="a">${one}</li><li data-lumivex-ele-id="b">${two}</li></ul>`;
  // Both items lie inside the one block u, so taking that block over for a would bring the pending
  // b along; the old content is kept and marked as not exact.
  const known = innerPartlyReported(list('1', '1'), list('2', '2'), ['a'], ['b']);
  expect(known).toEqual({ inner: list('1', '1'), exact: false });
});
