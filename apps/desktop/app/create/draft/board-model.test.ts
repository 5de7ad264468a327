/*
 * Checks the plan board from the first merge to the answer that is sent. The tests share one
 * board, which works because each change returns a new state and leaves the old one alone. Where
 * nothing changes, `toBe` asks for the very same object.
 */
import { expect, test } from 'vitest';
import {
  addSection,
  answerOf,
  type BoardState,
  counts,
  editPage,
  editSection,
  LIMITS,
  mergeDrafted,
  moveSection,
  NO_DRAFT,
} from './board-model.ts';

/**
 * The blank second point is dropped on the way in, so each part ends up with one item and one
 * picture.
 */
const drafted = (path: string, ...headings: string[]) => ({
  path,
  title: path,
  sections: headings.map((heading) => ({ heading, points: ['one', ' '], media: ['a map'] })),
});
/**
 * The empty heading makes no part: "a" has two and "c" one, which gives the three counted at the
 * end.
 */
const board = mergeDrafted(NO_DRAFT, [drafted('a', 'First', 'Second', ''), drafted('c', 'Only')]);
const paths = ({ pages }: BoardState) => pages.map(({ path }) => path);
const headings = ({ pages }: BoardState) => pages[0]!.sections.map(({ heading }) => heading);

test('pages join the board in the order of the plan', () => {
  expect(mergeDrafted(board, [drafted('a'), drafted('c')])).toBe(board);
  // "c" isn't in this plan, so it goes behind the pages that are.
  const more = mergeDrafted(board, [drafted('b'), drafted('a')]);
  expect([paths(more), more.original.map(({ path }) => path)]).toEqual([
    ['b', 'a', 'c'],
    ['b', 'a', 'c'],
  ]);
});

test('a plan that nobody changed is approved, also after a change that was taken back', () => {
  const moved = moveSection(board, 'a', 0, 1);
  expect(headings(moved)).toEqual(['Second', 'First']);
  expect(answerOf(moveSection(moved, 'a', 1, 0))).toEqual({ approve: true });
  expect(moveSection(board, 'a', 0, 7)).toBe(board);
  // An added part without any text leaves the answer as it was.
  expect(answerOf(addSection(board, 'a', 0).state)).toEqual({ approve: true });
});

test('the answer holds the pages that changed, and nothing empty', () => {
  // After -1 means before the first part.
  const { state, key } = addSection(board, 'a', -1, 'New');
  const changed = editPage(editSection(state, 'a', key!, { content: 'x'.repeat(999) }), 'a', { note: ' ' });
  const answer = answerOf(changed);
  expect(answer).toMatchObject({
    pages: [{ path: 'a', sections: [{ heading: 'New' }, { items: ['one'] }, {}] }],
  });
  expect(JSON.stringify(answer)).not.toMatch(/"note"|"key"|x{601}/);
  const edited = mergeDrafted(NO_DRAFT, [{ path: 'a', edit: true, instructions: 'Shorter' }]);
  expect(answerOf(editPage(edited, 'a', { instructions: ' Much shorter ' }))).toEqual({
    pages: [{ path: 'a', instructions: 'Much shorter' }],
  });
});

test('a full page takes no more parts', () => {
  let state = board;
  // 99 lies past the end and is taken as the end.
  while (state.pages[0]!.sections.length < LIMITS.sections) state = addSection(state, 'a', 99).state;
  expect(addSection(state, 'a', 0)).toEqual({ state, key: null });
  expect(counts(board)).toEqual({ parts: 3, items: 3, pictures: 3 });
});
