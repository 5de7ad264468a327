/*
 * Checks what becomes of an Enter pressed in the panel before anything was found. Rendering again
 * with a longer list plays the part of items that arrive late.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { PickPanel } from './pick-panel.tsx';

const commands = (find: (query: string) => string[], onPick: (item: string) => void) => (
  <PickPanel
    label="Commands"
    placeholder="Find"
    testId="panel"
    find={find}
    keyOf={(item) => item}
    row={(item) => item}
    empty={() => 'Nothing'}
    onPick={onPick}
    onClose={() => {}}
  />
);

test('Enter takes what it was pressed for, also when that arrives a moment later, and what is typed after it isn’t searched for', async () => {
  const onPick = vi.fn();
  // A new `find` on each call is how the later items reach the panel.
  const panel = (found: string[]) =>
    commands((query) => found.filter((item) => item.toLowerCase().includes(query)), onPick);
  const screen = await render(panel([]));
  const field = screen.getByRole('combobox');
  // Even an empty query finds nothing yet, so `Dear` is held back and the field stays at `bold`.
  await userEvent.type(field, 'bold{Enter}Dear');
  await expect.element(field).toHaveValue('bold');
  await screen.rerender(panel(['Bold', 'Italic']));
  await expect.poll(() => onPick.mock.calls).toEqual([['Bold']]);
});

test('whoever goes on searching after an Enter that has found nothing isn’t taken to what comes later', async () => {
  const onPick = vi.fn();
  // An empty query does find something here, so typing isn't held back after the Enter. The `x`
  // then ends the waiting, and `Other` isn't taken.
  const panel = (found: string[]) => commands((query) => (query ? found : ['Bold']), onPick);
  const screen = await render(panel([]));
  await userEvent.type(screen.getByRole('combobox'), 'it{Enter}');
  await userEvent.type(screen.getByRole('combobox'), 'x');
  await expect.element(screen.getByRole('combobox')).toHaveValue('itx');
  await screen.rerender(panel(['Other']));
  expect(onPick).not.toHaveBeenCalled();
});
