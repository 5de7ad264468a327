/*
 * Drives the mail dialogs in a browser the way a writer would: it fills the fields, presses Escape
 * or the send button, and looks at the notices and at what reached fetch. The page and its doors
 * are bare objects with just what the form reads, and the network answers come from a stubbed
 * fetch. NoticeHost is rendered beside the dialog where toasts or the closing question matter,
 * since a toast outlives the form. Unsent mails and the session are shared between the tests, so a
 * test that changes them has to put them back.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { NoticeHost } from '../../../core/kit/notices/notice-host.tsx';
import { session } from '../../../core/session/session.ts';
import type { DeskPage } from '../../../editor/shell-frame/desk-page.ts';
import type { ToolDoors } from '../document-tools.tsx';
import { EmailFileDialog, EmailPeopleDialog } from './email-dialogs.tsx';

afterEach(async () => {
  // Unmounts first, so no dialog is still up when the real fetch is back.
  await cleanup();
  vi.unstubAllGlobals();
});

const desk = {
  filePath: 'ws/Plan.html',
  // Gives 'Plan' as the title, so 'Plan' is also the subject of an untouched mail.
  readText: () => '<title>Plan</title>',
  isOpen: () => true,
} as DeskPage;
const doors = { pageId: () => 'p1' } as ToolDoors;

test('a mail that was begun goes only when its writer says so, and an untouched one at once', async () => {
  const onClose = vi.fn();
  await render(
    <>
      <EmailFileDialog page={desk} doors={doors} message={{}} onClose={onClose} />
      <NoticeHost />
    </>,
  );
  const message = page.getByLabelText('Message');
  await expect.element(message).toBeVisible();
  await userEvent.keyboard('{Escape}');
  // Nothing differs from the mail as it opened, so no question comes. onClose is a mock and leaves
  // the dialog mounted, which lets the test go on typing.
  expect(onClose).toHaveBeenCalledOnce();
  await message.fill('Dear Carla');
  await userEvent.keyboard('{Escape}');
  const question = page.getByRole('dialog', { name: 'Close without sending?' });
  await question.getByRole('button', { name: 'Cancel' }).click();
  await expect.element(message).toHaveValue('Dear Carla');
  // Still the one call from before: Cancel keeps the dialog.
  expect(onClose).toHaveBeenCalledOnce();
  await userEvent.keyboard('{Escape}');
  await question.getByRole('button', { name: 'Close without sending' }).click();
  await expect.poll(() => onClose.mock.calls.length).toBe(2);
});

test('a mail that is being written stays while its page is known by no id, as after a new name', async () => {
  const dialog = (pageId: string | null) => (
    <EmailFileDialog page={desk} doors={{ ...doors, pageId: () => pageId }} message={{}} onClose={() => {}} />
  );
  const screen = await render(dialog('p2'));
  await page.getByLabelText('Message').fill('Dear Carla');
  // MailDialog holds on to 'p2' while the id is null, so the form isn't unmounted and its state
  // stays.
  await screen.rerender(dialog(null));
  await screen.rerender(dialog('p2'));
  await expect.element(page.getByLabelText('Message')).toHaveValue('Dear Carla');
});

test('a mail that was closed while it left, and then failed, is there again with the reason until it has left', async () => {
  // The stub reads this variable at each fetch, so a new promise put here later answers the next
  // send.
  let answered = Promise.withResolvers<Response>();
  vi.stubGlobal('fetch', () => answered.promise);
  const dialog = (isOpen: boolean) => (
    <>
      {isOpen && <EmailFileDialog page={desk} doors={doors} message={{}} onClose={() => {}} />}
      <NoticeHost />
    </>
  );
  const screen = await render(dialog(true));
  await page.getByTestId('mail-to').fill('carla@example.com');
  await page.getByLabelText('Message').fill('Dear Carla');
  await page.getByTestId('send-mail').click();
  await expect.element(page.getByTestId('send-mail')).toBeDisabled();
  // Unmounts the form while the request is pending; NoticeHost stays to show the toast.
  await screen.rerender(dialog(false));
  // Not a NotMade, so the writer gets the general reason and not the word 'offline'.
  answered.reject(new TypeError('offline'));
  await expect.element(page.getByTestId('toast').getByRole('button', { name: 'Open the mail' })).toBeVisible();
  // A new form finds the returned mail by its route.
  await screen.rerender(dialog(true));
  await expect.element(page.getByLabelText('Message')).toHaveValue('Dear Carla');
  await expect.element(page.getByTestId('mail-to')).toHaveValue('carla@example.com');
  await expect.element(page.getByRole('alert')).toHaveTextContent('The mail could not be sent. Try again.');
  answered = Promise.withResolvers();
  await page.getByTestId('send-mail').click();
  await screen.rerender(dialog(false));
  answered.resolve(Response.json({}));
  await expect.element(page.getByText('The mail is on its way.')).toBeVisible();
  // The second send went through, so the mail was forgotten and a new form starts afresh.
  await screen.rerender(dialog(true));
  await expect.element(page.getByLabelText('Message')).toHaveValue('');
});

test('a mail goes to all whom it names, or to nobody while one of the addresses can’t be read', async () => {
  const sent = vi.fn(async (_address: string, _init: RequestInit) => Response.json({}));
  vi.stubGlobal('fetch', sent);
  await render(
    <>
      <EmailFileDialog page={desk} doors={{ ...doors, pageId: () => 'p3' }} message={{}} onClose={() => {}} />
      <NoticeHost />
    </>,
  );
  await page.getByTestId('mail-to').fill('Carla Diaz <carla@example.com>, ben@');
  await page.getByTestId('send-mail').click();
  await expect.element(page.getByText('“ben@” isn’t an email address. Check it and try again.')).toBeVisible();
  await expect.element(page.getByTestId('mail-to')).toHaveFocus();
  await page.getByTestId('mail-to').fill('carla@example.com, ben; ann@example.com');
  await page.getByTestId('send-mail').click();
  await expect
    .element(page.getByText('“carla@example.com, ben” isn’t an email address. Check it and try again.'))
    .toBeVisible();
  expect(sent).not.toHaveBeenCalled();
  await page
    .getByTestId('mail-to')
    .fill('Diaz, Carla <carla@example.com>; "Okafor, Ben" <ben@example.com>; ann@example.com');
  await page.getByTestId('send-mail').click();
  await expect.poll(() => sent.mock.calls.length).toBe(1);
  // Names are dropped and the order is kept; the commas in 'Diaz, Carla' and in the quoted name
  // split nobody.
  expect((await new Response(sent.mock.calls[0]![1].body).json()).to).toEqual([
    'carla@example.com',
    'ben@example.com',
    'ann@example.com',
  ]);
});

test('a mail that reaches nobody stays open with its words', async () => {
  // The request itself succeeds here, yet the form treats zero recipients as a failure.
  vi.stubGlobal('fetch', async () => Response.json({ sent: 0 }));
  const onClose = vi.fn();
  await render(
    <>
      <EmailPeopleDialog page={desk} doors={doors} message={{}} onClose={onClose} />
      <NoticeHost />
    </>,
  );
  await page.getByLabelText('Message').fill('Please read it');
  await page.getByTestId('send-mail').click();
  await expect.element(page.getByText('Nobody would get this mail', { exact: false })).toBeVisible();
  await expect.element(page.getByLabelText('Message')).toHaveValue('Please read it');
  expect(onClose).not.toHaveBeenCalled();
});

test('whoever has no account, or names hundreds of people, is told so before anything is sent', async () => {
  const sent = vi.fn(async () => Response.json({ sent: 1 }));
  vi.stubGlobal('fetch', sent);
  const send = async (addresses: string) => {
    await page.getByTestId('mail-to').fill(addresses);
    await page.getByTestId('send-mail').click();
  };
  await render(
    <>
      <EmailFileDialog page={desk} doors={doors} message={{}} onClose={() => {}} />
      <NoticeHost />
    </>,
  );
  // p0 to p50 makes 51 different addresses, one over the limit.
  await send(Array.from({ length: 51 }, (_, number) => `p${number}@example.com`).join(', '));
  await expect.element(page.getByText('Write to at most 50 people at once.')).toBeVisible();
  const before = session.get();
  session.set({ user: { id: 'guest', displayName: 'Guest', email: null, isGuest: true }, authChecked: true });
  await send('carla@example.com');
  await expect.element(page.getByText('Make an account first.')).toBeVisible();
  expect(sent).not.toHaveBeenCalled();
  // The session is shared, so the guest must not stay for what runs next.
  session.set(before);
});
