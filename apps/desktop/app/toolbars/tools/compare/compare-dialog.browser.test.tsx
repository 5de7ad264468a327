import { afterEach, expect, test } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import type { DocumentToolProps } from '../document-tools.tsx';
import { CompareDialog } from './compare-dialog.tsx';

afterEach(() => cleanup());

test('a workspace whose documents can’t be read is not taken for one without others', async () => {
  let isDown = true;
  const otherDocuments = async () => {
    if (isDown) throw new Error('down');
    return [{ path: 'w/Plan.html', name: 'Plan' }];
  };
  const given = { doors: { otherDocuments }, page: {}, message: {} } as unknown as DocumentToolProps;
  const screen = await render(<CompareDialog {...given} onClose={() => {}} />);
  const unread = screen.getByTestId('unread');
  await expect.element(unread).toBeVisible();
  await expect.element(screen.getByText('There is no other document here.')).not.toBeInTheDocument();
  isDown = false;
  await unread.getByRole('button').click();
  await expect.element(screen.getByRole('button', { name: 'Plan' })).toBeVisible();
  await expect.element(unread).not.toBeInTheDocument();
});
