import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { takeFrameReport } from '../reports/frame-reports.ts';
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

test.each([
  ['Ita', 'Italic'],
  ['', 'Bold'],
])(
  'Enter waits for the letters "%s" that were typed before the panel had the keyboard',
  async (letters, picked) => {
    const onPick = vi.fn();
    const page = document.body.appendChild(document.createElement('iframe'));
    page.focus();
    const find = (query: string) => ['Bold', 'Italic'].filter((name) => name.startsWith(query));
    // However busy the machine is, Enter is pressed right after the panel has opened.
    const clock = vi.spyOn(performance, 'now').mockReturnValue(performance.now());
    const screen = await render(commands(find, onPick));
    const enter = new KeyboardEvent('keydown', { key: 'Enter', bubbles: true });
    const field = screen.getByRole('combobox').element();
    field.dispatchEvent(enter);
    clock.mockRestore();
    expect(onPick).not.toHaveBeenCalled();
    // What follows isn't written into the search.
    const next = new KeyboardEvent('keydown', { key: 'x', bubbles: true, cancelable: true });
    expect(field.dispatchEvent(next)).toBe(false);
    takeFrameReport('doc:typed-ahead', { letters });
    await expect.poll(() => onPick.mock.calls).toEqual([[picked]]);
    page.remove();
  },
);
