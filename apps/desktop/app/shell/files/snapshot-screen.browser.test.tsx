/*
 * Takes the snapshot dialog through four openings for two folders, to check that a typed name is
 * held for each folder apart. Escape closes the dialog but leaves the name, and keeping the
 * version clears it. The stubbed fetch answers each request with an empty object, so the keeping
 * succeeds, and the count of onClose calls shows when a step is through.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { SnapshotScreen } from './snapshot-screen.tsx';

test('the name of a version outlasts Escape, until the version is kept', async () => {
  vi.stubGlobal('fetch', async () => Response.json({}));
  onTestFinished(() => void vi.unstubAllGlobals());
  const onClose = vi.fn();
  const open = (folderPath: string) => render(<SnapshotScreen about={{ folderPath }} onClose={onClose} />);
  const name = page.getByRole('textbox');
  const first = await open('w/fair');
  await name.fill('Before the fair');
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => onClose.mock.calls.length).toBe(1);
  await first.unmount();
  const other = await open('w/other');
  await expect.element(name).toHaveValue('');
  await other.unmount();

  const again = await open('w/fair');
  await expect.element(name).toHaveValue('Before the fair');
  await userEvent.type(name, '{Enter}');
  await expect.poll(() => onClose.mock.calls.length).toBe(2);
  await again.unmount();
  await open('w/fair');
  await expect.element(name).toHaveValue('');
});
