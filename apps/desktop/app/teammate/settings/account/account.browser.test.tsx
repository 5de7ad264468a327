/*
 * Runs the account step of the settings in a real browser against a scripted host and a stubbed
 * `fetch`. Each test fills a table of routes with answers, often reading local variables, so that
 * the service can change its mind halfway through. The page is then used as a person would use it,
 * and the tests look at what it shows, what was sent and what the host was told. The session and
 * the linked number live in stores outside the page, so they are set again before each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../../core/kit/look.css';
import { session } from '../../../core/session/session.ts';
import { scriptedHost } from '../../thread/scripted/scripted-host.ts';
import { ScriptedSettings } from '../scripted/scripted-settings.tsx';
import { ownPhone } from './phone/own-phone.ts';

const BROWSER = { shareFolders: false, searchesHere: false, savesToDisk: false, startAtLogin: false };

type Answer = [status: number, body: unknown];

/** What was asked, with its body. */
let asked: string[];
/**
 * Keyed by method and path as the stub builds them, such as `PUT /teammate/grow/find`. The path
 * has no `/api/v1` and no query.
 */
let answers: Record<string, (body: never) => Answer>;

beforeEach(() => {
  asked = [];
  // The store outlives a render, so a number from one test would otherwise be there in the next.
  ownPhone.set(null);
  session.set({
    user: { id: 'ada', displayName: 'Ada', email: 'ada@lumivex.test', emailVerified: true },
    authChecked: true,
  });
  vi.stubGlobal('fetch', async (address: string | URL, { method = 'GET', body }: RequestInit = {}) => {
    const route = `${method} ${new URL(address, location.href).pathname.replace('/api/v1', '')}`;
    const given = await new Response(body).text();
    // Reads are left out, so `asked` holds just what would change something at the service.
    if (method !== 'GET') asked.push(`${route} ${given}`.trim());
    // An empty body is parsed as `null`, and a route without an entry is answered with 404, so a
    // test lists just the routes it needs.
    const [status, said] = answers[route]?.(JSON.parse(given || 'null') as never) ?? [404, {}];
    return new Response(JSON.stringify(said), { status });
  });
});
afterEach(() => vi.unstubAllGlobals());

const account = (host = scriptedHost()) =>
  render(<ScriptedSettings host={host} steps={['settings:account']} />).then(() => host);

test('a number is linked after signing in again, and friends can then find the person by it', async () => {
  // The service's side of the story: signing in sets `isFresh`, and the right code sets `phone`.
  // The later answers read both.
  let [isFresh, phone] = [false, null as string | null];
  const fresh = (answer: Answer): Answer => (isFresh ? answer : [403, { error: 'RecentSignInRequired' }]);
  answers = {
    'GET /auth/phone/config': () => [200, { enabled: true, countries: ['DE', 'GB'], defaultCountry: 'GB' }],
    'GET /teammate/account/phone': () => [200, { phone }],
    'GET /teammate/grow/find': () => [200, { findable: false, hasNumber: phone !== null, numberHint: '•• 56' }],
    'PUT /teammate/grow/find': () => [500, {}],
    'POST /teammate/account/phone/start': () => fresh([200, { success: true }]),
    'POST /auth/login': () => {
      isFresh = true;
      return [200, { token: 't', user: { id: 'ada' } }];
    },
    'POST /teammate/account/phone/verify': ({ code }: { code: string }) => {
      if (code !== '123456') return [400, { error: 'WrongCode' }];
      phone = '+447400123456';
      return [200, { phone }];
    },
  };
  const host = await account(scriptedHost({}, { caps: BROWSER }));
  const number = page.getByRole('textbox', { name: 'Phone number' });
  await expect.element(page.getByTestId('findable')).toBeDisabled();
  await number.fill('12');
  await page.getByTestId('phone-send').click();
  await expect.element(page.getByRole('alert').filter({ hasText: 'doesn’t look like' })).toBeVisible();
  // Two digits are refused on the page itself, before any request.
  expect(asked).toEqual([]);

  await number.fill('+44 7400 123456');
  await page.getByTestId('phone-send').click();
  // The first request gets a 403, which brings up the password. After it the code field appears
  // without another press on send, because the refused request is run again.
  await page.getByLabelText('Your password').fill('secret');
  await page.getByTestId('again-password').click();
  const code = page.getByRole('textbox', { name: 'Code' });
  await expect.element(code).toHaveFocus();
  // Five digits are too few, so nothing goes to the service.
  await code.fill('12345');
  await page.getByTestId('code-submit').click();
  expect(asked.filter((one) => one.includes('verify'))).toEqual([]);
  await code.fill('999 999');
  await page.getByTestId('code-submit').click();
  await expect
    .element(page.getByText('This isn’t the code that we sent. Check it and try again.'))
    .toBeVisible();
  await expect.element(code).toHaveValue('');
  await expect.element(code).toHaveFocus();
  // As an Arabic keyboard writes 123 456.
  await code.fill('١٢٣ ٤٥٦');
  // The stub takes nothing but `123456`, so the digits must have been turned into Latin ones and
  // the space removed.
  await page.getByTestId('code-submit').click();
  await expect.element(page.getByText('+44 7400 123456')).toBeVisible();

  const findable = page.getByTestId('findable');
  // The switch wakes up without a reload, because linking changes the number that its row reads
  // by.
  await expect.element(findable).toBeEnabled();
  await findable.click();
  // The service answers 500 here, so the person is told and the switch stays off.
  await vi.waitFor(() => expect(host.calls).toContainEqual(['say', 'That couldn’t be saved. Try again.']));
  await expect.element(findable).not.toBeChecked();
});

