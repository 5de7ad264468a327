/*
 * Mounts the accept sheet in a real browser with a hand-made client, so no request leaves the
 * page. Each test gives `show` an `accept` that waits, refuses or is never reached, then reads the
 * sheet through its words, the `go` button, and the spies that `show` hands back. The link and the
 * inviter's key agree unless a test overrides the preview. Session storage is shared by the tests,
 * so it is emptied after each one.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { keyFingerprint } from '#shared/teammate/devices/key-fingerprint.ts';
import type { ConnectPreview } from '#shared/teammate/records/connections.ts';
import { CONNECT_STASH_KEY } from '../../../core/asks/connect-link.ts';
import '../../../core/kit/look.css';
import { ApiError } from '../../../core/service/api-client.ts';
import { AcceptConnectionSheet } from './accept-connection-sheet.tsx';

/**
 * The base64 of 32 bytes. The link's fingerprint is worked out from this same key, which is why
 * the default preview passes the sheet's check.
 */
const KEY = btoa('k'.repeat(32));
const LINK = { token: 'token-token-token', fingerprint: keyFingerprint(KEY) };
const PREVIEW: ConnectPreview = {
  inviter: { userId: 'ada', displayName: 'Ada Lindqvist', avatarUrl: null, deviceId: 'd', publicKey: KEY },
  firm: { name: 'Harbour Studio' },
  role: 'Accountant',
  alreadyTeammates: false,
  forOtherEmail: false,
  needsVerifiedEmail: false,
  alreadyConnected: false,
};

afterEach(() => sessionStorage.clear());

async function show(accept: () => Promise<{ firm: string }>, preview: Partial<ConnectPreview> = {}) {
  // Stashed as token, dot, fingerprint before the sheet is drawn, so that the first test can see
  // it gone after accepting.
  sessionStorage.setItem(CONNECT_STASH_KEY, `${LINK.token}.${LINK.fingerprint}`);
  const [say, taken] = [vi.fn(), vi.fn(accept)];
  const conn = { preview: async () => ({ ...PREVIEW, ...preview }), accept: taken };
  await render(
    <div className="tm">
      <AcceptConnectionSheet link={LINK} conn={conn} say={say} onClose={() => {}} />
    </div>,
  );
  return { say, taken };
}

/**
 * A locator looks the button up anew at each use, so it can be made before anything is rendered.
 */
const go = page.getByTestId('teammate-accept-go');
const refusal =
  (status: number, error = '') =>
  () =>
    Promise.reject(new ApiError(status, 'no', { error }));

test('whoever accepts is connected, once, and isn’t asked again', async () => {
  const answer = Promise.withResolvers<{ firm: string }>();
  const { taken } = await show(() => answer.promise);
  await go.click();
  // `force` skips the wait for the button to be clickable. The answer is still open here, so this
  // is a second press during a running accept.
  await go.click({ force: true });
  answer.resolve({ firm: '' });
  await expect.element(page.getByText('You are connected with Harbour Studio')).toBeVisible();
  // One entry in the list proves that the second press made no call of its own.
  expect(taken.mock.calls).toEqual([[LINK.token, PREVIEW.inviter, LINK.fingerprint]]);
  expect(sessionStorage.getItem(CONNECT_STASH_KEY)).toBeNull();
});

test.each([
  [404, '', 'This invitation is gone'],
  [410, '', 'This invitation has expired'],
  [403, 'EmailNotVerified', /^Confirm your email address first/],
])('refused with %i %s: %s', async (status, code, words) => {
  await show(refusal(status, code));
  await go.click();
  await expect.element(page.getByText(words)).toBeVisible();
  await expect.element(go).not.toBeInTheDocument();
});

test('any other failure leaves the invitation as it is', async () => {
  // The status is 403 as for `EmailNotVerified` above, so it is the code that decides between a
  // final refusal and a passing failure.
  const { say } = await show(refusal(403, 'OtherEmail'));
  await go.click();
  await expect.poll(() => say.mock.calls).toEqual([['That didn’t work. Try again in a moment.']]);
  await expect.element(go).toBeVisible();
});

test('a link whose key isn’t the inviter’s can’t be accepted', async () => {
  // The link keeps the fingerprint of the "k" key while the preview brings an "x" key. The button
  // never appears, so the refusal passed here isn't used.
  await show(refusal(500), { inviter: { ...PREVIEW.inviter, publicKey: btoa('x'.repeat(32)) } });
  await expect.element(page.getByText(/doesn’t match Ada’s device/)).toBeVisible();
  await expect.element(go).not.toBeInTheDocument();
});
