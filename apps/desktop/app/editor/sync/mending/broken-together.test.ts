/*
 * Has two writers change one page before either hears of the other, lets the changes meet in
 * exchange, and looks at the shared text that is left. Small helpers build the markup, with an id
 * in its tags, so that each writer can hand over a whole page as it stands after their change.
 */
import { expect, test } from 'vitest';
import { twoWriters } from '../test-two-writers.ts';

const id = (name: string) => ` data-lumivex-ele-id="${name}"`;

/** What the author has left open, or closed once too often, stands in the first and the last line. */
const page = (old: string, tag: string) =>
  `<main${id('m')}><p${id('1')}>old ${old}text</p>\n<${tag}${id('2')}>a title</${tag}>\n<p${id('3')}>more ${old}text</p></main>`;

test.each(['', '</i>', '<b>', `<em${id('1')}>again</em>`])(
  'a heading that two people change at once is one, also where the author has written "%s"',
  (old) => {
    // Whole pages are compared, so a heading opened as h3 and closed as h1, or two headings side
    // by side, would equal neither.
    const { people, shared, exchange } = twoWriters(page(old, 'h2'));
    people[0].updateContent(page(old, 'h3'));
    people[1].updateContent(page(old, 'h1'));
    exchange();
    expect([page(old, 'h3'), page(old, 'h1')]).toContain(shared());
  },
);

const table = (rows: string[]) => {
  const written = rows.map((row) => {
    // Each character is one cell and its name. A digit is its text as well, and a letter stands
    // for an empty cell: "12a3" has 1, 2, an empty one named a, and 3.
    const cells = [...row].map((cell) => `<td${id(cell)}>${cell.replace(/\D/, '')}</td>`);
    // The row is named after its first cell, so "456" and "45b6" are the same row.
    return `<tr${id(`row ${row[0]}`)}>${cells.join('')}</tr>`;
  });
  return `<table${id('t')}><tbody>${written.join('\n')}</tbody></table>`;
};

test('a cell that somebody puts into a row while another deletes that goes with it', () => {
  const { people, shared, exchange } = twoWriters(table(['123', '456', '789']));
  people[0].updateContent(table(['12a3', '45b6', '78c9']));
  people[1].updateContent(table(['123', '789']));
  exchange();
  expect(shared()).toBe(table(['12a3', '78c9']));
});

const line = (name: string, words: string) => `<p${id(name)}>${words}</p>`;

test.each([
  ['writes between them', line('a', 'alpha') + line('n', 'new') + line('b', 'delta'), 'alpha new delta'],
  ['writes on in the first', line('a', 'alpha new') + line('b', 'delta'), 'alpha new delta'],
  ['writes at the start of the second', line('a', 'alpha') + line('b', 'new delta'), 'alpha new delta'],
])('two paragraphs are joined while somebody %s: each word stays one', (_, written, words) => {
  const { shared, shown, write, exchange } = twoWriters(line('a', 'alpha') + line('b', 'delta'));
  write(0, line('a', 'alphadelta'));
  write(1, written);
  exchange();
  expect(
    shared()
      .replace(/<[^>]*>/g, ' ')
      .trim()
      .replace(/ +/g, ' '),
  ).toBe(words);
  expect(shown).toEqual([shared(), shared()]);
});

test('a word stays one when somebody takes bold off a part of it, and another off all of it', () => {
  const { shared, write, exchange } = twoWriters(line('a', 'so '));
  write(0, line('a', `so <b${id('b')}>unbelievable</b>`));
  exchange();
  write(0, line('a', `so <b${id('b')}>un</b>believable`));
  write(1, line('a', 'so unbelievable'));
  exchange();
  // Here tags go without a space in their place, as they may stand inside the word. What is still
  // bold at the end is left open.
  expect(shared().replace(/<[^>]*>/g, '')).toBe('so unbelievable');
});
