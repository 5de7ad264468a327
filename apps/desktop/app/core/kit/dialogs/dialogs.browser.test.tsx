/*
 * Opens dialogs, questions and toasts in a real browser and works them with keys and clicks,
 * because focus, Tab order and popovers are the browser's own doing. Most checks read which
 * element has the focus, or count the calls of a mock. Where the moment before the first drawing
 * matters, `requestAnimationFrame` is replaced by a mock that never calls back, and is restored
 * when the test ends. Questions and toasts are asked for by plain function calls and appear in a
 * `NoticeHost`, which those tests render first.
 */
import { useState } from 'react';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import '../look.css';
import { NoticeHost } from '../notices/notice-host.tsx';
import { showConfirmOverlay, showPromptOverlay, showToast } from '../notices/notices.ts';
import { QuietDialog, QuietGhost, QuietPrimary } from './quiet-dialog.tsx';
import { holdQuietModal } from './quiet-modal.ts';

afterEach(() => cleanup());

/**
 * Names what has the focus: by its text, or by its label where it shows only an icon, such as
 * "Close". With nothing focused the body is the active element, and this gives the text of the
 * whole page.
 */
const focused = (): string =>
  document.activeElement?.textContent || document.activeElement?.getAttribute('aria-label') || '';

test('a dialog takes focus, keeps Tab inside, closes on Escape and gives focus back', async () => {
  const onClose = vi.fn();
  const screen = await render(<button type="button">Open</button>);
  // The button must have the focus before the dialog opens, or there would be no place to give it
  // back to.
  (screen.getByText('Open').element() as HTMLElement).focus();
  await screen.rerender(
    <>
      <button type="button">Open</button>
      <QuietDialog
        title="Name it"
        onClose={onClose}
        footer={<QuietPrimary data-autofocus="">Save</QuietPrimary>}
      >
        <QuietGhost disabled>Later</QuietGhost>
        <QuietGhost>Now</QuietGhost>
      </QuietDialog>
    </>,
  );
  // Polled, because focus moves in only a frame after the dialog opens.
  await expect.poll(focused).toBe('Save');
  const visited = [];
  // From "Save", the last one, Tab wraps to "Close", then skips the disabled "Later" to "Now", and
  // comes to "Save"; Shift+Tab goes back to "Now".
  for (const keys of ['{Tab}', '{Tab}', '{Tab}', '{Shift>}{Tab}{/Shift}']) {
    await userEvent.keyboard(keys);
    visited.push(focused());
  }
  expect(visited).toEqual(['Close', 'Now', 'Save', 'Now']);
  await userEvent.keyboard('{Escape}');
  expect(onClose).toHaveBeenCalledOnce();
  // Leaving out the dialog unmounts it. Focus has to be back by the time the render is done, so
  // nothing is polled here.
  await screen.rerender(<button type="button">Open</button>);
  expect(focused()).toBe('Open');
});

test('a press beside a dialog closes it, but not the second one of a double click on what was there', async () => {
  const onClose = vi.fn();
  const screen = await render(<Steps onClose={onClose} />);
  // The first click takes "Next" and its 300 px margin away, so the sheet shrinks and the second
  // click can land beside it. That one must not count as a press on the veil.
  await screen.getByRole('button', { name: 'Next' }).dblClick();
  expect([screen.getByRole('button', { name: 'Next' }).query(), onClose.mock.calls.length]).toEqual([null, 0]);
  // A single press near the veil's corner, away from the sheet, does close the dialog.
  await userEvent.click(document.querySelector('.qd-veil')!, { position: { x: 4, y: 4 } });
  expect(onClose).toHaveBeenCalledOnce();
});

test('Enter that is held a little long answers no question that it has opened', async () => {
  const onClick = vi.fn();
  await render(
    <QuietDialog
      title="Mark it paid?"
      onClose={() => {}}
      footer={
        <QuietPrimary data-autofocus="" onClick={onClick}>
          Paid
        </QuietPrimary>
      }
    />,
  );
  await expect.poll(focused).toBe('Paid');
  // `dispatchEvent` gives false when a listener has prevented the default. So the repeated Enter
  // must give false, and a fresh one true.
  const press = (repeat: boolean) =>
    document.activeElement!.dispatchEvent(
      new KeyboardEvent('keydown', { key: 'Enter', repeat, bubbles: true, cancelable: true }),
    );
  expect([press(true), press(false)]).toEqual([false, true]);
});

