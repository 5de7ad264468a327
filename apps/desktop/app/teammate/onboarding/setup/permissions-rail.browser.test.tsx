/*
 * Runs the rail in a real browser, with a bridge whose statuses live in a variable of the test.
 * Opening a permission changes that variable, and the rail learns of it only by asking `state`
 * again, as it does on window focus and when the sheet closes.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../../core/kit/look.css';
import { translateStandalone } from '../../../core/words/translate.ts';
import type { PermStatuses } from '../steps/allow/permissions.ts';
import { PermissionsRail } from './permissions-rail.tsx';

test('the door counts what is open, stays while its sheet is, and goes when all is allowed', async () => {
  let statuses: PermStatuses = { photos: 'todo', 'folder-desktop': 'denied', 'folder-documents': 'on' };
  const bridge = {
    available: () => true,
    state: async () => ({
      platform: 'mac' as const,
      statuses,
      memory: { asked: {}, declined: {} },
      watching: null,
    }),
    async open(id: string) {
      statuses = { ...statuses, [id]: 'on' };
    },
  };
  const screen = await render(<PermissionsRail t={translateStandalone} ready={false} bridge={bridge} />);
  const door = page.getByTestId('open-permissions');
  // Two are open already, but without `ready` the rail neither reads nor shows anything.
  await expect.element(door).not.toBeInTheDocument();
  await screen.rerender(<PermissionsRail t={translateStandalone} ready bridge={bridge} />);
  await expect.element(door).toHaveTextContent('2 permissions are open');
  await door.click();
  await page.getByRole('button', { name: 'Ask me now' }).click();
  await expect.element(page.getByRole('button', { name: 'Continue' })).toBeVisible();
  // Stands for the return from the system's settings. The rail reads again and counts 0, so the
  // door goes, while the sheet stays up for Escape to close.
  window.dispatchEvent(new Event('focus'));
  await expect.element(door).not.toBeInTheDocument();
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
});
