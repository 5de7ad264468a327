/*
 * These tests drive the address confirmation in a real browser, with fetch replaced by a stub. A
 * test fills answers by route before it acts, the stub records the request in asked, and the test
 * then reads the page's words or the recorded request. show() renders the dialog with an attempt
 * whose steps land in an array. Two tests call changePendingEmail and maskEmail directly, without
 * the dialog.
 */
import { flushSync } from 'react-dom';
import { createRoot, type Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { AuthAttempt } from '../../core/sign-in/auth-attempt.ts';
import { changePendingEmail } from './confirm-requests.ts';
import { maskEmail } from './mask-email.ts';
import { VerifyCodeOverlay } from './verify-code-overlay.tsx';

let root: Root;
/** By the route's last word, what the service answers next. */
let answers: Record<string, [status: number, body: unknown]>;
let asked: { route: string; body: Record<string, unknown>; credentials?: string; token: string | null }[];

beforeEach(() => {
  answers = {};
  asked = [];
  vi.stubGlobal('fetch', async (address: string, { body, credentials, headers }: RequestInit) => {
    const route = address.split('/').at(-1)!;
    // The request is recorded before its answer is chosen, so a lost request counts as asked, too.
    // JSON.parse throws on a missing body, so whatever goes through this stub must send JSON.
    asked.push({
      route,
      credentials,
      body: JSON.parse(String(body)),
      token: new Headers(headers).get('authorization'),
    });
    // A route without an answer gets status 0, which becomes the TypeError that a browser's fetch
    // rejects with when the network is lost.
    const [status, answer] = answers[route] ?? [0, null];
    if (!status) throw new TypeError('Failed to fetch');
    return new Response(JSON.stringify(answer), { status });
  });
  const place = document.createElement('div');
  document.body.append(place);
  root = createRoot(place);
});
afterEach(() => {
  // Unmounting synchronously, before the globals are restored, keeps the dialog from reaching the
  // real fetch.
  flushSync(() => root.unmount());
  vi.unstubAllGlobals();
});

function show() {
  const steps: string[] = [];
  const flowAttempt = new AuthAttempt({ id: 'attempt-1', surface: 'modal', mode: 'signup', entry: 'save' });
  // The recorder joins a step with its error, if it has one: a refused code is kept as "error
  // invalid_code", a success as plain "verified".
  flowAttempt.step = (step, fields) => void steps.push([step, fields?.error].filter(Boolean).join(' '));
  const onVerified = vi.fn();
  const more = { flowAttempt, onVerified, onLater: () => {}, bearer: 'b' };
  // flushSync puts the dialog into the document before show() returns, so tests can query it at
  // once.
  flushSync(() => root.render(<VerifyCodeOverlay verifyToken="t1" email="ada@gmail.com" {...more} />));
  return { steps, onVerified };
}
const field = () => document.querySelector<HTMLInputElement>('.cd-code')!;
const says = (words: string) => expect.poll(() => document.body.textContent).toContain(words);

test('a code in two groups confirms the address, and what isn’t one never leaves the page', async () => {
  const { steps, onVerified } = show();
  // Five digits, seven digits, and six characters with a letter among them: each is stopped by the
  // format check in confirm(), before any request.
  for (const wrong of ['12345', '1234567', '12345a']) {
    await userEvent.fill(field(), wrong);
    await userEvent.keyboard('{Enter}');
    await says('Enter the 6-digit confirmation code');
  }
  expect(asked).toEqual([]);
  // The message is itself JSON text with a message inside. The person must see the inner sentence,
  // not the braces.
  answers['verify-email-confirm'] = [400, { message: '{"message":"It is too old"}' }];
  await userEvent.fill(field(), '123 456');
  await userEvent.keyboard('{Enter}');
  await says('It is too old');
  // A refusal leaves what was typed, so the next Enter sends the same code again.
  expect(field().value).toBe('123 456');
  answers['verify-email-confirm'] = [200, { verified: true }];
  await userEvent.keyboard('{Enter}');
  await vi.waitFor(() => expect(onVerified).toHaveBeenCalledOnce());
  // The space is gone from the code, and neither cookies nor the bearer "b" go along: the token in
  // the body names the confirmation.
  expect(asked.at(-1)).toMatchObject({
    body: { token: 't1', code: '123456' },
    credentials: 'omit',
    token: null,
  });
  // The three malformed codes left no step; the first entry comes from the 400.
  expect(steps).toEqual(['error invalid_code', 'verified', 'completed']);
});

test('a new code and a new address each bring their own token', async () => {
  show();
  // An answer without a message falls back to the page's own words. A failure starts no countdown,
  // so the second click below goes through at once.
  answers['resend-verification'] = [503, {}];
  const resend = document.querySelector<HTMLElement>('[data-testid="code-resend"]')!;
  await userEvent.click(resend);
  await says('Failed to resend');
  answers['resend-verification'] = [200, { emailVerifyToken: 't2' }];
  await userEvent.click(resend);
  await says('3 s');
  expect(asked.at(-1)).toMatchObject({ credentials: 'include', token: 'Bearer b' });

  answers['change-pending-email'] = [409, { message: { error: 'EmailTaken' } }];
  await userEvent.click(document.querySelector('[data-testid="change-email"]')!);
  // The keys go to whatever has focus, so the address field must hold it after the click, and
  // still hold it for the second Enter after the refusal.
  await userEvent.keyboard('eda@gmail.com{Enter}');
  await says('has an account');
  answers['change-pending-email'] = [200, { email: 'eda@gmail.com', emailVerifyToken: 't3' }];
  await userEvent.keyboard('{Enter}');
  await says('code to eda@gmail.com');
  answers['verify-email-confirm'] = [429, {}];
  await userEvent.fill(field(), '111111');
  await userEvent.keyboard('{Enter}');
  await says('Verification failed');
  // The dialog began with t1, the resend brought t2 and the new address t3. The latest one must be
  // sent.
  expect(asked.at(-1)!.body.token).toBe('t3');
});

test('a refused address has a reason', async () => {
  // The status 429 alone gives the reason "rate"; for the 400 below, the reason is "invalid". The
  // spaces around the address are trimmed before it is sent.
  answers['change-pending-email'] = [429, { message: 'Slowly' }];
  const change = () => changePendingEmail('', ' a@b.test ', 'en', null);
  expect(await change()).toEqual({ ok: false, reason: 'rate', message: 'Slowly' });
  answers['change-pending-email'] = [400, { error: 'InvalidEmail' }];
  expect(await change()).toMatchObject({ reason: 'invalid' });
  expect(asked.at(-1)!.body.email).toBe('a@b.test');
});

// The rows sit on both sides of the length check: "ada" has three letters and shows no last one,
// "adam" has four and ends in "m". Text without an @ comes back unchanged.
test.each([
  ['a@b.test', 'a***@b.test'],
  ['ada@b.test', 'ad***@b.test'],
  ['adam@b.test', 'ad***m@b.test'],
  ['nobody', 'nobody'],
])('%s is shown as %s', (email, masked) => {
  expect(maskEmail(email)).toBe(masked);
});
