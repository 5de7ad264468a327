/*
 * Drives the picker through its search field and its button, and checks which place is handed to
 * onPick. The first test searches the given tree; the other two pass an onSearch whose promise may
 * never settle, which holds the picker in its busy state. Together they keep one rule: what is
 * picked must belong to the words in the field now.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { FolderPicker } from './folder-picker.tsx';

test('the button picks the folder that a search has found, and never the place that it hides', async () => {
  const onPick = vi.fn();
  const tree = ['Archive', 'Letters'].map((name) => ({ name, path: `ws/${name}` }));
  const about = { tree, rootLabel: 'Office', value: null, confirmVerb: 'Move', onPick, onCancel() {} };
  const screen = await render(<FolderPicker {...about} />);
  const field = screen.getByTestId('folder-search');
  const button = screen.getByTestId('pick-folder');
  // Matches no folder, so there is no marked row to pick, and the workspace's root must not be
  // taken in its stead.
  await field.fill('Lettrs');
  await expect.element(button).toBeDisabled();
  await field.fill('Letters');
  await button.click();
  // With the words gone the button means the current place again: the root, which is null.
  await field.fill('');
  await button.click();
  expect(onPick.mock.calls).toEqual([['ws/Letters'], [null]]);
});

test('nothing is picked that was found for other words, while a search is on its way', async () => {
  const onPick = vi.fn();
  const archive = { name: 'Archive', path: 'ws/Archive' };
  const onSearch = (query: string) =>
    query === 'Archive' ? Promise.resolve([archive]) : new Promise<never>(() => {});
  const about = { tree: [], rootLabel: 'Office', value: null, confirmVerb: 'Move', onPick, onCancel() {} };
  const screen = await render(<FolderPicker {...about} onSearch={onSearch} />);
  const field = screen.getByTestId('folder-search');
  const button = screen.getByTestId('pick-folder');
  await field.fill('Archive');
  // Retries until the search delay has passed and the answer is in.
  await expect.element(button).toBeEnabled();
  await field.fill('Letters');
  await expect.element(button).toBeDisabled();
  // Focus is still in the field, so this tries the keyboard's way round the disabled button.
  await userEvent.keyboard('{Enter}');
  expect(onPick).not.toHaveBeenCalled();
});

test('nor what was found for the same words before, as in another workspace', async () => {
  const archive = { name: 'Archive', path: 'ws/Archive' };
  // Only the first search is answered; the second stays open for good.
  const onSearch = vi.fn(() => new Promise<never>(() => {})).mockResolvedValueOnce([archive] as never);
  const about = { tree: [], rootLabel: 'Office', value: null, confirmVerb: 'Move', onPick() {}, onCancel() {} };
  const screen = await render(<FolderPicker {...about} onSearch={onSearch} />);
  const field = screen.getByTestId('folder-search');
  const button = screen.getByTestId('pick-folder');
  await field.fill('Archive');
  await expect.element(button).toBeEnabled();
  // Emptying the field has to forget the answer, or the same words would match it again at once.
  await field.fill('');
  await field.fill('Archive');
  await expect.element(button).toBeDisabled();
});
