/*
 * Each case puts two copies of one tab behind each other, applies the splices that should join
 * them, and compares the whole text. The last test runs the same join on copies of 2000 lines and
 * limits the time spent.
 */
import { expect, test } from 'vitest';
import { withSplices } from '#shared/text/with-splices.ts';
import { workedMs } from '../../../../../../scripts/worked-ms.ts';
import { joinMovedTwice } from './moved-twice.ts';

const line = (id: string, words: string) => `<p data-lumivex-ele-id="${id}">${words}</p>`;
const tab = (...lines: string[]) => `<section data-lumivex-ele-id="tab">${lines.join('\n')}</section>`;

// Upper case is what this person has written.
test.each([
  [
    [line('a', 'one'), line('b', 'two three')],
    [line('a', 'onetwo&nbsp; NEW three')],
    [line('a', 'one'), line('b', 'two NEW three')],
  ],
  [
    [line('a', 'onetwo three')],
    [line('a', 'one'), line('b', 'two NEW three')],
    [line('a', 'onetwo NEW three')],
  ],
  [
    [line('a', 'one'), line('b', 'two')],
    [line('a', 'onetwo'), line('c', 'new')],
    [line('a', 'one'), line('b', 'two')],
  ],
  // Short words stand elsewhere, too, and within others.
  [
    [line('a', 'a man'), line('b', 'has a A hat')],
    [line('a', 'a manhas a A B A hat')],
    [line('a', 'a man'), line('b', 'has a A B A hat')],
  ],
  // They say other things.
  [[line('a', 'one')], [line('b', 'two'), line('c', 'three')], null],
])(
  'of a tab that two have moved at once, and one of them had joined its lines, one is left',
  (first, second, left) => {
    const text = `${tab(...first)}\n${tab(...second)}\n`;
    // Only capitals count as this person's, so the lower-case "new" that the first copy lacks is
    // not put in.
    const isOwn = (at: number) => /[A-Z]/.test(text[at]!);
    const joined = withSplices(
      text,
      joinMovedTwice(text, (id) => id === 'tab', isOwn),
    );
    // Only the second tab goes; the line breaks behind both stay.
    expect(joined).toBe(left ? `${tab(...left)}\n\n` : text);
  },
);

test('that takes no time for a book either, whether its lines are alike or not', () => {
  const lines = (letter: string) =>
    Array.from({ length: 2000 }, (_, at) =>
      line(`${letter}${at}`, Array.from({ length: 40 }, (_, word) => letter + (at * 40 + word)).join(' ')),
    );
  const [first, second, ...rest] = lines('a');
  // Two paragraphs become one here, so the tags of the copies differ and they have to be compared
  // word by word.
  const joined = tab(first!.replace('</p>', '') + second!.slice(second!.indexOf('>') + 1), ...rest);
  const began = workedMs();
  expect(
    joinMovedTwice(
      joined + tab(...lines('a')),
      () => true,
      () => false,
    ),
  ).toHaveLength(1);
  // No word is alike, so each costs a search through all 468,890 letters of the first copy. The
  // budget of 2e8 is used up at the 427th word, and both stay.
  expect(
    joinMovedTwice(
      joined + tab('', ...lines('b')),
      (id) => id === 'tab',
      () => false,
    ),
  ).toEqual([]);
  expect(workedMs() - began).toBeLessThan(10_000);
});
