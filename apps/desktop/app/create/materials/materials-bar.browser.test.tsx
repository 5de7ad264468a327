/*
 * Renders the bar in a real browser next to the host that shows its question, and walks through
 * deleting one of two files, first refused and then confirmed. A stubbed fetch plays the service
 * and keeps the list of files, so what the card shows afterwards depends on the request that was
 * sent.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { NoticeHost } from '../../core/kit/notices/notice-host.tsx';
import { MaterialsBar } from './materials-bar.tsx';

test('a file goes away for the whole workspace only when the person says so once more', async () => {
  const permissions = { use: true, delete: true };
  const about = { mimeType: 'text/plain', status: 'READY', sizeBytes: 9, permissions };
  let files = ['plan.txt', 'prices.txt'];
  const deleted: string[] = [];
  // Ids equal file names here, so the last part of the address says which file to take from the
  // list.
  vi.stubGlobal('fetch', async (address: string, { method }: RequestInit = {}) => {
    if (method !== 'DELETE') return Response.json(files.map((id) => ({ id, originalFileName: id, ...about })));
    const id = address.split('/').at(-1)!;
    deleted.push(id);
    files = files.filter((file) => file !== id);
    return Response.json({ success: true });
  });
  onTestFinished(() => void vi.unstubAllGlobals());
  const screen = await render(
    <>
      <MaterialsBar wsSlug="ws" />
      <NoticeHost />
    </>,
  );
  await screen.getByTestId('materials-open').click();
  const remove = screen.getByRole('button', { name: /^Delete “plan.txt”/ });
  await remove.click();
  await screen.getByRole('button', { name: 'Cancel' }).click();
  // The card closes for the question, so seeing the button again proves that it was reopened after
  // the refusal.
  await expect.element(remove).toBeVisible();
  expect(deleted).toEqual([]);
  await remove.click();
  await screen.getByRole('button', { name: 'Delete for everyone' }).click();
  await expect.element(screen.getByText('prices.txt')).toBeVisible();
  await expect.element(screen.getByText('plan.txt', { exact: true })).not.toBeInTheDocument();
  expect(deleted).toEqual(['plan.txt']);
});
