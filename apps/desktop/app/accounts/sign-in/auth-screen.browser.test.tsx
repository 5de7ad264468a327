/*
 * Drives the sign-in screen as a person would, through its fields and buttons, and checks the
 * requests and the final `onAuth`. A stubbed `fetch` answers by route from `answers` and notes
 * each body in `asked`. Tests change `answers` between two steps to play a service that first
 * refuses and then accepts, so an answer has to be set before the action that asks for it. One
 * test renders the password reset by itself, without the screen around it.
 */
import { flushSync } from 'react-dom';
import { createRoot, type Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { markRealAuth } from '../../core/account/prior-session.ts';
import { AuthAttempt } from '../../core/sign-in/auth-attempt.ts';
import { SIGN_UP_END } from '../../core/sign-in/sign-up-end.ts';
import { AuthScreen } from './auth-screen.tsx';
import { PasswordReset } from './password-reset.tsx';

let root: Root;
/** By the end of the route's path. */
let answers: Record<string, [status: number, body: unknown]>;
/**
 * Requests without a body aren't noted, so the loading of settings doesn't show up here.
 */
let asked: [route: string, body: Record<string, unknown>][];
const onAuth = vi.fn();
const ada = { id: 'ada', displayName: 'Ada', email: 'ada@lumivex.test' };

beforeEach(() => {
  onAuth.mockClear();
  asked = [];
  answers = {};
  vi.stubGlobal('fetch', async (address: string, { body }: RequestInit = {}) => {
    // The last two parts of the path: an address ending in `/auth/login` gives `auth/login`. A
    // query would stay attached and miss its entry.
    const route = address.split('/').slice(-2).join('/');
    // What is counted goes out now and then, whatever somebody does.
    if (body && !/\blog\b/.test(route)) asked.push([route, JSON.parse(String(body))]);
    // A route without an entry answers 404 with an empty object, so a test has to name each one
    // that should succeed.
    const [status, answer] = answers[route] ?? [404, {}];
    return new Response(JSON.stringify(answer), { status });
  });
  const place = document.createElement('div');
  document.body.append(place);
  root = createRoot(place);
});
afterEach(() => {
  flushSync(() => root.unmount());
  localStorage.clear();
  vi.unstubAllGlobals();
});

const show = () => flushSync(() => root.render(<AuthScreen inApp onAuth={onAuth} />));
const find = (selector: string) => document.querySelector<HTMLInputElement>(selector)!;
const press = (testId: string) => userEvent.click(find(`[data-testid="${testId}"]`));
/**
 * Polls the text of the whole page, so it also finds words outside the form.
 */
const says = (words: string) => expect.poll(() => document.body.textContent).toContain(words);
/**
 * Waits for the field first, because the step with the code comes only after an answer of the
 * service. Filling replaces what an earlier try left there.
 */
const typeCode = async (code: string) => {
  await expect.poll(() => find('.cd-code')).toBeTruthy();
  await userEvent.fill(find('.cd-code'), code);
  await userEvent.keyboard('{Enter}');
};
/**
 * Leaving `password` out skips the field, as needed where none is shown; an empty text fills it
 * with nothing.
 */
const enter = async (email: string, password?: string) => {
  await expect.poll(() => find('input[type="email"]')).toBeTruthy();
  await userEvent.fill(find('input[type="email"]'), email);
  if (password !== undefined) await userEvent.fill(find('input[type="password"]'), password);
  await press('auth-submit');
};

test('a session that ends while somebody writes takes none of it for an address, and their Enter sends nothing', async () => {
  flushSync(() => root.render(<AuthScreen loginOnly onAuth={onAuth} onClose={() => {}} />));
  // The keys go to whatever has the focus, so the test waits until the dialog has taken it from
  // the page. After that, neither letters nor Enter may reach the address field.
  await expect.poll(() => document.activeElement).not.toBe(document.body);
  await userEvent.keyboard('and so on{Enter} ');
  expect([find('input[type="email"]').value, find('[role="alert"]')?.textContent ?? '']).toEqual(['', '']);
});

test('a refused log-in keeps what was typed and says why; an unconfirmed address is confirmed and lets in', async () => {
  // The mark of an earlier account makes the screen open on the log-in tab, the one that has the
  // `auth-mode` button.
  markRealAuth('ada@lumivex.test');
  show();
  await press('auth-mode');
  await enter('', '');
  await says('Enter your email address and your password.');
  answers['auth/login'] = [401, { message: 'Not the right one' }];
  await enter(' ada@lumivex.test ', 'blue-harbour');
  await says('Not the right one');
  expect(find('input[type="password"]').value).toBe('blue-harbour');

  // The refusal brings a token along, and the confirmation has to send that same `fresh` back, as
  // the last expectation checks.
  answers['auth/login'] = [403, { error: 'EmailNotVerified', email: ada.email, emailVerifyToken: 'fresh' }];
  answers['auth/resend-verification-public'] = [200, {}];
  await press('auth-submit');
  await says('We have just sent you a new code.');
  await says('New code in 15 s');
  // Five digits are refused with a message of their own, before the right length gets the answer
  // `WrongCode`.
  await typeCode('12345');
  await says('The code has 6 digits.');
  answers['auth/verify-email-confirm'] = [400, { error: 'WrongCode' }];
  await typeCode('123 456');
  await says('This isn’t the right code.');
  answers['auth/verify-email-confirm'] = [200, { verified: true }];
  answers['auth/login'] = [200, { token: 't', user: ada }];
  // The code is still in its field after the refusal, so Enter alone sends it again. The log-in
  // then runs once more with the password typed before.
  await userEvent.keyboard('{Enter}');
  await vi.waitFor(() => expect(onAuth).toHaveBeenCalledWith('t', ada, { next: undefined }));
  expect(asked.filter(([route]) => route.endsWith('confirm')).at(-1)![1]).toEqual({
    token: 'fresh',
    code: '123456',
  });
});

test('when the log-in after a confirmation fails, the person logs in with the address that is there', async () => {
  markRealAuth(null);
  show();
  await press('auth-mode');
  answers['auth/login'] = [403, { error: 'EmailNotVerified', emailVerifyToken: 'v' }];
  answers['auth/resend-verification-public'] = [200, {}];
  await enter('ada@lumivex.test', 'blue-harbour');
  await says('We have just sent you a new code.');
  answers['auth/verify-email-confirm'] = [200, { verified: true }];
  // Confirming succeeds and the log-in right after it fails. The person has to land on the form
  // with the address kept and the password empty, not on a code that is already used up.
  answers['auth/login'] = [500, {}];
  await typeCode('123456');
  await says('Your address is confirmed. Sign in to go on.');
  expect([find('input[type="email"]').value, find('input[type="password"]').value]).toEqual([ada.email, '']);
});

test('a newcomer whose address has an account proves it by a code, or takes another address', async () => {
  // The screen makes its own attempt, out of reach of the test, so the spy sits on the prototype
  // and sees the calls of every instance.
  const told = vi.spyOn(AuthAttempt.prototype, 'step');
  show();
  await enter('ada@lumivex.test', 'short');
  await says('at least 8 characters');
  // The password of five letters is refused in the browser, so nothing has gone out.
  expect(asked).toEqual([]);
  answers['auth/signup'] = [409, { error: 'EmailTaken' }];
  answers['email-code/start'] = [200, {}];
  await enter('ada@lumivex.test', 'blue-harbour');
  await says('You have an account already');
  // The request for a code says that it came from a sign-up, not from a log-in.
  expect(asked.at(-1)![1].reason).toBe('signup');

  answers['auth/signup'] = [
    200,
    { token: 'n', user: { ...ada, id: 'new', locale: 'en' }, emailVerifyToken: 'v' },
  ];
  await press('change-email');
  await userEvent.fill(find('input[type="email"]'), 'eda@lumivex.test');
  // The password isn't typed again: the sign-up is repeated with the new address alone.
  await userEvent.keyboard('{Enter}');
  await says('Confirm your address');
  // A reload would lead past the question for their name.
  await expect.poll(() => sessionStorage.getItem(SIGN_UP_END)).toBe('new');
  answers['auth/verify-email-confirm'] = [200, { verified: true }];
  await typeCode('123456');
  await expect.poll(() => find('[data-testid="profile-skip"]')).toBeTruthy();
  // Signing up counts as completed when the question for the name appears, before it is answered
  // or skipped.
  expect(told.mock.lastCall?.[0]).toBe('completed');
  expect(sessionStorage.getItem(SIGN_UP_END)).toBe('new');
  await press('profile-skip');
  // The service said `en`, yet the user is handed on with `locale` null, since a new account
  // hasn't chosen a language.
  const user = expect.objectContaining({ id: 'new', emailVerified: true, locale: null });
  await vi.waitFor(() => expect(onAuth).toHaveBeenCalledWith('n', user, { next: undefined }));
  expect(sessionStorage.getItem(SIGN_UP_END)).toBeNull();
});

test('a new password is saved with a code that was copied with blanks', async () => {
  answers['auth/reset-password'] = [200, {}];
  const onPhase = vi.fn();
  // `phase` stays `code` here because `onPhase` is a mock; the test checks that the move to `done`
  // is asked for.
  const props = { phase: 'code', email: ada.email, onPhase, onEmail() {}, onEnd() {} } as const;
  flushSync(() => root.render(<PasswordReset {...props} />));
  for (const field of document.querySelectorAll<HTMLInputElement>('input[type="password"]')) {
    await userEvent.fill(field, 'blue-harbour');
  }
  await typeCode(' 123 456');
  await vi.waitFor(() => expect(onPhase).toHaveBeenCalledWith('done'));
  expect(asked.at(-1)![1]).toMatchObject({ code: '123456', newPassword: 'blue-harbour' });
});

test('who comes by the link of an older mail can have another code sent, and it counts', async () => {
  const before = location.href;
  // Set before `show`, since the screen reads the address at its first render to find its first
  // step.
  history.replaceState(null, '', `/reset-password?token=old&email=${ada.email}`);
  try {
    answers['auth/forgot-password'] = [200, {}];
    answers['auth/reset-password'] = [410, { message: 'This code has expired' }];
    show();
    await expect.poll(() => document.querySelectorAll('input[type="password"]').length).toBe(2);
    for (const field of document.querySelectorAll<HTMLInputElement>('input[type="password"]')) {
      await userEvent.fill(field, 'blue-harbour');
    }
    await typeCode('123456');
    await says('This code has expired');
    expect(asked.at(-1)![1].token).toBe('old');
    await press('code-resend');
    // Asking for another code empties the field, so the expired one can't be sent again by
    // mistake.
    await expect.poll(() => find('.cd-code').value).toBe('');
    answers['auth/reset-password'] = [200, {}];
    await typeCode('654321');
    await expect.poll(() => find('[data-testid="reset-done"]')).toBeTruthy();
    // No `token` any more: it belonged to the older mail, and the new code counts together with
    // the address.
    expect(asked.at(-1)![1]).toEqual({ email: ada.email, code: '654321', newPassword: 'blue-harbour' });
  } finally {
    // The address outlives the test, so it is put back even when an expectation fails; a later
    // test would otherwise open on the reset.
    history.replaceState(null, '', before);
  }
});
