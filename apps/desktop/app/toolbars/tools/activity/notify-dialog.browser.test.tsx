/*
 * Renders the dialog against a stubbed `fetch` that first refuses to read and then answers 'mine',
 * while a PUT fails throughout. One test walks from the failed read over the retry to a choice
 * that is taken back.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { DocumentToolProps } from '../document-tools.tsx';
import { NotifyDialog } from './notify-dialog.tsx';

afterEach(() => vi.unstubAllGlobals());

test('nothing counts as chosen that couldn’t be read, and a choice that isn’t kept goes back', async () => {
  // The stub reads this on each call, so raising it to 200 later lets the retry succeed without
  // stubbing again.
  let status = 500;
  vi.stubGlobal('fetch', async (_: string, { method }: RequestInit) =>
    Response.json({ comments: 'mine' }, { status: method === 'PUT' ? 500 : status }),
  );
  const props = { doors: { pageId: () => 'p1' }, onClose() {} } as unknown as DocumentToolProps;
  await render(<NotifyDialog {...props} />);
  const [all, mine] = [page.getByRole('radio').nth(0), page.getByRole('radio').nth(1)];
  await expect.element(page.getByTestId('unread')).toBeVisible();
  await expect.element(all).not.toBeChecked();
  status = 200;
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect.element(mine).toBeChecked();
  await all.click();
  await expect.element(mine).toBeChecked();
});
