/*
 * Two writers hand in whole pages, and the tests look at what stands in the shared text once both
 * have heard of each other. What is written between two calls of `exchange` is written without
 * knowing of the other's; what comes after one answers what has just arrived. Only the clock is
 * faked, and most tests let five seconds pass before the first change, so that the starting text
 * is older than what is typed. Nearly all of them also compare what each writer sees with the
 * shared text, since a right result in one window alone would not do.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { twoWriters } from '../test-two-writers.ts';

/**
 * The words under test go into the paragraph with the id 2. They may also close it and open
 * another one at their end, and the page still has matching tags.
 */
const page = (line: string) =>
  `<main data-lumivex-ele-id="m"><p data-lumivex-ele-id="1">Rent</p>\n<p data-lumivex-ele-id="2">${line}</p></main>`;

// Where both set a number, either may stand in front, so the patterns take both orders. With one
// number taken away, or only the words beside it changed, a single one must be left.
test.each([
  ['a price', 'It costs 12 € now', 'It costs 14 € now', 'It costs 15 € now', /^It costs (14 15|15 14) € now$/],
  ['other digits of it', '120 €', '130 €', '125 €', /^(130 125|125 130) €$/],
  ['a price that one makes shorter', '125 €', '135 €', '12 €', /^(135 12|12 135) €$/],
  ['a price that one takes away', 'At 12 €', 'At 14 €', 'At  €', /^At 14 €$/],
  ['a time', 'At 10:00 we', 'At 11:00 we', 'At 10:30 we', /^At (11:00 10:30|10:30 11:00) we$/],
  ['a sum with its cents', '1,200.50', '1,300.50', '1,200.75', /^(1,300.50 1,200.75|1,200.75 1,300.50)$/],
  ['a room', 'In A4 now', 'In A5 now', 'In A6 now', /^In (A5 A6|A6 A5) now$/],
  ['a price and the words beside it', '12 € now', '14 € now', '12 € today', /^14 € today$/],
])(
  'two change %s at the same moment: nobody reads a number that neither has set',
  (_, before, one, other, end) => {
    vi.useFakeTimers({ toFake: ['Date'] });
    onTestFinished(() => void vi.useRealTimers());
    // The same change is made in one go and in up to three steps, as a number that grows key by
    // key must stay whole too.
    for (const keys of [1, 2, 3]) {
      const { shared, shown, write, exchange } = twoWriters(page(before));
      vi.advanceTimersByTime(5000);
      // With three keys "At 11:00 we" becomes "At 1 we", "At 11 we" and then the whole line. "14"
      // has no more digits than two keys, so it comes at once.
      const typed = (next: string) => {
        // Without a digit, as in the price that is taken away, nothing matches: `same` and
        // `number` stay empty and only the finished line is written.
        const [same = ''] = /^.*?(?=\d)/.exec(next) ?? [];
        const [, number = ''] = /^\D*([\d.,:]*)/.exec(next)!;
        // Over what was selected, one key after the other.
        const begun = Array.from(
          { length: keys - 1 },
          (_, at) => same + number.slice(0, at + 1) + next.slice(same.length + number.length),
        );
        return [...(number.length > keys ? begun : []), next];
      };
      // Both write before anything is exchanged, so neither can make way for the other.
      for (const next of typed(one)) write(0, page(next));
      for (const next of typed(other)) write(1, page(next));
      exchange();
      const [, line] = /"2">([^<]*)/.exec(shared())!;
      expect(line).toMatch(end);
      expect(shown).toEqual([shared(), shared()]);
    }
  },
);

test('who types a number where a colleague is typing another one has their own beside it', () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const { shared, shown, write, exchange } = twoWriters(page('It costs 1200 € now'));
  vi.advanceTimersByTime(5000);
  // Taking "200" away changes a part of "1200", so a whole new "1" is put in. To the colleague
  // this is a digit that has only just come.
  write(0, page('It costs 1 € now'));
  exchange();
  // He had chosen what stood there, and types on over it.
  write(1, page('It costs 15 € now'));
  // The first writer goes on in their own "1" with a "4", while the other's "15" and a space went
  // in front of it: "15 14".
  write(0, page('It costs 14 € now'));
  exchange();
  expect(/"2">([^<]*)/.exec(shared())![1]).toBe('It costs 15 14 € now');
  expect(shown).toEqual([shared(), shared()]);
});

// These splices insert nothing, so they stay as they are. Were they made whole, "13" would stand
// beside "123".
test.each([
  ['a digit', 'It costs 13 € now'],
  ['all but one', 'It costs 3 € now'],
])('who takes %s away of a number that a colleague has just typed leaves the rest of it, once', (_, next) => {
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const { shared, shown, write, exchange } = twoWriters(page('It costs 12 € now'));
  vi.advanceTimersByTime(5000);
  write(0, page('It costs 123 € now'));
  exchange();
  write(1, page(next));
  exchange();
  expect(shared()).toBe(page(next));
  expect(shown).toEqual([shared(), shared()]);
});

