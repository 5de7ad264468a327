// The gates of what is shared: a folder with a new account, a link, and a page that was given to a class.
import { afterEach, expect, test, vi } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import { ApiError } from '../../../core/service/api-client.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { renderLegalConsent } from '../../frame/consent-line.tsx';
import { codeFromPath, PICK_DEVICE_KEY, pickName } from './class-pick.ts';
import { PickNameScreen } from './pick-name-screen.tsx';
import { accountProblem, folderAddress, openShareInvite, redeemShareInvite } from './share-invite.ts';
import { errorPhase } from './share-link.ts';

/**
 * Checks the gates of shared things mostly through their helpers, with fetch replaced by a fixed
 * answer. The tables map answers, errors and addresses to the state or text key that people get to
 * see. The pick of a name is tested twice: once for what its requests carry, and once on the
 * rendered screen. The address, the storage and the mocks are put back after each test.
 */
const home = location.pathname + location.search;
afterEach(async () => {
  await cleanup();
  vi.restoreAllMocks();
  history.replaceState(null, '', home);
  localStorage.clear();
});

/**
 * Builds a new Response for each call, because a body can be read only once.
 */
const answer = (body: unknown, status = 200) =>
  vi.spyOn(window, 'fetch').mockImplementation(async () => Response.json(body, { status }));

// A "not_found" that comes with a 200 is refused just like a real 404, and its own message isn't
// used. A 500 gets another key, as it says nothing about the link.
test.each([
  [{ status: 'pending' }, 200, 'open'],
  [{ status: 'consumed', alreadyRegistered: true }, 200, 'consumed'],
  [{ status: 'expired' }, 200, 'expired'],
  [{ status: 'not_found', message: 'no' }, 200, 'shareInvite.error.invalidOrExpired'],
  [null, 404, 'shareInvite.error.invalidOrExpired'],
  [{ message: 'Internal error' }, 500, 'inviteAccept.error.couldNotLoad'],
])('a share invite that answers %j with %i', async (body, status, outcome) => {
  answer(body, status);
  // Both ways end in one string, the state when it opens and the key when it is refused, so one
  // table covers both.
  const opened = openShareInvite('a/b').then(
    ({ state }) => state,
    ({ key }) => key,
  );
  expect(await opened).toBe(outcome);
  expect(vi.mocked(fetch).mock.calls[0]![0]).toContain('/share-invites/a%2Fb');
});

test('an account needs a name first, then a password of eight characters, which is sent as typed', async () => {
  const account = (displayName: string, password: string) => ({ displayName, password, locale: 'de' });
  // The first account is wrong in both ways and must name the missing name. The last password has
  // eight characters only if its spaces count, so it passes as long as nothing trims it.
  expect(
    [account('  ', 'short'), account('Mia', '1234567'), account('Mia', ' 234567 ')].map(accountProblem),
  ).toEqual(['shareInvite.error.nameRequired', 'shareInvite.error.passwordTooShort', null]);
  // The answer holds neither a token nor a folder. So nobody is signed in, and the address comes
  // from the path in the context: "a/B c" becomes "a%2FB%20c".
  const sent = answer({});
  const next = await redeemShareInvite('t', account(' Mia ', ' 234567 '), {
    status: 'pending',
    folderPath: 'a/B c',
  });
  expect(next).toBe('/app?folder=a%2FB%20c');
  const { body, credentials, headers } = sent.mock.calls[0]![1]!;
  expect(JSON.parse(String(body))).toEqual({ password: ' 234567 ', displayName: 'Mia', locale: 'de' });
  // The request carries no credentials setting and no header but the content type, so no session
  // of somebody else goes along with the new account.
  expect([credentials, headers]).toEqual([undefined, { 'Content-Type': 'application/json' }]);
  expect(folderAddress(undefined)).toBe('/app');
});

// A 410 is split by the code in its body, and an unknown code counts as a link that was turned
// off. An error that isn't an ApiError is always the general one.
test.each([
  [new ApiError(410, '', { error: 'ShareLinkTargetGone' }), 'gone'],
  [new ApiError(410, '', { error: 'Other' }), 'off'],
  [new ApiError(404, ''), 'invalid'],
  [new ApiError(0, ''), 'error'],
  [new TypeError('x'), 'error'],
])('the share link fails with %o', (error, phase) => expect(errorPhase(error)).toBe(phase));

test('the links of a consent stand where its language has them', async () => {
  // Gives back the key instead of a text, so the result shows which word went where. A placeholder
  // that isn't known, such as {x}, stays as written.
  const t = ((key: string) => key) as Translate;
  const screen = await render(<p>{renderLegalConsent('{privacy} und {terms}, {x}.', t)}</p>);
  expect(screen.container.textContent).toBe('auth.privacyPolicy und auth.termsOfService, {x}.');
  expect([...screen.container.querySelectorAll('a')].map(({ pathname }) => pathname)).toEqual([
    '/privacy',
    '/terms',
  ]);
});

// The second path has a broken escape that can't be decoded, and must give an empty code instead
// of an error. In the first, whatever follows the next slash is ignored.
test.each([
  ['/a/CO%20A7/x', 'CO A7'],
  ['/a/%E0%A4%A', ''],
  ['/b/COAST7', ''],
  ['/a/', ''],
])('%s has the class code "%s"', (pathname, code) => expect(codeFromPath(pathname)).toBe(code));

test('a pick is anonymous, comes from the same device each time, and opens only the web', async () => {
  // The service answers well, but with an address that isn't http or https, so pickName has to
  // throw instead of handing it on.
  const sent = answer({ url: 'javascript:alert(1)' });
  localStorage.setItem('token', 'secret');
  await expect(pickName('coast-7', 'p1')).rejects.toThrow();
  sent.mockResolvedValue(Response.json({ url: 'https://a.test/page' }));
  expect(await pickName('COAST7', 'p1')).toEqual({ kind: 'opened', address: 'https://a.test/page' });
  // "coast-7" and "COAST7" must reach the same route. Other requests are left out, and the refused
  // pick counts too, which makes two.
  const requests = sent.mock.calls.filter(([address]) => String(address).endsWith('/api/v1/a/COAST7/pick'));
  const bodies = requests.map(([, request]) => JSON.parse(String(request!.body)));
  expect(bodies).toEqual(Array(2).fill({ ref: 'p1', device: localStorage.getItem(PICK_DEVICE_KEY) }));
  // Twelve random bytes, each written as two hex digits, make 24 characters.
  expect(bodies[0].device).toMatch(/^[\da-f]{24}$/);
  expect(requests.every(([, request]) => request!.credentials === 'omit')).toBe(true);
});

test('too many tries keep the names, a closed page takes them away', async () => {
  history.replaceState(null, '', '/a/COAST7');
  const info = { title: 'The coast', className: '7b', closed: false, students: [{ ref: 'p1', name: 'Aino' }] };
  // One status for each press, in this order: first too many tries, then closed. Reading the class
  // always succeeds.
  const picks = [429, 410];
  vi.spyOn(window, 'fetch').mockImplementation(async (_address, { method } = {}) =>
    method === 'POST' ? Response.json({}, { status: picks.shift()! }) : Response.json(info),
  );
  const screen = await render(<PickNameScreen />);
  await screen.getByText('Aino').click();
  await expect.element(screen.getByText('That was too many tries', { exact: false })).toBeVisible();
  // This press only gets through if the refusal before it has released the lock and kept the name
  // on the page.
  await screen.getByText('Aino').click();
  await expect.element(screen.getByText('Your teacher has closed this page', { exact: false })).toBeVisible();
  expect(document.querySelector('.gc-name')).toBeNull();
});
