/*
 * Opens a popover from its button, types 24 into the size field and closes it in one of four ways,
 * then compares the sizes that reached `onApply`. The three presses take focus from the field
 * before it goes, so 24 counts; Escape closes without that, so nothing does.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { PAGE_PRESS_EVENT, sendWindowEvent } from '../../core/window-events.ts';
import { SizeField } from '../format/size-field.tsx';
import { PopoverButton } from './popover-button.tsx';

afterEach(cleanup);

test.each([
  ['elsewhere', () => page.getByText('Beside').click(), [24]],
  ['on its button', () => page.getByTestId('open').click(), [24]],
  ['in the page', async () => sendWindowEvent(PAGE_PRESS_EVENT), [24]],
  ['Escape', () => userEvent.keyboard('{Escape}'), []],
])('what is typed in a field of a bar counts when it is closed by a press %s', async (_, close, applied) => {
  const onApply = vi.fn();
  await render(
    <>
      <p style={{ marginTop: 300 }}>Beside</p>
      <PopoverButton icon={null} label="Format" testId="open">
        {() => <SizeField size={16} label="Size" testId="size" onApply={onApply} />}
      </PopoverButton>
    </>,
  );
  await page.getByTestId('open').click();
  await page.getByTestId('size').click();
  await userEvent.keyboard('24');
  await close();
  await expect.element(page.getByTestId('size')).not.toBeInTheDocument();
  // Compares the whole list of calls, so a press that applied 24 twice would fail as well.
  expect(onApply.mock.calls.map(([size]) => size)).toEqual(applied);
});
