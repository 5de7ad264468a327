/*
 * Plays short exchanges between two writers on one line of text and checks which words remain when
 * one of them brings back what was written over. Each step is one whole-line write by writer 0 or
 * 1, then an exchange, and the results are compared only after the last step.
 */
import { expect, test, vi } from 'vitest';
import { twoWriters } from '../test-two-writers.ts';

const line = (words: string) => `<p data-lumivex-ele-id="1">${words}</p>`;

// Ben has written some of the line. Ada writes over all of it, Ben goes on, and Ada takes hers back: her page has all that she had seen.
test.each([
  [
    'his word has stayed',
    'Nothing at allways',
    'Gone allways',
    '',
    'Nothing at all allways',
    'Nothing at allways',
  ],
  ['he has put it back', 'Nothing fox', 'Gone', 'Gone fox', 'Nothing fox fox', 'Nothing fox'],
  [
    'another word of his is there again',
    'Nothing the fox',
    'Gone',
    'Gone fox and the hen',
    'Nothing the fox fox and the hen',
    'Nothing the fox and the hen',
  ],
  ['he writes one that begins alike', 'Nothing in', 'Gone', 'Gone into it', 'Nothing in into it', null],
  ['it was not his', 'Nothing', 'Gone', 'Gone Nothing', 'Nothing Nothing', null],
])('what was written over comes back without what stands there: %s', (_, his, hers, then, back, left) => {
  const { write, exchange, shared, shown } = twoWriters(line('Nothing'));
  // An empty `then` falls back to her line, so that step changes no words.
  for (const [who, words] of [
    [0, his],
    [1, hers],
    [0, then || hers],
    [1, back],
  ] as const) {
    write(who, line(words));
    exchange();
  }
  // The shared text and both pages must agree. A null `left` expects `back` untouched: `Nothing
  // Nothing` keeps both words, while `Nothing fox fox` loses one `fox`.
  expect([shared(), ...shown]).toEqual(Array(3).fill(line(left ?? back)));
});

test('a short word comes back beside one that begins with it', () => {
  const { write, exchange, shared } = twoWriters(line('a cat'));
  // `and` begins with the `a` that comes back, but nobody made it by writing on behind that `a`,
  // so `a` must stay.
  for (const [who, words] of [
    [1, 'dog'],
    [0, 'dog and more'],
    [1, 'a cat and more'],
  ] as const) {
    write(who, line(words));
    exchange();
  }
  expect(shared()).toBe(line('a cat and more'));
});

test.each([
  [
    'begins like its neighbour',
    'of her nothing no into cats was',
    'of her nothing then nothing was',
    'of her nothing no into cats was',
  ],
  ['is written anew elsewhere', 'now there into', 'now there now', 'now there into into'],
])('what a colleague wrote long ago comes back whole, also a word that %s', (_, his, hers, back) => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const { write, exchange, shared, shown } = twoWriters(line('x'));
  const steps: [0 | 1, string][] = [
    [0, his],
    [1, hers],
    [1, back],
  ];
  // Goes in before her last write: `now there now` becomes `now there now into`, and her `now
  // there into into` must keep both.
  if (back !== his) steps.splice(2, 0, [0, `${hers} into`]);
  for (const [who, words] of steps) {
    write(who, line(words));
    exchange();
    vi.advanceTimersByTime(4000);
  }
  // Restored before the assertion, so that a failing one leaves no fake clock to later tests.
  vi.useRealTimers();
  expect([shared(), ...shown]).toEqual(Array(3).fill(line(back)));
});

test('a cell of a sheet has the very value that somebody gives it', () => {
  const sheet = (value: string) =>
    `<section data-lx-sheet-tab=""><table data-lx-grid=""><tbody><tr><td data-lumivex-ele-id="1">${value}</td></tr></tbody></table></section>`;
  const { write, exchange, shared } = twoWriters(sheet('Nothing'));
  // The same steps as the `Nothing fox` row of the first table, where the second `fox` goes; in a
  // cell it stays.
  for (const [who, value] of [
    [0, 'Nothing fox'],
    [1, 'Gone'],
    [0, 'Gone fox'],
    [1, 'Nothing fox fox'],
  ] as const) {
    write(who, sheet(value));
    exchange();
  }
  expect(shared()).toContain('>Nothing fox fox<');
});