test('Escape closes what has opened inside a dialog before the dialog', async () => {
  const onClose = vi.fn();
  const screen = await render(
    <QuietDialog title="Name it" onClose={onClose}>
      <button type="button" popoverTarget="more">
        More
      </button>
      <div id="more" popover="auto">
        Choices
      </div>
    </QuietDialog>,
  );
  await screen.getByRole('button', { name: 'More' }).click();
  await userEvent.keyboard('{Escape}');
  // The first Escape closes only the popover and the second reaches the dialog; a handler that
  // took both would count a call here already.
  expect([document.querySelector(':popover-open'), onClose.mock.calls.length]).toEqual([null, 0]);
  await userEvent.keyboard('{Escape}');
  expect(onClose).toHaveBeenCalledOnce();
});

test('a dialog is never wider than the window, however long a line in it is', async () => {
  await render(
    <QuietDialog title="Name it" onClose={() => {}}>
      <p style={{ whiteSpace: 'nowrap' }}>{'long '.repeat(500)}</p>
    </QuietDialog>,
  );
  expect(document.querySelector('.qd-sheet')!.clientWidth).toBeLessThanOrEqual(innerWidth);
});

test('the count of open modals stands on the root element', () => {
  const count = (): string | null => document.documentElement.getAttribute('data-quiet-modal');
  // Two holds count 2. Releasing the first twice lowers the count only once, to 1, and the last
  // release removes the attribute instead of leaving "0".
  const releases = [holdQuietModal(), holdQuietModal()];
  expect(count()).toBe('2');
  releases[0]!();
  releases[0]!();
  expect(count()).toBe('1');
  releases[1]!();
  expect(count()).toBeNull();
});

test('questions answer what the person chose', async () => {
  const screen = await render(<NoticeHost />);
  // The promise is kept and awaited only after the click: awaiting it here would wait for an
  // answer that nobody gives.
  const sure = showConfirmOverlay('It can be brought back.', {
    title: 'Delete the page?',
    confirmLabel: 'Delete',
  });
  await screen.getByRole('button', { name: 'Delete' }).click();
  expect(await sure).toBe(true);

  const name = showPromptOverlay('Name', { defaultValue: 'Plan', requireValue: true });
  await expect.poll(() => document.activeElement?.tagName).toBe('INPUT');
  // The typed word replaces the default: the answer is "Notes", not "PlanNotes".
  await userEvent.keyboard('Notes{Enter}');
  expect(await name).toBe('Notes');

  const stop = new AbortController();
  const gone = showConfirmOverlay('Still there?', { signal: stop.signal });
  // An aborted question answers false, as a refusal does, so whoever awaits it isn't left waiting.
  stop.abort();
  expect(await gone).toBe(false);
});

test('a toast that is already shown is not repeated', async () => {
  const screen = await render(<NoticeHost />);
  const shown = showToast('Saved', { kind: 'success' });
  // The same words and kind again, while the first toast is up: one element stays, and the first
  // call's handle still dismisses it.
  showToast('Saved', { kind: 'success' });
  await expect.element(screen.getByTestId('toast')).toHaveTextContent('Saved');
  expect(screen.getByTestId('toast').elements()).toHaveLength(1);
  shown.dismiss();
  await expect.poll(() => screen.getByTestId('toast').elements()).toHaveLength(0);
});

test('"Undo" takes back what was done last, also where the words are the same', async () => {
  const screen = await render(<NoticeHost />);
  const undone: string[] = [];
  // Here the words are the same but each toast has its own action. One toast is left, and its
  // button must run the later action, so `undone` holds only "last two".
  for (const what of ['first two', 'last two']) {
    const action = { label: 'Undo', onClick: () => undone.push(what) };
    showToast('2 items are in the trash', { action });
  }
  await expect.poll(() => screen.getByTestId('toast').elements()).toHaveLength(1);
  await screen.getByRole('button', { name: 'Undo' }).click();
  expect(undone).toEqual(['last two']);
  await expect.poll(() => screen.getByTestId('toast').elements()).toHaveLength(0);
});

test('letters typed before the question is first drawn land in its field', async () => {
  const screen = await render(<NoticeHost />);
  // The frame never comes, so focus can't move in by waiting for it. The id 0 still counts as a
  // pending frame in `holdKeyboard`, which compares with null.
  const frames = vi.spyOn(window, 'requestAnimationFrame').mockReturnValue(0);
  onTestFinished(() => frames.mockRestore());
  const answer = showPromptOverlay('Name', { defaultValue: 'Rome' });
  await expect.element(screen.getByRole('textbox')).toBeInTheDocument();
  // The first letter itself has to bring the focus into the field, before the browser writes it;
  // otherwise "P" would be lost.
  await userEvent.keyboard('Paris{Enter}');
  expect(await answer).toBe('Paris');
});

