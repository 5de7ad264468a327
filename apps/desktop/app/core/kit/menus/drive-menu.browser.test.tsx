/*
 * Opens a one-row menu by mouse and by key, closes it with Escape and looks where the keyboard
 * ends up. After a click it belongs to the page below, whose callback is a mock here; after a key
 * it returns to the button.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { setPageBelow } from '../dialogs/keyboard-place.ts';
import { useDriveMenu } from './drive-menu.tsx';

afterEach(() => cleanup());

function Opener() {
  const menu = useDriveMenu();
  return (
    <>
      <button type="button" onClick={(event) => menu.openAt([{ label: 'One' }], { el: event.currentTarget })}>
        More
      </button>
      {menu.node}
    </>
  );
}

test.each([
  ['by mouse', false, 'page'],
  ['by key', true, 'More'],
])('a menu that was opened %s hands the keyboard on to the one below', async (_how, isByKey, below) => {
  const writeOn = vi.fn();
  // Stays registered beyond the render, so `end` has to take it back.
  const end = setPageBelow(writeOn);
  const screen = await render(<Opener />);
  const button = screen.getByRole('button', { name: 'More' });
  if (isByKey) await userEvent.keyboard('{Tab}{Enter}');
  else await button.click();
  await expect.element(page.getByRole('menuitem')).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await vi.waitFor(() => expect(page.getByRole('menu').elements()).toHaveLength(0));
  // Once the callback has run, "page" stands for it; until then the focused element's text is
  // compared.
  await vi.waitFor(() =>
    expect(writeOn.mock.calls.length ? 'page' : document.activeElement?.textContent).toBe(below),
  );
  end();
});
