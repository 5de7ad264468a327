// Approving a sign-in that began outside the browser.
import { afterEach, expect, test, vi } from 'vitest';
import type { Translate } from '../../core/words/translate.ts';
import { approveCliRequest, type CliRequest, listenerAddress, openCliRequest } from './cli-approval.ts';

/**
 * Translates a key to itself, followed by its values as JSON, so the tests can check which text
 * was chosen without its wording.
 */
const t = ((key: string, more?: object) => (more ? `${key} ${JSON.stringify(more)}` : key)) as Translate;
const request: CliRequest = { code: 'A-1', callback: 'http://127.0.0.1:9876/callback', state: 's' };

afterEach(() => {
  vi.restoreAllMocks();
  localStorage.clear();
});

/**
 * Cuts an address down to its path after /api/v1, without the query: the session request with
 * user_code=A-1 is looked up as "/auth/cli/session". A path that isn't listed answers 500.
 */
function service(answers: Record<string, [number, unknown]>): void {
  vi.spyOn(window, 'fetch').mockImplementation(async (address) => {
    const path = String(address).replace(/^.*\/api\/v1|\?.*$/g, '');
    const [status, body] = answers[path] ?? [500, null];
    return Response.json(body, { status });
  });
}

// Where a row leaves out "/auth/cli/session", its 500 makes the client "cli": not knowing the
// client doesn't stop the sign-in. The account may come bare or inside user; the first two rows
// cover both.
test.each<[string, Record<string, [number, unknown]>, object]>([
  [
    'an account',
    { '/auth/me': [200, { email: 'a@b.c' }] },
    { phase: 'consent', client: 'cli', email: 'a@b.c' },
  ],
  [
    'the teammate',
    { '/auth/me': [200, { user: { email: 'a@b.c' } }], '/auth/cli/session': [200, { client: 'teammate' }] },
    { phase: 'consent', client: 'teammate', email: 'a@b.c' },
  ],
  ['a guest', { '/auth/me': [200, { isGuest: true }] }, { phase: 'error', error: 'cliAuth.guestBlocked' }],
  ['an ended session', { '/auth/me': [401, null] }, { phase: 'login-redirect' }],
  ['nobody, while the service is out of order', { '/auth/me': [503, null] }, { phase: 'error' }],
])('%s', async (_who, answers, start) => {
  // Without this sign of a session, openCliRequest would send everybody to the login before
  // asking.
  localStorage.setItem('lx_session', '1');
  service(answers);
  expect(await openCliRequest(request, t)).toMatchObject(start);
  // A 401 must also remove the sign of a session, or the next visit would ask again for a session
  // that has ended.
  if ('phase' in start && start.phase === 'login-redirect')
    expect(localStorage.getItem('lx_session')).toBeNull();
});

test('without a code or a sign of a session, the service is not asked', async () => {
  const asked = vi.spyOn(window, 'fetch');
  // The code is checked before the session, so a missing one is an error even for somebody who
  // isn't signed in.
  expect(await openCliRequest({ ...request, code: '' }, t)).toEqual({
    phase: 'error',
    error: 'cliAuth.missingCode',
  });
  expect(await openCliRequest(request, t)).toEqual({ phase: 'login-redirect' });
  expect(asked).not.toHaveBeenCalled();
});

test.each([
  [{}, 'http://127.0.0.1:9876/callback?state=s&token=T'],
  [{ state: '' }, null],
  [{ callback: 'http://localhost:9876/callback' }, null],
  [{ callback: 'https://127.0.0.1:9876/callback' }, null],
  [{ callback: 'http://127.0.0.1/callback' }, null],
  [{ callback: 'http://127.0.0.1:9876/callback?x=1' }, null],
  [{ callback: 'http://127.0.0.1:9876/callback\n' }, null],
  [{ callback: 'http://127.0.0.1:99999/callback' }, null],
  [{ callback: 'http://127.0.0.1:80@evil.test/callback' }, null],
])('with %j the token goes to %s', (changes, address) => {
  expect(listenerAddress({ ...request, ...changes }, 'T')).toBe(address);
});

// Null means approved. Text from the service is shown as it is, an object as JSON, and an answer
// without a message gives the status.
test.each<[number, unknown, string | null]>([
  [200, {}, null],
  [400, { message: 'Expired' }, 'Expired'],
  [400, { message: { code: 'X' } }, '{"code":"X"}'],
  [503, null, 'cliAuth.refused {"status":503}'],
])('an approval that answers %i with %j', async (status, body, error) => {
  service({ '/auth/cli/approve': [status, body] });
  expect(await approveCliRequest(request, t)).toBe(error);
});