test('Enter that is pressed twice opens one dialog, and presses nothing in it before it is drawn', async () => {
  const frames = vi.spyOn(window, 'requestAnimationFrame').mockReturnValue(0);
  onTestFinished(() => frames.mockRestore());
  const [open, sure] = [vi.fn(), vi.fn()];
  const shown = (isOpen: boolean) => (
    <>
      <button type="button" onClick={open}>
        Delete
      </button>
      {isOpen && (
        <QuietDialog
          title="Sure?"
          onClose={() => {}}
          footer={<QuietPrimary onClick={sure}>Yes</QuietPrimary>}
        />
      )}
    </>
  );
  const screen = await render(shown(false));
  (screen.getByText('Delete').element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  await screen.rerender(shown(true));
  // The focus is still on "Delete" beneath the dialog. This Enter and the space must neither press
  // it again nor press "Yes", so the counts stay at 1 and 0.
  await userEvent.keyboard('{Enter} ');
  expect([open.mock.calls.length, sure.mock.calls.length]).toEqual([1, 0]);
  // Any other key is meant for the dialog.
  await userEvent.keyboard('{Control>}f{/Control}');
  expect(focused()).toBe('Close');
});

test('whoever has gone to a button before the dialog is first drawn stays there', async () => {
  const frames = vi.spyOn(window, 'requestAnimationFrame').mockReturnValue(0);
  onTestFinished(() => frames.mockRestore());
  const screen = await render(
    <QuietDialog title="Sort" onClose={() => {}} footer={<QuietPrimary data-autofocus="">Done</QuietPrimary>}>
      <button type="button">By age</button>
    </QuietDialog>,
  );
  (screen.getByText('By age').element() as HTMLElement).focus();
  // Runs the held callbacks by hand, as the next frame would. By then the focus is inside the
  // dialog, and must not jump to "Done".
  for (const [draw] of frames.mock.calls) draw(performance.now());
  expect(focused()).toBe('By age');
});

test('a dialog over a page that has the keyboard takes it at once', async () => {
  // With the focus in a frame, keys go to the page inside it, and this document doesn't hear them.
  // A key can't bring the focus over, so the dialog must take it without waiting; the mock makes
  // sure that no frame helps.
  const screen = await render(<iframe title="Page" srcDoc="<p contenteditable>words" />);
  vi.spyOn(window, 'requestAnimationFrame').mockReturnValue(0);
  onTestFinished(() => void vi.restoreAllMocks());
  screen.getByTitle('Page').element().focus();
  await screen.rerender(
    <>
      <iframe title="Page" srcDoc="<p contenteditable>words" />
      <QuietDialog
        title="Sure?"
        onClose={() => {}}
        footer={<QuietPrimary data-autofocus="">Yes</QuietPrimary>}
      />
    </>,
  );
  expect(focused()).toBe('Yes');
});

test('Escape closes the dialog on top, also when the button that had the focus is gone', async () => {
  const [below, above] = [vi.fn(), vi.fn()];
  const both = (isOpen: boolean) => (
    <QuietDialog title="Settings" onClose={below}>
      {isOpen && <QuietDialog title="Copy" onClose={above} />}
    </QuietDialog>
  );
  const screen = await render(both(false));
  await screen.rerender(both(true));
  await expect.poll(focused).toBe('Close');
  // After the blur the next key goes to the body, which lies in neither dialog. Only the one
  // opened last may answer it, hence 0 and 1.
  (document.activeElement as HTMLElement).blur();
  await userEvent.keyboard('{Escape}');
  expect([below.mock.calls.length, above.mock.calls.length]).toEqual([0, 1]);
});

/** The first step takes more room than the second. */
function Steps({ onClose }: { onClose(): void }) {
  // Kept in a component of its own, so that the click on "Next" removes the button at once,
  // between the two presses of the double click.
  const [isFirst, setFirst] = useState(true);
  return (
    <QuietDialog title="Make it" onClose={onClose}>
      {isFirst && (
        <button type="button" style={{ marginTop: 300 }} onClick={() => setFirst(false)}>
          Next
        </button>
      )}
    </QuietDialog>
  );
}
