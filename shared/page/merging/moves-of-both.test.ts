/*
 * Gives withMovesOfBoth small pages as strings, where one person has moved an element and the
 * other has written words. The element has to turn up at its new place with those words kept.
 */
import { expect, test } from 'vitest';
import { withMovesOfBoth } from './moves-of-both.ts';

const paragraph = (id: string, words: string) => `<p data-lumivex-ele-id="${id}">${words}</p>`;

test.each([
  ['in front of it', 'one two', 'new one two', 'on|e two', 'new on|e two'],
  ['behind it', 'one two', 'one two new', 'on|e two', 'on|e two new'],
  ['right there', 'one two', 'one new two', 'one |two', 'one |new two'],
])(
  'a picture dragged between words stays between them while somebody writes %s',
  (_, was, mine, theirs, both) => {
    const picture = '<img data-lumivex-ele-id="i">';
    const page = (figure: string, words: string) =>
      `<figure data-lumivex-ele-id="f">${figure}</figure>${paragraph('1', words.replace('|', picture))}`;
    // Theirs has an empty figure and the picture at the bar. Only the second page that comes back
    // is compared, as it joins that move with the words of mine.
    const [, one] = withMovesOfBoth([page(picture, was), page(picture, mine), page('', theirs)]);
    expect(one).toBe(page('', both));
  },
);

test('a point that somebody takes to a new list goes there with what is being written in it', () => {
  const list = (id: string, points: string) => `<ul data-lumivex-ele-id="${id}">${points}</ul>`;
  const point = (words: string) => `<li data-lumivex-ele-id="p">${words}</li>`;
  const page = (old: string, behind = '') => `${list('old', old)}${paragraph('1', 'one')}${behind}`;
  const texts = [page(point('fox')), page(point('foxes')), page('', list('new', point('fox')))] as const;
  // The point stands without a list around it in the first two, since the new list itself isn't
  // carried over.
  expect(withMovesOfBoth([...texts])).toEqual([page('', point('fox')), page('', point('foxes')), texts[2]]);
});