test('passkeys that can’t be read are no missing ones', async () => {
  let status = 500;
  answers = {
    'GET /teammate/passkeys': () => [status, { passkeys: [{ id: 'a', createdAt: '2026-03-09T10:00:00Z' }] }],
  };
  await account();
  await expect.element(page.getByTestId('unread')).toBeVisible();
  status = 200;
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect.element(page.getByTestId('passkey-remove')).toBeVisible();
});

test('a passkey that is removed goes from the list only when the service has done it', async () => {
  let isRefused = true;
  // The slash in the id must be escaped in the path. Otherwise the DELETE would match no route in
  // the table.
  answers = {
    'GET /teammate/passkeys': () => [200, { passkeys: [{ id: 'a/b', createdAt: '2026-03-09T10:00:00Z' }] }],
    'DELETE /teammate/passkeys/a%2Fb': () => (isRefused ? [403, {}] : [200, { success: true }]),
  };
  localStorage.setItem('lx_passkey_here:ada', '1');
  await account();
  await page.getByTestId('passkey-remove').click();
  // Enter on the open question dismisses it and gives the focus back to the button that opened it.
  // The second Enter asks again.
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByTestId('passkey-remove')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await page.getByTestId('sure').click();
  await expect.element(page.getByText('You aren’t allowed to do that.')).toBeVisible();
  // The refused removal must leave the mark that this device has a passkey. It goes once the last
  // passkey is really gone.
  expect(localStorage.getItem('lx_passkey_here:ada')).toBe('1');
  isRefused = false;
  await page.getByTestId('sure').click();
  await expect.element(page.getByTestId('sure')).not.toBeInTheDocument();
  await expect.element(page.getByTestId('passkey-remove')).not.toBeInTheDocument();
  expect(localStorage.getItem('lx_passkey_here:ada')).toBeNull();
});

test('what was learned goes with the sign-out only if it is ticked', async () => {
  answers = {};
  const caps = { ...BROWSER, keepsLearning: true, learnPlace: 'browser' } as const;
  // Signing out fails both times, so the page stays and the second try can be made with the box
  // ticked.
  const signOutDevice = vi.fn().mockRejectedValue(new Error('no line'));
  const host = await account(scriptedHost({}, { caps, signOutDevice }));
  await page.getByTestId('sign-out').click();
  await vi.waitFor(() => expect(host.calls).toContainEqual(['say', 'That couldn’t be saved. Try again.']));
  await page.getByRole('checkbox').click();
  await expect.element(page.getByText('Your other devices keep theirs.')).toBeVisible();
  await page.getByTestId('sign-out').click();
  await vi.waitFor(() => expect(signOutDevice.mock.calls).toEqual([[undefined], [{ eraseLearned: true }]]));
});
