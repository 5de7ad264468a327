/*
 * Plays short stories in which a line is cut and then written elsewhere on the page. Pages are
 * built as plain strings, and a person acts by writing a whole new page: first one without the
 * line, then one that has it in its new place. `exchange` passes the messages on, and the result
 * is compared with the page that is expected. Where Ben writes too, the point at which he does so,
 * before the cut, between cut and paste or while cut off, is what the story is about.
 */
import { expect, test } from 'vitest';
import { meet, type Person } from './test-people.ts';

const line = (id: string, words: string, tag = 'p') => `<${tag} data-lumivex-ele-id="${id}">${words}</${tag}>`;
const page = (lines: readonly string[]) => `<section data-lumivex-ele-id="t">${lines.join('')}</section>`;
const [above, below] = [line('a', 'above'), line('b', 'below')];

// Nobody else writes in the line that Ada cuts and pastes: the page says what she has made of it, and nothing else.
test.each<[what: string, cut: string, pages: string[][]]>([
  ['with words typed behind it at once', 'apple pie', [[above, below, line('x', 'apple pie too')]]],
  ['in another look', '<b>apple</b> pie', [[above, below, line('x', 'apple pie', 'h2')]]],
  ['into another line, with words typed at once', 'apple pie', [[above, line('b', 'below apple pie too')]]],
  ['into another line, in another look', '<b>apple</b> pie', [[above, line('b', 'below apple pie')]]],
  [
    'as a new line, and words that begin alike follow elsewhere',
    'apple pie',
    [
      [above, below, line('n', 'apple pie')],
      [line('a', 'above and'), below, line('n', 'apple pie')],
    ],
  ],
  ['nowhere, and words that begin alike are typed', 'apple pie', [[line('a', 'above applause'), below]]],
])('a line that is cut and pasted %s', (_, cut, pages) => {
  // Alone, and with somebody beside her: the outcome has to be the same.
  for (const names of [['ada'], ['ada', 'ben']]) {
    const { people, exchange, shared } = meet(names, page([above, line('x', cut), below]));
    const [ada, ben] = people as [Person, Person?];
    // He changes a word and takes that back, so the page says the same as before although another
    // person has written in it.
    ben?.write(ben.page.replace('above', 'above it'));
    ben?.write(ben.page.replace('above it', 'above'));
    exchange();
    // Cut and paste go out without an exchange between them, so Ben hears of both at once.
    ada.write(page([above, below]));
    for (const next of pages) ada.write(page(next));
    exchange();
    // With several pages, the last one counts, as it holds whatever was typed after the paste.
    for (const text of [ada.page, shared()]) expect(text).toBe(page(pages.at(-1)!));
  }
});

test('a list that is cut with the line before it leaves no empty one behind', () => {
  const list = `<ul data-lumivex-ele-id="u">${line('i', 'point', 'li')}</ul>`;
  const chapter = `${line('p', 'pier')}${list}`;
  const { people, exchange, shared } = meet(['ada', 'ben'], page([above, below, chapter]));
  const [ada] = people as [Person];
  ada.write(page([above, below]));
  ada.write(page([above, chapter, below]));
  exchange();
  expect(shared()).toBe(page([above, chapter, below]));
});

test('what others write in a point that is carried stands among its own words, and not behind the points below it', () => {
  // The points below stand inside the carried one, behind its own words, so words added at its end
  // could land behind "sub".
  const points = `<ul data-lumivex-ele-id="u">${line('s', 'sub', 'li')}</ul>`;
  const point = (words: string) => line('i', words + points, 'li');
  const list = (...rows: string[]) => `<ul data-lumivex-ele-id="l">${rows.join('')}</ul>`;
  const [first, last] = [line('f', 'first', 'li'), line('z', 'last', 'li')];
  const { people, exchange, shared } = meet(['ada', 'ben'], page([list(point('pier'), first, last)]));
  const [ada, ben] = people as [Person, Person];
  ben.write(ben.page.replace('pier', 'pier one'));
  ada.write(page([list(first, last)]));
  exchange();
  // What has come back of the point by now, up to its first tag. It is empty if nothing has, and
  // the paste below then says "pier" alone.
  const back = /<li data-lumivex-ele-id="i">(.*?)</.exec(ada.page)?.[1] ?? '';
  // Ada pastes without having heard of "two", which has to find its way into the line at its new
  // place.
  ben.write(ben.page.replace(' one', ' one two'));
  ada.write(page([list(first, last, point(`pier ${back.trim()}`))]));
  exchange();
  // How many spaces stand between the words doesn't matter here.
  expect(shared().replace(/ {2}/g, ' ')).toBe(page([list(first, last, point('pier one two'))]));
});

test.each([
  ['pier', 'pier one'],
  ['', 'one'],
])('what others write in a point below the one that is carried stays there: "%s", "%s"', (said, both) => {
  const points = (words: string) => `<ul data-lumivex-ele-id="u">${line('s', words, 'li')}</ul>`;
  const list = (...rows: string[]) => `<ul data-lumivex-ele-id="l">${rows.join('')}</ul>`;
  const [first, point] = [line('f', 'first', 'li'), line('i', said + points('sub'), 'li')];
  const { people, exchange, shared } = meet(['ada', 'ben'], page([list(point, first)]));
  const [ada, ben] = people as [Person, Person];
  // The words are sought along with the list behind them, as an empty `said` would match at the
  // very start of the page.
  ben.write(ben.page.replace(said + points('sub'), both + points('sub more')));
  ada.write(page([list(first)]));
  exchange();
  ada.write(page([list(first, point)]));
  exchange();
  // Tags become bars, and bars side by side count as one: "<li>pier one<ul>" gives "|", "pier",
  // "one", "|". So it still shows which words are parted by a tag, but not by how many or which.
  const wordsOf = (html: string) => html.replace(/<[^<>]*>/g, '|').match(/[^|\s]+|\|+/g);
  expect(wordsOf(shared())).toEqual(wordsOf(page([list(first, line('i', both + points('sub more'), 'li'))])));
});

test.each([
  ['and taken back', [[above, line('x', 'apple pie'), below]], [above, line('x', 'apple pie too'), below]],
  [
    'taken back, and pasted as well',
    [
      [above, line('x', 'apple pie'), below],
      [above, line('x', 'apple pie'), below, line('n', 'apple pie')],
    ],
    [above, line('x', 'apple pie too'), below, line('n', 'apple pie')],
  ],
  ['and pasted', [[above, below, line('x', 'apple pie')]], [above, below, line('x', 'apple pie too')]],
])(
  'what somebody adds without a connection to a line that is cut meanwhile %s stands in that line',
  (_, pages, both) => {
    const { people, exchange, cutOff, comeBack, shared } = meet(
      ['ada', 'ben'],
      page([above, line('x', 'apple pie'), below]),
    );
    const [ada, ben] = people as [Person, Person];
    cutOff(ben);
    ben.write(ben.page.replace('pie', 'pie too'));
    // The cut comes first in every story, and each step reaches the others before the next, while
    // Ben hears of none until he comes back.
    for (const next of [[above, below], ...pages]) {
      ada.write(page(next));
      exchange();
    }
    comeBack(ben);
    exchange();
    for (const text of [ada.page, ben.page, shared()]) expect(text).toBe(page(both));
  },
);
