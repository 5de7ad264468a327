import { expect, test } from 'vitest';
import { mergeTyping } from './merge-typing.ts';

const long = (page: string) => page.replace(/<p (\w+)/g, '<p data-lumivex-ele-id="$1"');

/** Lines that read alike, as in a list of things to do, with other words for some. */
function lines(count: number, changed: Record<number, string> = {}): string {
  return long(Array.from({ length: count }, (_, at) => `<p l${at}>${changed[at] ?? 'to do'}</p>`).join(''));
}

test.each<[what: string, count: number, theirs: Record<number, string>]>([
  ['empties it', 6, { 3: '<br>' }],
  ['takes a word from it', 6, { 3: 'to' }],
  ['empties it in a long text', 40, { 3: '<br>', 30: 'done' }],
])('a word stays in its line when somebody %s, though the next line reads the same', (_, count, theirs) => {
  const merged = mergeTyping(lines(count), lines(count, { 3: 'to mine do' }), lines(count, theirs), true);
  const before = merged!.split('mine');
  expect(before).toHaveLength(2);
  expect(before[0]!.match(/<p [^>]*>/g)!.at(-1)).toBe(long('<p l3>'));
});

test('an empty line in which one writes stays one line, when somebody deletes the line above and writes the same here', () => {
  const [base, mine] = [lines(4, { 2: '<br>' }), lines(4, { 2: 'mine' })];
  const theirs = lines(4).replace(long('<p l1>to do</p>'), '');
  const merged = mergeTyping(base, mine, theirs, true)!;
  expect(merged.match(/<p /g)).toHaveLength(3);
  expect(merged).toContain(long('<p l2>mine to do</p>'));
});
