/*
 * Finds the moves between an old and a new page and puts them into the old one with withSplices,
 * then compares the result with the page that is wanted. Both pages are built from the same
 * marked-up strings, so a move has to carry its element over letter by letter.
 */
import { expect, test } from 'vitest';
import { withSplices } from '../text/with-splices.ts';
import { movesBetween } from './moved-elements.ts';

const paragraph = (id: string, words: string) => `<p data-lumivex-ele-id="${id}">${words}</p>`;

test.each(['\n', '\n    ', '\n\n    '])(
  'a paragraph dragged behind a bare word stands behind it, after %j',
  (gap) => {
    // Only the paragraph itself is taken out, so both gaps around it stay and meet in the moved
    // page.
    const page = `<main>${gap}${paragraph('1', 'one')}${gap}word${gap}${paragraph('2', 'two')}\n</main>`;
    const moved = page.replace(paragraph('1', 'one'), '').replace('word', `word${paragraph('1', 'one')}`);
    expect(withSplices(page, movesBetween(page, moved))).toBe(moved);
  },
);

test('of two lines of bare words, none is put in anew where a paragraph between them goes behind both', () => {
  const page = (...lines: string[]) => `<main>\n${lines.join('\n')}\n</main>`;
  const [one, two] = ['1', '2'].map((id) => paragraph(id, `words ${id}`)) as [string, string];
  const moves = movesBetween(page('first', one, 'second', two), page('first', 'second', one, two));
  // Moves run from the end of the page to its start, so the insertion behind "second" comes before
  // the removal, whose insert is empty.
  expect(moves.map(({ insert }) => insert)).toEqual([one, '']);
});

test('a paragraph is moved from behind one that has no end tag', () => {
  const [one, two, three] = ['1', '2', '3'].map((id) => paragraph(id, `words ${id}`));
  const page = `<main><section>\n${one!.replace('</p>', '')}\n${two}\n${three}\n</section></main>`;
  const moved = page.replace(`\n${two}`, '').replace('</section>', `${two}</section>`);
  const moves = movesBetween(page, moved);
  expect(moves).toHaveLength(2);
  // White space is left out of the comparison because the moved paragraph leaves its line break
  // behind.
  expect(withSplices(page, moves).replace(/\s/g, '')).toBe(moved.replace(/\s/g, ''));
});

test('links get another order, and the same sign between each two, at once', () => {
  const link = (name: string) => `<a data-lumivex-ele-id="${name}">${name}</a>`;
  const page = (inner: string) => `<nav data-lumivex-ele-id="n">${inner}</nav>`;
  const before = page(['home', 'about', 'contact'].map(link).join(''));
  const moves = movesBetween(before, page(['about', 'home', 'contact'].map(link).join(' | ')));
  // The " | " signs are no moves, so they are missing here.
  expect(withSplices(before, moves)).toBe(page(['about', 'home', 'contact'].map(link).join('')));
});

test('a sheet of any length can be sorted the other way round', () => {
  const rows = Array.from({ length: 20_000 }, (_, r) => `<tr data-lumivex-ele-id="r${r}"><td>${r}</td></tr>`);
  const sheet = (some: string[]) => `<tbody data-lumivex-ele-id="t">${some.join('')}</tbody>`;
  const [page, sorted] = [sheet(rows), sheet(rows.toReversed())];
  // No two rows keep their order.
  expect(withSplices(page, movesBetween(page, sorted)) === sorted).toBe(true);
});
