// The board with a real pointer and real keys.
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { DraftBoard } from './draft-board.tsx';
import { dropPlace, edgeSpeed } from './part-drag.ts';

/**
 * Renders the whole board, reorders it by key and by pointer, and reads the answer from a mock.
 * The steps build on each other: one arrow press gives Second, First, Third, then the drag brings
 * Third to the top. The drag arithmetic is checked apart from that, with plain numbers.
 */
const sections = ['First', 'Second', 'Third'].map((heading) => ({ heading, items: ['a line'] }));
const draft = { pages: [{ path: 'w/index.html', title: 'Fair', sections }], upcoming: [{}], complete: true };

test('a part is dragged, another one added, and the answer holds both', async () => {
  const onAnswer = vi.fn();
  const screen = await render(<DraftBoard draft={draft} onAnswer={onAnswer} />);
  const grip = screen.getByRole('button', { name: 'Move “First”' });
  await grip.click();
  await userEvent.keyboard('{ArrowDown}');
  await userEvent.dragAndDrop(
    screen.getByRole('button', { name: 'Move “Third”' }),
    screen.getByRole('heading', { name: 'Fair' }),
  );
  await screen.getByTestId('draft-add').click();
  // The heading of a new part takes the focus as it opens, so the keys land there without a click.
  await userEvent.keyboard('How to get there');
  await screen.getByTestId('draft-confirm').click();
  const { pages } = onAnswer.mock.calls[0]![0];
  expect(pages[0].sections.map(({ heading }: { heading: string }) => heading)).toEqual([
    'Third',
    'Second',
    'First',
    'How to get there',
  ]);
});

test('a row lands where its middle has passed others, and the list runs faster towards its edge', () => {
  const middles = [10, 30, 50];
  // Row 0 pulled by 25 has its middle at 35, past 30 but short of 50, so it lands at 1.
  expect([
    dropPlace(middles, 0, 25),
    dropPlace(middles, 0, 45),
    dropPlace(middles, 2, -25),
    dropPlace(middles, 1, 0),
  ]).toEqual([1, 2, 1, 1]);
  // At 468 the pointer is 32 of 64 pixels into the lower zone, so it gets half of 14.
  expect([
    edgeSpeed(0, 0, 500),
    edgeSpeed(250, 0, 500),
    edgeSpeed(468, 0, 500),
    edgeSpeed(500, 0, 500),
  ]).toEqual([-14, 0, 7, 14]);
});