// A splice that only inserts letters without a digit sets no other number, and so "10:30" is not
// written a second time.
test.each([
  ['a word in front of', 'We meet a10:30 now'],
  ['“am” behind', 'We meet 10:30a now'],
])('who begins %s a number that a colleague has just typed finds that there once', (_, next) => {
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const { shared, shown, write, exchange } = twoWriters(page('We meet now'));
  vi.advanceTimersByTime(5000);
  write(0, page('We meet 10:30 now'));
  exchange();
  write(1, page(next));
  exchange();
  expect([shared(), ...shown]).toEqual([page(next), page(next), page(next)]);
});

// "12" does make a number of "12apples", but what the colleague typed of it has no digit. So the
// splice stays as it is, and "apples" is not repeated.
test('who types a number in front of a word that a colleague has just typed finds that there once', () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const { shared, shown, write, exchange } = twoWriters(page('We need'));
  vi.advanceTimersByTime(5000);
  write(0, page('We need apples'));
  exchange();
  write(1, page('We need 12apples'));
  exchange();
  expect([shared(), ...shown]).toEqual(Array(3).fill(page('We need 12apples')));
});

test('a number that a colleague is typing at the beginning of a new line stays whole beside another one', () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const line = (id: number, words: string) => `<p data-lumivex-ele-id="${id}">${words}</p>`;
  const { shared, write, exchange } = twoWriters(line(1, 'So many now'));
  // The number stands right behind the tag of the new paragraph, with no word before it to hold on
  // to.
  const parted = (words: string) => line(1, 'So many') + line(2, `${words} now`);
  write(0, parted(''));
  for (const words of ['1', '12']) {
    write(0, parted(words));
    exchange();
  }
  // The "12" that has arrived is left to its writer, who makes it "123" meanwhile; "14" goes in
  // front.
  write(1, parted('14'));
  write(0, parted('123'));
  exchange();
  expect(shared()).toBe(parted('14 123'));
});

test('who goes on with a number in a line that a colleague has just moved has it there once', () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  // The lengths of the words, 4 and 38, serve as ids, which keeps them apart from the 1 and 2 of
  // the page.
  const [line, longer] = ['12 €', 'What the house by the north wall costs'].map(
    (words) => `<p data-lumivex-ele-id="${words.length}">${words}</p>`,
  );
  const { shared, shown, write, exchange } = twoWriters(page(`So</p>${longer}${line}<p>and so on`));
  vi.advanceTimersByTime(5000);
  write(0, page(`So</p>${line}${longer}<p>and so on`));
  exchange();
  // This starts from the page as the second writer sees it after the move. The digits have just
  // come from a colleague, yet nobody is typing them, so "120 12" would be wrong.
  write(1, shown[1]!.replace('12', '120'));
  exchange();
  expect(shared()).toBe(page(`So</p>${line!.replace('12', '120')}${longer}<p>and so on`));
});

// Nobody types these numbers, so the "7" is no colleague's choice to be kept: "9" replaces it
// instead of giving "9 7". The bold total has a tag and a sign between its cell and the number,
// which must not hide the formula.
test.each([
  ['total of a table', '<table><tbody><tr><td data-lx-grid-formula="=2+1">#</td></tr></tbody></table>'],
  ['bold total', '<table><tbody><tr><td data-lx-grid-formula="=2+1"><b>€ #</b></td></tr></tbody></table>'],
  ['page in the contents', '<p>Scope <span data-lx-field="page-of">#</span></p>'],
  ['label of a chart', '<svg><text x="4">#</text></svg>'],
])('the %s that a colleague’s window has just written gives way to the one of now', (_, part) => {
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const of = (number: string) => page(`It says</p>${part.replace('#', number)}<p>so`);
  const { shared, shown, write, exchange } = twoWriters(of('3'));
  vi.advanceTimersByTime(5000);
  write(0, of('7'));
  exchange();
  write(1, of('9'));
  exchange();
  expect([shared(), ...shown]).toEqual([of('9'), of('9'), of('9')]);
});

test('who changes a number in a line that a colleague has just deleted has the line back with the new one alone', () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const { shared, shown, write, exchange } = twoWriters(page('It costs 12 € now'));
  vi.advanceTimersByTime(5000);
  const without = page('').replace(/<p data-lumivex-ele-id="2">.*?<\/p>/, '');
  write(1, without);
  exchange();
  // The first writer has heard of the deletion, but hands in a page that still has the line. It
  // must not return as "12" and "120" side by side.
  write(0, page('It costs 120 € now'));
  exchange();
  expect([shared(), ...shown]).toEqual(Array(3).fill(page('It costs 120 € now')));
});
