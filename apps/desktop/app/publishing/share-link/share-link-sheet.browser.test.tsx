import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { currentNotices } from '../../core/kit/notices/notices.ts';
import { ShareLinkSheet } from './share-link-sheet.tsx';
import { shareTargetForPath } from './share-target.ts';

afterEach(() => {
  vi.unstubAllGlobals();
  return cleanup();
});

// The answer is the same `link` object with the last body written over it, so a change that was
// sent is still there when the link is read again. Before anything is sent, `sent.at(-1)` is
// undefined, which `Object.assign` passes over.
test('a page beside the folders can be shared with the answers to its form', async () => {
  const link = { id: 'l1', role: 'VIEWER', url: 'http://x/s/1', includeResponses: false };
  const sent: unknown[] = [];
  vi.stubGlobal('fetch', async (_address: string, { body }: RequestInit = {}) => {
    if (body) sent.push(JSON.parse(await new Response(body).text()));
    return Response.json(Object.assign(link, sent.at(-1)));
  });
  const readCollects = async (path: string) => path === 'ws/Sign up.html';
  const sheet = (path: string) => (
    <ShareLinkSheet target={shareTargetForPath(path)!} readCollects={readCollects} onClose={() => {}} />
  );
  const screen = await render(sheet('ws/Sign up.html'));
  const answers = screen.getByTestId('link-answers');
  await answers.click();
  await expect.element(answers).toBeChecked();
  expect(sent).toEqual([{ includeResponses: true }]);
  await screen.rerender(sheet('ws/Plan.html'));
  // While a link is being read the switch is missing anyway, so the test first waits until the
  // link of the second page stands there.
  await expect.element(screen.getByTestId('copy-link')).toBeVisible();
  await expect.element(answers).not.toBeInTheDocument();
});

test('the next address can be typed while the link is on its way to the first', async () => {
  const link = { id: 'l1', role: 'VIEWER', url: 'http://x/s/1' };
  let goOn = () => {};
  const mails: unknown[] = [];
  vi.stubGlobal('fetch', async (_address: string, { method, body }: RequestInit = {}) => {
    // Only the mail is held; reading the link answers at once.
    if (method === 'POST') {
      mails.push(body);
      await new Promise<void>((resolve) => {
        goOn = resolve;
      });
    }
    return Response.json(link);
  });
  const target = shareTargetForPath('ws/Plan.html')!;
  const screen = await render(<ShareLinkSheet target={target} onClose={() => {}} />);
  const field = screen.getByRole('textbox');
  await field.fill('mia@x.test');
  await screen.getByRole('button', { name: 'Send' }).click();
  // The same address again while its mail is still held: `send` finds it in `goesTo` and returns,
  // which is why one mail is counted at the end.
  await userEvent.type(field, '{Enter}');
  await field.fill('leo@x.test');
  // The field says leo by now and the mail went to mia, so the sheet names mia as the receiver and
  // leaves the field as it is.
  goOn();
  await expect.element(screen.getByText(/on its way to mia@x\.test/)).toBeVisible();
  await expect.element(field).toHaveValue('leo@x.test');
  expect(mails).toHaveLength(1);
});

test('a link that is sent while its role is still being changed goes out afterwards', async () => {
  const asked: string[] = [];
  let goOn = () => {};
  vi.stubGlobal('fetch', async (_address: string, { method = 'GET' }: RequestInit = {}) => {
    asked.push(method);
    // Holds the change of the role until `goOn` is called. The link starts as VIEWER, and what
    // comes back after a change says EDITOR.
    if (method === 'PATCH')
      await new Promise<void>((resolve) => {
        goOn = resolve;
      });
    return Response.json({ id: 'l1', role: method === 'GET' ? 'VIEWER' : 'EDITOR', url: 'http://x/s/1' });
  });
  const target = shareTargetForPath('ws/Plan.html')!;
  const screen = await render(<ShareLinkSheet target={target} onClose={() => {}} />);
  await screen.getByRole('combobox').selectOptions('EDITOR');
  await screen.getByRole('textbox').fill('mia@x.test');
  await screen.getByRole('button', { name: 'Send' }).click();
  // The button has been pressed, but no POST has gone out: the mail waits for the PATCH.
  expect(asked).toEqual(['GET', 'PATCH']);
  goOn();
  await expect.element(screen.getByText(/on its way to mia@x\.test/)).toBeVisible();
  expect(asked).toEqual(['GET', 'PATCH', 'POST']);
});

