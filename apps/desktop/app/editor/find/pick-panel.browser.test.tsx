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

test('Enter takes what it was pressed for, also when that arrives a moment later', async () => {
  const onPick = vi.fn();
  const panel = (found: string[]) => commands(() => found, onPick);
  const screen = await render(panel([]));
  await userEvent.type(screen.getByRole('combobox'), 'bold{Enter}');
  await screen.rerender(panel(['Bold', 'Italic']));
  await expect.poll(() => onPick.mock.calls).toEqual([['Bold']]);

  await screen.rerender(panel([]));
  await userEvent.type(screen.getByRole('combobox'), '{Enter}x');
  await screen.rerender(panel(['Other']));
  expect(onPick).toHaveBeenCalledTimes(1);
});
