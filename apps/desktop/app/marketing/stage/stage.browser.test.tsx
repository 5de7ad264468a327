/*
 * Renders the stage's views in a real browser and reads the result from the page. The first tests
 * give a view one state, built by `stateOf`, and look at its texts and `data-at` marks. A later
 * one walks through the steps of whole demos to see that each pointer has a target. The last two
 * let MiniStage run on its own clock, with steps cut to a few milliseconds, and watch its buttons,
 * its end and what it reports.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../core/kit/look.css';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { GAME, SALES } from './demos/blocks.ts';
import { CARD_GAME, VYR_CARDS } from './demos/cards.ts';
import { STAGE_DEMOS } from './demos/stage-demos.ts';
import { stageInitial } from './state.ts';
import type { StageState } from './steps.ts';
import { AtLine } from './view/at-line.tsx';
import { cellRefs } from './view/cell-refs.ts';
import { type GameBlockData, Leaderboard } from './view/game-block.tsx';
import { MiniStage } from './view/mini-stage.tsx';
import { SheetBlock, type SheetBlockData } from './view/sheet-block.tsx';
import { SidePage } from './view/side-page.tsx';
import { Lines, Linked } from './view/texts.tsx';

/**
 * vi.mock is moved above the imports, so its factory can only use a mock that is made in
 * vi.hoisted.
 */
const { trackFeedSection } = vi.hoisted(() => ({ trackFeedSection: vi.fn() }));
vi.mock('../../core/analytics/feed-sections.ts', () => ({ trackFeedSection }));
// Calls are compared as a whole list further down, so none may be left from an earlier test.
beforeEach(() => trackFeedSection.mockClear());

/**
 * Each call starts from the initial state again; nothing carries over from one rerender to the
 * next.
 */
const stateOf = (change: Partial<StageState>): StageState => ({ ...stageInitial(STAGE_DEMOS.q3), ...change });
/**
 * Looks through the whole document, not one render's container.
 */
const all = (selector: string): string[] =>
  [...document.querySelectorAll<HTMLElement>(selector)].map(({ textContent }) => textContent);

test.each([
  ['=SUM(B2:C3)', 'B2 B3 C2 C3'],
  ['=A1*H9', 'A1 H9'],
  ['=SUM(C3:B2)+I5+b2', ''],
])('%s names the cells "%s"', (formula, cells) => expect([...cellRefs(formula)].join(' ')).toBe(cells));

test('the longest link is underlined whole; lines with a dot are items', async () => {
  // "$438" also fits the start of "$438k"; taken first, it would leave the "k" outside the link.
  await render(<Linked text="Sales of $438k in total" links={['$438', '$438k']} linksOn />);
  expect(all('.stg-link')).toEqual(['$438k']);
  // The dot itself is dropped from an item, and the first line has neither class.
  await render(<Lines text={'One\n• two\nthree'} render={(line) => <i>{line}</i>} />);
  expect([all('.stg-item'), all('.stg-line')]).toEqual([['two'], ['three']]);
});

test('a cell with a formula is empty, is typed into, and shows its value with a handle', async () => {
  const sheet = (change: Partial<StageState>) => (
    <SheetBlock b={SALES as SheetBlockData} st={stateOf(change)} />
  );
  const { rerender } = await render(sheet({ cell: 'E2' }));
  const cell = () => document.querySelector('[data-at="cell:E2"]')!;
  expect(cell().textContent).toBe('');
  await rerender(sheet({ cell: 'E2', fxDraft: '=SUM(B2:D2)' }));
  expect(cell().textContent).toBe('=SUM(B2:D2)');
  // B2:D2 names B2, C2 and D2, hence three marks.
  expect(document.querySelectorAll('[data-ref]')).toHaveLength(3);
  // 192 is among the links and stands in E2, yet only the total is underlined.
  await rerender(sheet({ cell: 'E2', filled: ['E2', 'E5'], links: ['192', '$438k'] }));
  expect(cell().textContent).toBe('192');
  // sumSales sends the pointer to this handle next, to draw the formula down.
  expect(cell().querySelector('[data-at="fill:E2"]')).not.toBeNull();
  expect(all('.stg-link')).toEqual(['$438k']);
});