test('a link that is turned off while it is being sent goes off afterwards, and whoever has closed the sheet hears when it doesn’t', async () => {
  const asked: string[] = [];
  let goOn = () => {};
  vi.stubGlobal('fetch', async (address: string, { method = 'GET' }: RequestInit = {}) => {
    // Reading is left out of the count, so the first entry is the mail and the second is the
    // turning off.
    if (method !== 'GET') asked.push(`${method} ${address.split('/').at(-1)}`);
    // The held mail still finds a length of 1 when it goes on, because the DELETE is asked only
    // after the mail has been answered. So the mail succeeds and the second request gets the 500.
    if (asked.length === 1)
      await new Promise<void>((resolve) => {
        goOn = resolve;
      });
    if (asked.length === 2) return Response.json({}, { status: 500 });
    return Response.json({ id: 'l1', role: 'VIEWER', url: 'http://x/s/1' });
  });
  const target = shareTargetForPath('ws/Plan.html')!;
  const screen = await render(<ShareLinkSheet target={target} onClose={() => {}} />);
  await screen.getByRole('textbox').fill('mia@x.test');
  await screen.getByRole('button', { name: 'Send' }).click();
  await screen.getByTestId('link-off').click();
  // The second press finds `isEnding` set and does nothing; otherwise there would be a third
  // request.
  await screen.getByTestId('link-off').click();
  expect(asked).toHaveLength(1);
  // The sheet is gone before the mail is through. The waiting work goes on without it, and its
  // failure has to appear as a notice, since there is no sheet left to show it.
  await screen.unmount();
  goOn();
  await expect
    .poll(() => currentNotices().toasts.map(({ message }) => message))
    .toEqual([expect.stringContaining('it still works')]);
  expect(asked).toHaveLength(2);
});

test('a link whose role couldn’t be changed goes to nobody until the person sends it again', async () => {
  const asked: string[] = [];
  let refuse = () => {};
  vi.stubGlobal('fetch', async (_address: string, { method = 'GET' }: RequestInit = {}) => {
    asked.push(method);
    if (method === 'PATCH') {
      await new Promise<void>((resolve) => {
        refuse = resolve;
      });
      return Response.json({}, { status: 500 });
    }
    return Response.json({ id: 'l1', role: 'EDITOR', url: 'http://x/s/1' });
  });
  const target = shareTargetForPath('ws/Plan.html')!;
  const screen = await render(<ShareLinkSheet target={target} onClose={() => {}} />);
  await screen.getByRole('combobox').selectOptions('VIEWER');
  await screen.getByRole('textbox').fill('mia@x.test');
  const send = screen.getByRole('button', { name: 'Send' });
  // This press waits behind the change of the role. When that is refused, the mail is dropped and
  // not sent with the old role, EDITOR.
  await send.click();
  refuse();
  await expect.element(screen.getByRole('alert')).not.toBeEmptyDOMElement();
  await expect.element(screen.getByRole('combobox')).toHaveValue('EDITOR');
  // No POST so far. The next press sends, because the dropped one has also cleared the address
  // from `goesTo`.
  expect(asked).toEqual(['GET', 'PATCH']);
  await send.click();
  await expect.element(screen.getByText(/on its way to mia@x\.test/)).toBeVisible();
});

test('whoever shares a folder by a link hears that people stay in it without the link, and of a page they don’t', async () => {
  vi.stubGlobal('fetch', async () => Response.json({ id: 'l1', role: 'VIEWER', url: 'http://x/s/1' }));
  // A page within a folder starts with the folder as its target, so both choices are offered.
  const target = shareTargetForPath('ws/Trip/Plan.html')!;
  const screen = await render(<ShareLinkSheet target={target} onClose={() => {}} />);
  const stays = screen.getByText(/Whoever has come in by this link stays/);
  await expect.element(stays).toBeVisible();
  await screen.getByText('Only this file').click();
  await expect.element(stays).not.toBeInTheDocument();
  // The link can be turned off here too; only the words about staying belong to the folder.
  await expect.element(screen.getByTestId('link-off')).toBeVisible();
});
