/*
 * Drives the invite field, alone and inside the share dialog, with real typing and clicks against
 * a replaced `fetch`. The tests cover the moments when input and answers overlap: text typed while
 * an invitation is pending, Enter with a suggestion in sight, and Done with an address not yet
 * invited.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { InviteField } from './invite-field.tsx';
import { ShareDialog } from './share-dialog.tsx';

afterEach(() => {
  vi.unstubAllGlobals();
  // The promise is returned so that the next test starts only after the unmounting is finished.
  return cleanup();
});

test('who types the next address while an invitation is on its way keeps it', async () => {
  vi.stubGlobal('fetch', async () => Response.json({ contacts: [] }));
  // Resolved by hand, which keeps the invitation pending until the next address has been typed.
  const sent = Promise.withResolvers<boolean>();
  const screen = await render(<InviteField workspaceId="w" busy={false} onInvite={() => sent.promise} />);
  const who = screen.getByTestId('share-who');
  await who.fill('mia@a.test');
  await screen.getByTestId('share-invite').click();
  await who.fill('ben@a.test');
  sent.resolve(true);
  // The field holds the right text already, so checking at once would pass before the invitation's
  // aftermath had a chance to clear it.
  await new Promise((resolve) => setTimeout(resolve, 50));
  await expect.element(who).toHaveValue('ben@a.test');
});

test('after an invitation the next person can be typed at once', async () => {
  vi.stubGlobal('fetch', async () => Response.json({ contacts: [] }));
  const screen = await render(<InviteField workspaceId="w" busy={false} onInvite={async () => true} />);
  const who = screen.getByTestId('share-who');
  await who.fill('mia@a.test');
  await screen.getByTestId('share-invite').click();
  // No click comes before the next typing, so the focus has to return to the field by itself after
  // the button was pressed.
  await expect.element(who).toHaveFocus();
  await userEvent.keyboard('ben@a.test');
  await expect.element(who).toHaveValue('ben@a.test');
});

// "mi" begins the name Mia, so Enter picks her. "mia@a" is an address in the making, and "ia" is
// only the middle of the name, though her user id begins with it; both go out as typed, with no
// contact.
test.each([
  ['mi', 'mia@a.test'],
  ['mia@a', null],
  // It may be the beginning of somebody else's name, who isn't found yet.
  ['ia', null],
])('Enter after "%s", with Mia in sight, invites %s', async (typed, invited) => {
  vi.stubGlobal('fetch', async () =>
    Response.json([{ displayName: 'Mia', email: 'mia@a.test', userId: 'ia-7' }]),
  );
  const onInvite = vi.fn(async () => true);
  const screen = await render(<InviteField workspaceId="w" busy={false} onInvite={onInvite} />);
  await screen.getByTestId('share-who').click();
  await userEvent.keyboard(typed);
  // Suggestions come after a pause in typing, so Enter has to wait until Mia is really in the
  // list.
  await expect.element(screen.getByRole('option', { name: /Mia/ })).toBeInTheDocument();
  // While an input method is composing, Enter only confirms its text. It must neither pick Mia nor
  // invite, so the typed letters have to be unchanged afterwards.
  const composed = new KeyboardEvent('keydown', { key: 'Enter', isComposing: true, bubbles: true });
  screen.getByTestId('share-who').element().dispatchEvent(composed);
  await expect.element(screen.getByTestId('share-who')).toHaveValue(typed);
  await userEvent.keyboard('{Enter}');
  if (invited) {
    // The first Enter only puts the picked name into the field; the second one invites.
    await expect.element(screen.getByTestId('share-who')).toHaveValue('Mia');
    await userEvent.keyboard('{Enter}');
  }
  const picked = invited ? expect.objectContaining({ email: invited }) : null;
  // The whole list of calls is compared, so a second invitation would fail the test as well.
  await expect.poll(() => onInvite.mock.calls).toEqual([[invited ? 'Mia' : typed, picked, 'EDITOR']]);
});

// The second number is how often the dialog should close, and equally how often `onChanged` should
// be called.
test.each([
  [200, 1],
  [404, 0],
])(
  'whoever types an address and is done has shared with that person, or hears that it failed',
  async (status, closes) => {
    const sent: unknown[] = [];
    vi.stubGlobal('fetch', async (_address: string, { method, body }: RequestInit = {}) => {
      // Everything but a POST gets an empty folder, so `sent` records invitations only.
      if (method !== 'POST') return Response.json({ folderId: 'f', members: [], inherited: [], invited: [] });
      sent.push(JSON.parse(await new Response(body).text()).emailOrUserId);
      return Response.json({ folderId: 'f', message: 'User not found' }, { status });
    });
    const [onClose, onChanged] = [vi.fn(), vi.fn()];
    const item = { shareType: 'folder', itemId: 'w/Fair', itemName: 'Fair', canonicalPath: 'w/Fair' } as const;
    const screen = await render(
      <ShareDialog item={{ ...item, workspaceId: 'w' }} onChanged={onChanged} onClose={onClose} />,
    );
    await screen.getByTestId('share-who').fill('mia@a.test');
    // The second click lands while the first is being handled, and still only one invitation may
    // go out.
    await screen.getByRole('button', { name: 'Done' }).dblClick();
    // After a failure the address stays in the field, so it can be corrected without typing it
    // again.
    await expect.element(screen.getByTestId('share-who')).toHaveValue(closes ? '' : 'mia@a.test');
    if (!closes) await expect.element(screen.getByRole('alert')).not.toBeEmptyDOMElement();
    expect([sent, onClose.mock.calls.length]).toEqual([['mia@a.test'], closes]);
    expect(onChanged).toHaveBeenCalledTimes(closes);
  },
);
