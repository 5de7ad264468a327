/*
 * Runs the steps to one file without any screen: states made by the functions of find-state go
 * into `findView`, and the view that comes out is checked. The sample rows are told apart by one
 * tag each, and their refs are single letters, so a joined string such as "de" names a whole list
 * of tiles. The later tests cover which question wins, how a candidate becomes a row, and the
 * caption under a tile.
 */
import { expect, test } from 'vitest';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import type { FindHelpQuestion } from '#shared/asks/results/find-help.ts';
import { candidateFindRow } from './candidate-row.ts';
import { answer, FIND_START, notThese, unanswer, undoNotThese } from './find-state.ts';
import { engineQuestion, findView } from './find-view.ts';
import { tileCaption } from './tile-caption.ts';

const NOW = Date.parse('2026-06-15T12:00:00Z');
const about = { ask: 'ann', now: NOW };

/** Photos "a", "b" and so on, each with what it shows. */
const photos = (...tags: string[]): FindRow[] =>
  tags.map((tag, at) => ({
    ref: 'abcdefghij'[at]!,
    name: `IMG_${2000 + at}.jpg`,
    kind: 'image',
    look: { tags: [tag] },
  }));
/**
 * By letter: a, b and c are the beach, d and e the city, f, g and h the dog.
 */
const ROWS = photos('beach', 'beach', 'beach', 'city', 'city', 'dog', 'dog', 'dog');
const refs = (rows: readonly FindRow[] | undefined) => rows?.map(({ ref }) => ref).join('');

test('a question parts the pictures; its answers narrow them, and can be taken back', () => {
  const first = findView(ROWS, undefined, FIND_START, about)!;
  expect(first).toMatchObject({ question: { facet: 'scene' }, fit: 8, exhausted: false });
  const city = first.question!.options.find(({ id }) => id === 'city')!;
  const answered = answer(FIND_START, first.question!, city);
  const second = findView(ROWS, undefined, answered, about)!;
  // The city leaves d and e. Two are fewer than the three it takes to ask again, so there is no
  // question, and `only` stays unset because there are still two tiles.
  expect([refs(second.tiles), second.question, second.fit, second.only]).toEqual(['de', null, 2, undefined]);

  const setAside = notThese(answered, ['d']);
  expect(findView(ROWS, undefined, setAside, about)).toMatchObject({ fit: 1, only: true, skipped: 1 });
  expect(findView(ROWS, undefined, notThese(setAside, ['e']), about)).toMatchObject({
    tiles: [],
    exhausted: true,
  });
  // Both steps have to be taken back: the set-aside file alone would keep the question away, and
  // so would the answer. With neither left, the view equals the first one in full.
  expect(findView(ROWS, undefined, undoNotThese(unanswer(setAside, 0)), about)).toEqual(first);
  // The next ones come in for those on the screen.
  expect(refs(findView(ROWS, undefined, notThese(FIND_START, [...'abcdef']), about)?.tiles)).toBe('gh');
});

/**
 * Each string is at once the id, the label and, letter by letter, the refs of an option. No row
 * has the ref x, so it stands for a file that isn't at hand.
 */
const engine = (...options: string[]): FindHelpQuestion => ({
  facet: 'whose',
  source: 'engine',
  refs: ['x', 'b'],
  options: options.map((given) => ({ id: given, label: given, refs: [...given] })),
});

// The last column is the facet of the question that is expected. In the third case the option "x"
// loses its only ref and drops out; one option can't part anything, so the question derived from
// the rows takes its place.
test.each([
  ['the search wants no question', ROWS, null, {}, null],
  ['the search asks one of its own', ROWS, engine('ab', 'cx', 'x'), {}, 'whose'],
  ['its question parts nothing here', ROWS, engine('ab', 'x'), {}, 'scene'],
  ['the thing isn’t there', ROWS, undefined, { absent: true }, null],
  ['the ask names a kind that no row is of', ROWS, undefined, { ask: 'video of ann' }, null],
  ['there is little to choose from', ROWS.slice(0, 2), undefined, {}, null],
])('when %s', (_when, rows, help, more, facet) => {
  // No view at all and a view without a question both count as null here.
  expect(findView(rows, help, FIND_START, { ...about, ...more })?.question?.facet ?? null).toBe(facet);
});

// Refs that no row has are dropped first, then the options left with none: "cx" shrinks to c, and
// "x" goes altogether.
test('of the search’s own question, only what is at hand is shown', () => {
  expect(engineQuestion(engine('ab', 'cx', 'x'), ROWS)).toMatchObject({
    refs: ['b'],
    options: [{ refs: ['a', 'b'] }, { refs: ['c'] }],
  });
});

test('what an offer says of a picture can be asked about', () => {
  const row = candidateFindRow({
    ref: 'a',
    name: 'a.jpg',
    sizeBytes: 5,
    why: [
      { k: 'shows', labels: ['a beach', 'The sea'] },
      { k: 'shows', labels: ['anchor'] },
      { k: 'people', n: 2 },
      { k: 'name', terms: [] },
    ],
  });
  // Labels of both reasons are gathered in their order, without the leading article. A count of
  // two people becomes two entries.
  expect(row.look).toEqual({ tags: ['beach', 'sea', 'anchor'], people: ['', ''] });
  expect(row.why?.at(-1)).toEqual({ k: 'name', terms: [] });
  expect(row).not.toHaveProperty('sizeBytes');
  expect(candidateFindRow({ ref: 'a', name: 'a.txt' })).not.toHaveProperty('look');
});

test.each([
  ['IMG_2041.heic', { name: 'IMG_2041.heic', when: 'May 2024' }],
  ['Team on the beach.jpg', { name: 'Team on the beach' }],
  ['Plan v1.2', { name: 'Plan v1' }],
])('the caption of %s', (name, caption) => {
  // The two dates lie in different years, so "May 2024" shows that the time of taking goes before
  // that of the last change.
  const look = { takenAt: '2024-05-03T10:00:00Z' };
  expect(tileCaption({ ref: 'a', name, look, modifiedAt: '2025-01-03' }, 'en')).toEqual(caption);
});
