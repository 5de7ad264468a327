/*
 * Drives the sign-up dialog and the leaving question in a browser, with typed keys and real
 * clicks. The server is a stubbed fetch that looks up its replies in `answers` and notes each
 * sign-in request in `asked`. The saveFirst mock writes to the same list, so one array shows the
 * order of saving and asking. Tests change `answers` between steps to lead the dialog elsewhere.
 */
import { flushSync } from 'react-dom';
import { createRoot, type Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { askLeavingGuest } from './guest-leave-ask.tsx';
import { SignupConvertModal } from './signup-convert-modal.tsx';

let root: Root;
/**
 * Keyed by the last part of the address: a request to /auth/signup reads answers.signup. A route
 * without an entry gets status 500.
 */
let answers: Record<string, [status: number, body: unknown]>;
let asked: string[];
const ends = { onConverted: vi.fn(), onAdopted: vi.fn(), saveFirst: vi.fn(async () => asked.push('saved')) };

beforeEach(() => {
  // Forgets the calls but keeps saveFirst's implementation, which goes on filling `asked`.
  vi.clearAllMocks();
  asked = [];
  answers = { start: [200, {}] };
  vi.stubGlobal('fetch', async (address: string, { body }: RequestInit = {}) => {
    const route = address.split('/').at(-1)!;
    // Other requests of the dialog get an empty object and stay out of `asked`.
    if (!/signup|start|verify/.test(route)) return new Response('{}');
    asked.push(`${route} ${body}`);
    const [status, answer] = answers[route] ?? [500, {}];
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
/**
 * flushSync puts the dialog into the document before show returns.
 */
const show = (mode: 'signup' | 'login') =>
  flushSync(() => root.render(<SignupConvertModal {...ends} mode={mode} moment="save" onClose={() => {}} />));
const find = (selector: string) => document.querySelector<HTMLInputElement>(selector)!;
const says = (words: string) => expect.poll(() => document.body.textContent).toContain(words);
async function enterAddress(email: string): Promise<void> {
  await userEvent.fill(find('input[type="email"]'), email);
  await userEvent.keyboard('{Enter}');
}

test('a taken address is proved by a code, also after it was changed; one without an account signs up', async () => {
  show('signup');
  answers.signup = [409, { error: 'EmailTaken' }];
  await enterAddress('ada@lumivex.test');
  await expect.poll(() => find('.cd-code')).toBeTruthy();
  expect(asked[0]).toBe('saved');
  // The taken address led on to a code request, which carries the reason of startCode('taken').
  expect(asked.at(-1)).toContain('"reason":"signup"');
  const change = async (email: string) => {
    await userEvent.click(find('[data-testid="change-email"]'));
    await userEvent.fill(find('input[type="email"]'), email);
    await userEvent.keyboard('{Enter}');
  };
  await change('eda@lumivex.test');
  await says('code to eda@lumivex.test');
  expect(asked.at(-1)).toContain('"reason":"signup"');
  answers.start = [200, { noAccount: true }];
  await change('new@lumivex.test');
  await expect.poll(() => find('input[type="email"]').value).toBe('new@lumivex.test');
  // The button offers the other mode, so these words prove that the dialog is in sign-up mode.
  await expect.poll(() => find('[data-testid="sign-up-mode"]').textContent).toBe('I have an account');
});

test('logging in saves first, sends one request however often it is pressed, and hands the work over', async () => {
  show('login');
  answers.start = [200, { noAccount: true }];
  await enterAddress('nobody@lumivex.test');
  await says('There is no account with this address');
  answers.start = [200, {}];
  await enterAddress('ada@lumivex.test');
  await expect.poll(() => find('.cd-code')).toBeTruthy();
  await userEvent.fill(find('.cd-code'), '12345');
  await userEvent.keyboard('{Enter}');
  await says('The code has 6 digits');
  const adopted = { foldersMoved: 1 };
  answers.verify = [200, { token: 'new', user: { id: 'ada' }, adopted }];
  // Emptied so that the last check sees only what submitting the code caused.
  asked = [];
  await userEvent.fill(find('.cd-code'), '123 456');
  const form = find('.cd-code').form!;
  // Two submits in a row, with no render between them: the busy ref has to stop the second, as the
  // state can't have changed yet.
  form.requestSubmit();
  form.requestSubmit();
  await vi.waitFor(() => expect(ends.onAdopted).toHaveBeenCalledWith('new', { id: 'ada' }, adopted));
  expect(asked).toEqual(['saved', 'verify {"email":"ada@lumivex.test","code":"123456"}']);
});

test('a guest who leaves is offered to keep their pages first', async () => {
  const answer = askLeavingGuest({ body: 'Gone for good', leaveLabel: 'Sign out anyway' });
  await expect.poll(() => find('[data-testid="guest-leave-keep"]')).toBeTruthy();
  // The button that keeps the work has the focus, so a bare Enter can't throw it away.
  await expect.poll(() => document.activeElement).toBe(find('[data-testid="guest-leave-keep"]'));
  await userEvent.keyboard('{Enter}');
  expect(await answer).toBe('keep');
  expect(find('[data-testid="guest-leave"]')).toBeNull();
});