test('on the leaderboard the own row wins where all is alike', async () => {
  // Mei leads with 40 in spite of her longer time, so the score counts before the time. Leo is the
  // one whom the visitor's row ties with and goes ahead of.
  const board = [
    { name: 'Leo', score: 30, time: '0:29' },
    { name: 'Mei', score: 40, time: '0:50' },
  ];
  await render(<Leaderboard b={{ ...(GAME as GameBlockData), board }} name="" />);
  expect(all('.stg-board li > b')).toEqual(['Mei', 'You', 'Leo']);
  expect(all('.stg-board li > :first-child')).toEqual(['🏆', '2', '3']);
});

test('the menu behind the "@" comes with the first letter', async () => {
  // With `at` set but nothing typed, the line is there without its menu.
  const { rerender } = await render(<AtLine t={t} st={stateOf({ at: { make: 'quiz' } })} />);
  await expect.element(page.getByTestId('home-stage-at-menu')).not.toBeInTheDocument();
  await rerender(<AtLine t={t} st={stateOf({ at: { make: 'quiz' }, atQ: '@qu' })} />);
  expect(all('.stg-menu > span')).toEqual(['Quiz↵']);
});

test('the pointer of every demo finds what it points at', async () => {
  for (const demo of [...Object.values(STAGE_DEMOS), CARD_GAME]) {
    // Steps without a pointer drop out, while `side` keeps the step's index in the whole demo.
    const aimed = demo.steps.flatMap(({ cursor }, side) => (cursor ? { cursor, side } : []));
    for (const { cursor, side } of aimed) {
      const { unmount } = await render(<SidePage d={{ ...demo, side }} />);
      expect(
        document.querySelector(`[data-at="${CSS.escape(cursor)}"]`),
        `${demo.id}: ${cursor}`,
      ).not.toBeNull();
      // Without this, a target left from an earlier step could be found in place of a missing one.
      await unmount();
    }
  }
});

test('a demo plays by itself, can be held and begun anew, and says so to the statistics', async () => {
  const [ended, { write, change }] = [vi.fn(), VYR_CARDS];
  const { rerender } = await render(<MiniStage demo={write} section="vyr" onEnd={ended} />);
  await userEvent.click(page.getByRole('button', { name: 'Pause' }));
  // `exact` keeps "Play" from matching "Play again" as well.
  await userEvent.click(page.getByRole('button', { name: 'Play', exact: true }));
  // Typing takes its own time for each character whatever `ms` says, so `type` is taken out to
  // keep the run short.
  const brief = { ...change, steps: change.steps.map(({ type: _, ...step }) => ({ ...step, ms: 20 })) };
  await rerender(<MiniStage demo={brief} section="vyr" onEnd={ended} />);
  await userEvent.click(page.getByRole('button', { name: 'Play again' }));
  // One end for the first run of the short demo and one for its replay.
  await expect.poll(() => ended.mock.calls.length).toBe(2);
  // Only presses of buttons are reported, not the start by itself; the last entry names the demo
  // on show at the time.
  expect(trackFeedSection.mock.calls).toEqual([
    ['vyr', 'pause', 'write'],
    ['vyr', 'play', 'write'],
    ['vyr', 'replay', 'change'],
  ]);
});

test('whoever plays a demo again while its end stands there sees it to its end', async () => {
  const ended = vi.fn();
  // This demo has no typed steps, so shortening `ms` is enough.
  const brief = { ...VYR_CARDS.write, steps: VYR_CARDS.write.steps.map((step) => ({ ...step, ms: 60 })) };
  const { container } = await render(<MiniStage demo={brief} restMs={1500} onEnd={ended} />);
  const state = () => container.querySelector<HTMLElement>('[data-state]')!.dataset.state;
  await expect.poll(state).toBe('ended');
  // A plain DOM click acts at once. One through userEvent goes by way of the browser's driver and
  // could use up part of the 1500 ms rest.
  (page.getByRole('button', { name: 'Play again' }).element() as HTMLElement).click();
  await expect.poll(state).toBe('playing');
  await expect.poll(state).toBe('ended');
  // The replay must cancel the rest that the first end began; otherwise onEnd would come from that
  // one too. Only the second rest runs out, which makes one call.
  expect(ended).not.toHaveBeenCalled();
  await expect.poll(() => ended.mock.calls.length).toBe(1);
});
