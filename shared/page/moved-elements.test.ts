import { expect, test } from 'vitest';
import { withSplices } from '../text/with-splices.ts';
import { movesBetween, withMovesOfBoth } from './moved-elements.ts';

const paragraph = (id: string, words: string) => `<p data-lumivex-ele-id="${id}">${words}</p>`;

test.each(['\n', '\n    ', '\n\n    '])(
  'a paragraph dragged behind a bare word stands behind it, after %j',
  (gap) => {
    const page = `<main>${gap}${paragraph('1', 'one')}${gap}word${gap}${paragraph('2', 'two')}\n</main>`;
    const moved = page.replace(paragraph('1', 'one'), '').replace('word', `word${paragraph('1', 'one')}`);
    expect(withSplices(page, movesBetween(page, moved))).toBe(moved);
  },
);

test('a paragraph is moved from behind one that has no end tag', () => {
  const [one, two, three] = ['1', '2', '3'].map((id) => paragraph(id, `words ${id}`));
  const page = `<main><section>\n${one!.replace('</p>', '')}\n${two}\n${three}\n</section></main>`;
  const moved = page.replace(`\n${two}`, '').replace('</section>', `${two}</section>`);
  const moves = movesBetween(page, moved);
  expect(moves).toHaveLength(2);
  expect(withSplices(page, moves).replace(/\s/g, '')).toBe(moved.replace(/\s/g, ''));
});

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
    const [, one] = withMovesOfBoth(page(picture, was), page(picture, mine), page('', theirs));
    expect(one).toBe(page('', both));
  },
);

test('links get another order, and the same sign between each two, at once', () => {
  const link = (name: string) => `<a data-lumivex-ele-id="${name}">${name}</a>`;
  const page = (inner: string) => `<nav data-lumivex-ele-id="n">${inner}</nav>`;
  const before = page(['home', 'about', 'contact'].map(link).join(''));
  const moves = movesBetween(before, page(['about', 'home', 'contact'].map(link).join(' | ')));
  expect(withSplices(before, moves)).toBe(page(['about', 'home', 'contact'].map(link).join('')));
});

test('a point that somebody takes to a new list goes there with what is being written in it', () => {
  const list = (id: string, points: string) => `<ul data-lumivex-ele-id="${id}">${points}</ul>`;
  const point = (words: string) => `<li data-lumivex-ele-id="p">${words}</li>`;
  const page = (old: string, behind = '') => `${list('old', old)}${paragraph('1', 'one')}${behind}`;
  const texts = [page(point('fox')), page(point('foxes')), page('', list('new', point('fox')))] as const;
  expect(withMovesOfBoth(...texts)).toEqual([page('', point('fox')), page('', point('foxes')), texts[2]]);
});

test('a sheet of any length can be sorted the other way round', () => {
  const rows = Array.from({ length: 20_000 }, (_, r) => `<tr data-lumivex-ele-id="r${r}"><td>${r}</td></tr>`);
  const sheet = (some: string[]) => `<tbody data-lumivex-ele-id="t">${some.join('')}</tbody>`;
  const [page, sorted] = [sheet(rows), sheet(rows.toReversed())];
  expect(withSplices(page, movesBetween(page, sorted)) === sorted).toBe(true);
});
