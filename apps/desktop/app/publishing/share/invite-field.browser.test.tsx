import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { InviteField } from './invite-field.tsx';

afterEach(() => {
  vi.unstubAllGlobals();
  return cleanup();
});

test('who types the next address while an invitation is on its way keeps it', async () => {
  vi.stubGlobal('fetch', async () => Response.json({ contacts: [] }));
  const sent = Promise.withResolvers<boolean>();
  const screen = await render(<InviteField workspaceId="w" busy={false} onInvite={() => sent.promise} />);
  const who = screen.getByTestId('share-who');
  await who.fill('mia@a.test');
  await screen.getByTestId('share-invite').click();
  await who.fill('ben@a.test');
  sent.resolve(true);
  await new Promise((resolve) => setTimeout(resolve, 50));
  await expect.element(who).toHaveValue('ben@a.test');
});

test('after an invitation the next person can be typed at once', async () => {
  vi.stubGlobal('fetch', async () => Response.json({ contacts: [] }));
  const screen = await render(<InviteField workspaceId="w" busy={false} onInvite={async () => true} />);
  const who = screen.getByTestId('share-who');
  await who.fill('mia@a.test');
  await screen.getByTestId('share-invite').click();
  await expect.element(who).toHaveFocus();
  await userEvent.keyboard('ben@a.test');
  await expect.element(who).toHaveValue('ben@a.test');
});
