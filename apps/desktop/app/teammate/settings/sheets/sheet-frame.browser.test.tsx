/*
 * Tries SheetFrame with a list whose entries each open a step in the same frame. The tests follow
 * Escape and the close button: Escape goes back one step before it closes the sheet, and an open
 * menu takes it before either. Focus and place in the list are checked on the way back.
 */
import { type ReactNode, useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../../core/kit/look.css';
import { CLOSE_MENU_EVENT, SheetFrame } from './sheet-frame.tsx';

/**
 * A long list, so that coming back to “Device 33” tries the scroll position as well as the focus.
 */
const DEVICES = Array.from({ length: 40 }, (_, at) => `Device ${at + 1}`);

/** A list, and a step for each of its entries. */
function Steps({ onClose, menu = false }: { onClose(): void; menu?: boolean }): ReactNode {
  // Null shows the list. Only an open step gives the frame an `onBack`, and that decides what
  // Escape does.
  const [open, setOpen] = useState<string | null>(null);
  return (
    <div className="tm">
      <SheetFrame
        title={open ?? 'Devices'}
        stepKey={open ?? 'list'}
        dir={open ? 1 : -1}
        backLabel="Back"
        closeLabel="Close"
        onBack={open ? () => setOpen(null) : undefined}
        onClose={onClose}
        testId="frame"
      >
        {menu && <div className="tsa-menu" />}
        {open ??
          DEVICES.map((name) => (
            <p key={name}>
              <button type="button" onClick={() => setOpen(name)}>
                {name}
              </button>
            </p>
          ))}
      </SheetFrame>
    </div>
  );
}

test('whoever comes back to a step finds it as they left it', async () => {
  const onClose = vi.fn();
  await render(<Steps onClose={onClose} />);
  const device = page.getByRole('button', { name: 'Device 33' });
  await device.click();
  const frame = page.getByRole('dialog', { name: 'Device 33' });
  await expect.element(frame).toHaveFocus();
  // The first Escape goes to `onBack`. In the list there is no `onBack`, so the second one reaches
  // `onClose`.
  await userEvent.keyboard('{Escape}');
  await expect.element(device).toHaveFocus();
  await expect.element(device).toBeInViewport();
  expect(onClose).not.toHaveBeenCalled();
  await userEvent.keyboard('{Escape}');
  expect(onClose).toHaveBeenCalledOnce();
});

test('a menu that is open in the frame closes first', async () => {
  const [onClose, onMenu] = [vi.fn(), vi.fn()];
  window.addEventListener(CLOSE_MENU_EVENT, onMenu, { once: true });
  await render(<Steps onClose={onClose} menu />);
  // The frame finds the `.tsa-menu` element inside itself and sends the event to the window
  // instead of closing.
  await userEvent.keyboard('{Escape}');
  expect([onMenu.mock.calls.length, onClose.mock.calls.length]).toEqual([1, 0]);
});

test('a press on “Close” hands on nothing of the press', async () => {
  const onClose = vi.fn();
  await render(<Steps onClose={onClose} />);
  await page.getByRole('button', { name: 'Close', exact: true }).click();
  // One call with no arguments: the click event must not reach `onClose` as if it were a
  // parameter.
  expect(onClose.mock.calls).toEqual([[]]);
});
