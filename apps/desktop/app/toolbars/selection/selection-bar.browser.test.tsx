/*
 * Renders the selection bar in a browser and feeds it through the same reports that a page would
 * send, so the page state and the bar are tested together. Each test starts following the page
 * state, hands in its reports, renders, and ends the following last.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import '../../core/kit/look.css';
import { takeFrameReport } from '../../editor/reports/frame-reports.ts';
import { followPageState } from '../../editor/reports/page-state.ts';
import '../page-bars.css';
import { SelectionBar } from './selection-bar.tsx';

afterEach(() => cleanup());

test.each([
  ['700', 'true'],
  [null, 'false'],
])(
  'of several elements the bar shows what all have, not the look of the first: %s',
  async (fontWeight, pressed) => {
    const end = followPageState();
    // The first of the two elements is bold. A bar that read the first one would show Bold as
    // pressed in both cases; only the common value tells them apart.
    const one = (weight: string) =>
      ({ tagName: 'p', cssSelector: 'p', attributes: {}, computedStyles: { fontWeight: weight } }) as never;
    takeFrameReport('elements-selected', [one('700'), one('400')] as never);
    takeFrameReport('elements-formatting', { values: { fontWeight }, mixed: [], tagName: 'p', listTag: '' });
    const screen = await render(
      <div style={{ width: 1200 }}>
        <SelectionBar canEdit onSlide={false} onAction={() => {}} />
      </div>,
    );
    await expect.element(screen.getByTestId('selbar-bold')).toHaveAttribute('aria-pressed', pressed);
    end();
  },
);

test('where there is little room, lists and links are in the panel of the text tools', async () => {
  const end = followPageState();
  const onAction = vi.fn();
  const selected = { tagName: 'p', cssSelector: 'p', attributes: {}, computedStyles: {} };
  takeFrameReport('element-selected', selected as never);
  // 150 pixels are too few for the tools to stand in the row, so they must be reached through the
  // text button.
  const screen = await render(
    <div style={{ width: 150, display: 'flex' }}>
      <SelectionBar canEdit onSlide={false} onAction={onAction} />
    </div>,
  );
  await screen.getByTestId('selbar-aa').click();
  await screen.getByRole('button', { name: 'Bulleted list' }).click();
  await screen.getByTestId('selbar-link').click();
  // The list button leaves the panel open, so the link can be clicked in it; the link closes it,
  // hence the wait for no popover.
  expect(onAction.mock.calls).toEqual([[{ command: 'insertUnorderedList' }], [{ command: 'insertLink' }]]);
  await expect.poll(() => document.querySelector('[data-eb-pop]')).toBeNull();
  end();
});
