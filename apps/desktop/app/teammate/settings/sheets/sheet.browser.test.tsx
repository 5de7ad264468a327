/*
 * Drives real sheets in a browser by mouse and keyboard, and checks which one closes, where the
 * focus ends up and which marks the sheets carry. Two small components hold the open state, so
 * that closing works as in a page: onClose sets the state, and the sheet leaves the DOM with the
 * next render. The awaited assertions poll until the page has caught up, so a key is sent only
 * once the focus is where the step needs it.
 */
import { type ReactNode, useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../../core/kit/look.css';
import { Sheet } from './sheet.tsx';

const NAMES = ['First', 'Second'];

/** Two sheets, of which the first opens the second. */
function Sheets(): ReactNode {
  // How many sheets are shown: 0, 1 or 2. Closing the sheet at index `at` sets it to `at`: closing
  // the second (1) leaves one, and closing the first (0) would take the second away with it.
  const [open, setOpen] = useState(0);
  return (
    <div className="tm">
      <button type="button" onClick={() => setOpen(1)}>
        Open
      </button>
      {NAMES.slice(0, open).map((name, at) => (
        <Sheet key={name} title={name} testId={name} onClose={() => setOpen(at)}>
          <input aria-label={`${name} field`} />
          <button type="button" onClick={() => setOpen(2)}>
            {`More of ${name}`}
          </button>
        </Sheet>
      ))}
    </div>
  );
}

/** A press in it opens a search in its place. */
function Swapped(): ReactNode {
  // 0 shows neither, 1 the sheet, 2 the search. Because of `now || 1`, focus that comes back to
  // the field while the search is open can't bring the sheet back.
  const [at, setAt] = useState(0);
  return (
    <div className="tm">
      <input aria-label="Message" onFocus={() => setAt((now) => now || 1)} />
      {at === 1 && (
        <Sheet title="First" testId="First" onClose={() => {}}>
          <button type="button" onClick={() => setAt(2)}>
            Search
          </button>
        </Sheet>
      )}
      {at === 2 && (
        <div role="dialog" aria-modal="true">
          {/* biome-ignore lint/a11y/noAutofocus: as a search does */}
          <input aria-label="Words" autoFocus />
        </div>
      )}
    </div>
  );
}

const sheet = (name: string) => page.getByTestId(name);

test('a sheet over a panel that was open before closes by Escape', async () => {
  const onClose = vi.fn();
  const screen = (isOpen: boolean) => (
    <div className="tm">
      <div role="dialog" aria-modal="true" aria-label="Find a file" />
      {isOpen && <Sheet title="Link" testId="Link" onClose={onClose} />}
    </div>
  );
  // The dialog is there first and the sheet comes with the rerender. That order matters: a modal
  // that is open when a sheet comes counts as below it, one that comes later counts as above it.
  const { rerender } = await render(screen(false));
  await rerender(screen(true));
  await expect.element(sheet('Link')).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  expect(onClose).toHaveBeenCalledOnce();
});

test('Escape closes the sheet on top alone, and the keyboard goes back step by step', async () => {
  await render(<Sheets />);
  await page.getByRole('button', { name: 'Open' }).click();
  await expect.element(sheet('First')).toHaveFocus();
  await page.getByRole('button', { name: 'More of First' }).click();
  await expect.element(sheet('Second')).toHaveFocus();
  // Of two sheets, the one at place 0 isn't the last and is marked as covered; the one at place 1
  // is the last and has another below it, which gives it the other mark.
  await expect.element(sheet('First')).toHaveAttribute('data-sheet-covered', '1');
  await expect.element(sheet('Second')).toHaveAttribute('data-sheet-over', '1');

  // Tab goes round: the close button, the field, the button, the close button.
  await userEvent.keyboard('{Tab}{Tab}{Tab}{Tab}');
  await expect.element(sheet('Second').getByRole('button', { name: '×' })).toHaveFocus();

  await userEvent.keyboard('{Escape}');
  await expect.element(sheet('Second')).not.toBeInTheDocument();
  await expect.element(page.getByRole('button', { name: 'More of First' })).toHaveFocus();
  await expect.element(sheet('First')).not.toHaveAttribute('data-sheet-covered');
  await userEvent.keyboard('{Escape}');
  await expect.element(sheet('First')).not.toBeInTheDocument();
  await expect.element(page.getByRole('button', { name: 'Open' })).toHaveFocus();
});

test('a press beside the sheet closes it, but not one that began in it', async () => {
  await render(<Sheets />);
  await page.getByRole('button', { name: 'Open' }).click();
  const box = sheet('First').element();
  const veil = box.parentElement!;
  // This bubbles up to the veil with the sheet as its target, so the veil notes that the press
  // began inside. The first click on the veil is then ignored but clears the note, and the second
  // one closes.
  box.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
  veil.click();
  await expect.element(sheet('First')).toBeVisible();
  veil.click();
  await expect.element(sheet('First')).not.toBeInTheDocument();
});

test('what opens in a sheet’s place keeps the keyboard', async () => {
  await render(<Swapped />);
  await page.getByLabelText('Message').click();
  await page.getByRole('button', { name: 'Search' }).click();
  await expect.element(sheet('First')).not.toBeInTheDocument();
  // Keys go to whatever has the focus, so the word arrives only if the closing sheet hasn't handed
  // the focus back to the Message field.
  await userEvent.keyboard('lease');
  await expect.element(page.getByLabelText('Words')).toHaveValue('lease');
});
