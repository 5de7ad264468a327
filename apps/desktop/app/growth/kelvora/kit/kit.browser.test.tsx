// What the pieces of the console answer to.
import axe from 'axe-core';
import { type ReactNode, useState } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import '../../../core/kit/look.css';
import { KelvoraPieces } from '../../../kit-page/kelvora-pieces.tsx';
import { Drawer } from './drawer.tsx';
import { useHasMore } from './has-more.ts';
import { Ladder } from './ladder.tsx';
import { Pop } from './pop.tsx';
import { SignalRow } from './rail/signal-row.tsx';
import { Thinking } from './thinking.tsx';
import { daysSince, shortDate } from './when.ts';

// The pieces are rendered in a real browser and judged by what a person meets: names, roles,
// measured widths, focus and keys. Small wrappers hold the state that a screen would otherwise
// hold. After each test the real clock comes back, even if a test with a fake one failed halfway,
// and what was rendered is removed.
afterEach(() => {
  vi.useRealTimers();
  return cleanup();
});

test('every piece can be read and has a name, also where all else is dark', async () => {
  const { container } = await render(
    <div style={{ colorScheme: 'dark' }}>
      <KelvoraPieces />
    </div>,
  );
  // Only the rules for WCAG levels A and AA are run; the result is flattened so that a failure
  // prints the rule beside the offending element.
  const { violations } = await axe.run(container, { runOnly: ['wcag2a', 'wcag2aa', 'wcag21aa', 'wcag22aa'] });
  expect(violations.flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html}`))).toEqual([]);
});

test('cards say what they are marked with', async () => {
  await render(<KelvoraPieces />);
  // A card's name is put together from its title, the label of its mark and its lower line, so the
  // mark must be spoken: "Critical" stands before "4 evidence".
  const names = [/^Three of five .* Supports/, /^Two bakeries .* Kelvora/, /Critical 4 evidence$/, /Running$/];
  for (const name of names) await expect.element(page.getByRole('button', { name })).toBeVisible();
  await page.getByRole('button', { name: /Running$/ }).click();
  // One selected card in the whole page means that picking this one also released whichever was
  // picked before.
  expect(document.querySelectorAll('.kl-light-sel')).toHaveLength(1);
  await expect.element(page.getByRole('button', { name: /Running$/ })).toHaveAttribute('aria-pressed', 'true');
});

test('the ladder is as long as its rung', async () => {
  await render(
    <>
      <Ladder signal="STRONG" />
      <Ladder sm />
    </>,
  );
  const bars = [...document.querySelectorAll('.kl-light-ladder')];
  // STRONG is rung 5 at 18 pixels each, so 90. Without a signal the ladder stands at rung 1, and
  // the small one has 11 pixels a rung.
  expect(bars.map((bar) => [bar.ariaLabel, bar.firstElementChild!.getBoundingClientRect().width])).toEqual([
    ['Signal Strong, 5 of 6', 90],
    ['Signal Unknown, 1 of 6', 11],
  ]);
});

function Scrolled({ lines }: { lines: number }): ReactNode {
  // The argument stays null, so a rerender doesn't start the measuring anew: the change in height
  // has to be noticed by the observer.
  const [ref, hasMore] = useHasMore(null);
  return (
    <div ref={ref} data-testid="place" data-more={hasMore} style={{ height: 100, overflow: 'auto' }}>
      <div style={{ height: lines }} />
    </div>
  );
}

test('a place that scrolls knows whether there is more', async () => {
  // The place is 100 high, so 102 hides 2 pixels, which still counts as nothing more.
  const { rerender } = await render(<Scrolled lines={102} />);
  const place = page.getByTestId('place').element();
  const more = () => place.getAttribute('data-more');
  expect(more()).toBe('false');
  await rerender(<Scrolled lines={200} />);
  await expect.poll(more).toBe('true');
  // With 200 inside, 100 are hidden; from 98 on, the last 2 pixels are ignored and the end counts
  // as reached.
  place.scrollTop = 98;
  await expect.poll(more).toBe('false');
  place.scrollTop = 50;
  await expect.poll(more).toBe('true');
});

/**
 * The span is the border of the popover: the control lies inside it, the paragraph outside.
 */
function WithPop(): ReactNode {
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <p>Elsewhere</p>
      <span>
        <button type="button" onClick={() => setOpen(!isOpen)}>
          Open
        </button>
        <Pop open={isOpen} onClose={() => setOpen(false)}>
          <button type="button">Inside</button>
        </Pop>
      </span>
    </>
  );
}

test('a popover is closed by its control, by a press elsewhere and by Escape, and hands the keyboard back', async () => {
  await render(<WithPop />);
  const control = page.getByRole('button', { name: 'Open' });
  const inside = page.getByRole('button', { name: 'Inside' });
  await control.click();
  await inside.click();
  // The press on the control must not close the popover by itself, or the click that follows would
  // find it closed and open it again.
  await control.click();
  expect(inside.query()).toBeNull();
  await control.click();
  await page.getByText('Elsewhere').click();
  expect(inside.query()).toBeNull();
  await control.click();
  // Tab moves the focus from the control into the popover, so that there is a focus to hand back
  // when Escape closes it.
  await userEvent.keyboard('{Tab}{Escape}');
  expect(inside.query()).toBeNull();
  expect(document.activeElement).toBe(control.element());
  await control.click();
  // Stands for something else that takes the key. It listens in the capture phase and so runs
  // before the popover's own listener, which then leaves the popover open.
  document.addEventListener('keydown', (event) => event.preventDefault(), { once: true, capture: true });
  await userEvent.keyboard('{Escape}');
  expect(inside.query()).not.toBeNull();
});

test('the thinking line goes through its stages and stays at the last one', async () => {
  // The clock must be replaced before the first render, which already sets a timer.
  vi.useFakeTimers();
  const { rerender, container } = await render(<Thinking stages={['One', 'Two', 'Three']} />);
  const after = async (ms: number) => {
    // Each stage sets the clock for the next one.
    for (let at = 0; at < ms; at += 500) await vi.advanceTimersByTimeAsync(500);
    return container.textContent;
  };
  // The waits add up: 8.5, 9.5, 18.5 and 78.5 seconds. The first stage thus ends between 8.5 and
  // 9.5, and the last one has no successor.
  expect([await after(8500), await after(1000), await after(9000), await after(60_000)]).toEqual([
    'One…',
    'Two…',
    'Three…',
    'Three…',
  ]);
  await rerender(<Thinking stages={['Four', 'Five']} />);
  // Waiting for 0 doesn't move the clock; new stages begin at their first one at once.
  expect(await after(0)).toBe('Four…');
  await rerender(<Thinking stages={[]} />);
  expect(await after(10_000)).toBe('Working…');
});

/**
 * The field is uncontrolled, so what is typed lives only in its element and would be lost if a
 * closed drawer were unmounted.
 */
function WithDrawer({ isOpen, onClose }: { isOpen: boolean; onClose(): void }): ReactNode {
  return (
    <Drawer open={isOpen} eyebrow="Record" onClose={onClose} foot="">
      <input aria-label="Title" />
    </Drawer>
  );
}

test('a drawer has the keyboard while it is open, and keeps what was typed when it is closed', async () => {
  const onClose = vi.fn();
  const { rerender } = await render(<WithDrawer isOpen={false} onClose={onClose} />);
  // The closed sheet is in the document but inert and hidden, so a search by role doesn't find it.
  expect(page.getByRole('dialog').query()).toBeNull();
  await rerender(<WithDrawer isOpen onClose={onClose} />);
  const title = page.getByLabelText('Title');
  await expect.poll(() => document.activeElement).toBe(title.element());
  await userEvent.keyboard('paid{Escape}');
  // The mock only records the call; the drawer stays open until the next render says otherwise.
  expect(onClose).toHaveBeenCalledOnce();
  await rerender(<WithDrawer isOpen={false} onClose={onClose} />);
  // Nothing had the focus before the drawer opened, so it goes back to the body.
  expect(document.activeElement).toBe(document.body);
  await rerender(<WithDrawer isOpen onClose={onClose} />);
  await expect.element(title).toHaveValue('paid');
});

test('a signal without a reason can’t be opened', async () => {
  const onToggle = vi.fn();
  // Open is passed on purpose: without a note it must have no effect.
  const { rerender } = await render(<SignalRow open onToggle={onToggle} />);
  const row = page.getByRole('button');
  await expect.element(row).toBeDisabled();
  // The word and the count are separate elements with no space between them, hence "Unknown1".
  await expect.element(row).toHaveTextContent('Unknown1 of 6');
  await expect.element(row).not.toHaveAttribute('aria-expanded');
  await rerender(<SignalRow signal="WEAK" note="One said so." open={false} onToggle={onToggle} />);
  await row.click();
  expect(onToggle).toHaveBeenCalledOnce();
  await rerender(<SignalRow signal="WEAK" note="One said so." open onToggle={onToggle} />);
  await expect.element(page.getByText('One said so.')).toBeVisible();
});

test('days are counted by midnights', () => {
  // Months count from 0, so this is March 13, ten minutes past midnight. Twenty minutes earlier is
  // already one day ago, and December 31 is 31 + 28 + 13 = 72 days back. Another year is written
  // out, and an unreadable time gives a dash and 0.
  const now = new Date(2026, 2, 13, 0, 10);
  const shown = ['2026-03-12T23:50', '2026-03-13T00:01', '2025-12-31T12:00', 'soon'].map((time) => [
    shortDate(time, now),
    daysSince(time, now),
  ]);
  expect(shown).toEqual([
    ['Mar 12', 1],
    ['Mar 13', 0],
    ['Dec 31, 2025', 72],
    ['—', 0],
  ]);
});

test('a drawer that holds more than it shows fades its lower edge until its end', async () => {
  const { container } = await render(
    <Drawer open eyebrow="" foot="" onClose={() => {}}>
      <div style={{ height: 5000 }} />
    </Drawer>,
  );
  const body = container.querySelector('.kl-light-body')!;
  await expect.poll(() => body.classList.contains('kl-light-hasmore')).toBe(true);
  // The browser cuts this down to the furthest possible position, which is the end.
  body.scrollTop = 5000;
  await expect.poll(() => body.classList.contains('kl-light-hasmore')).toBe(false);
});
