import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { FolderPicker } from './folder-picker.tsx';

test('the button picks the folder that a search has found, and never the place that it hides', async () => {
  const onPick = vi.fn();
  const tree = ['Archive', 'Letters'].map((name) => ({ name, path: `ws/${name}` }));
  const about = { tree, rootLabel: 'Office', value: null, confirmVerb: 'Move', onPick, onCancel() {} };
  const screen = await render(<FolderPicker {...about} />);
  const field = screen.getByTestId('folder-search');
  const button = screen.getByTestId('pick-folder');
  await field.fill('Lettrs');
  await expect.element(button).toBeDisabled();
  await field.fill('Letters');
  await button.click();
  await field.fill('');
  await button.click();
  expect(onPick.mock.calls).toEqual([['ws/Letters'], [null]]);
});
