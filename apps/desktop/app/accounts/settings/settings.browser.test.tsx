/*
 * Mounts the settings page, and in the last test the danger section alone, and checks what each
 * action sends to the service and what stays on the screen. Requests end in a stubbed `fetch`,
 * which notes them in `asked` and answers from a small table, or through `patch` when something is
 * saved. A test replaces `patch` to refuse a save or to hold its answer back. The root, `asked`
 * and `patch` are made anew before each test, so none of them carries over.
 */
import { flushSync } from 'react-dom';
import { createRoot, type Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { saidBriefly } from '../../../../../scripts/said-briefly.ts';
import { TEXT_SIZE_ATTR } from '../../core/account/text-size.ts';
import { OPEN_COOKIE_CHOICES_EVENT } from '../../core/consent/cookie-choices.ts';
import { currentNotices } from '../../core/kit/notices/notices.ts';
import { COUNTRY_KEY } from '../../core/session/kept-of-person.ts';
import { AUTH_CHANGED_EVENT } from '../../core/window-events.ts';
import { DangerSection } from './danger-section.tsx';
import type { AccountSettingsHost } from './settings-host.ts';
import { SettingsPage } from './settings-page.tsx';

let root: Root;
/**
 * A PATCH is kept as its bare JSON body, any other request as its method and the last part of its
 * path, such as `GET workspaces`. The leading brace tells the two apart.
 */
let asked: string[];
let patch: () => Promise<Response>;
const moving = vi.fn();
const onClose = vi.fn();
/**
 * Runs each change at once and counts the calls of `whileMoving`, so that a test can tell a save
 * that goes through the host from one that goes straight to the service.
 */
const host: AccountSettingsHost = {
  whileMoving(change) {
    moving();
    return change();
  },
  endAccount: async (remove) => void (await remove()),
};

beforeEach(async () => {
  await page.viewport(1000, 800);
  // `moving` and `onClose` live as long as the module does, so their counted calls have to be
  // wiped between tests.
  vi.clearAllMocks();
  localStorage.clear();
  asked = [];
  patch = async () => Response.json({});
  vi.stubGlobal('fetch', async (address: string, { method = 'GET', body }: RequestInit = {}) => {
    // An address ending in `/workspaces?x=1` becomes `workspaces`, the key under which the table
    // below holds its answer.
    const route = address.split('/').at(-1)!.split('?')[0]!;
    if (method === 'PATCH') {
      // Wrapping the body in a `Response` reads it as text whatever kind of body the client
      // passes.
      asked.push(await new Response(body).text());
      return patch();
    }
    asked.push(`${method} ${route}`);
    const answers: Record<string, unknown> = {
      me: { displayName: 'Ada', email: 'ada@lumivex.test', countryCode: 'NO' },
      workspaces: [{ kind: 'PERSONAL', slug: 'ada' }],
      acknowledgments: { acknowledged: true, acceptedAt: '2026-03-02T09:00:00Z' },
    };
    // A route that the table doesn't name gets an empty object with status 200, so a request fails
    // only where a test arranges it.
    return Response.json(answers[route] ?? {});
  });
  const place = document.createElement('div');
  document.body.append(place);
  root = createRoot(place);
});
afterEach(() => {
  flushSync(() => root.unmount());
  // The attribute sits on the root element of the page, outside the React tree, so unmounting
  // alone would leave it to the next test.
  document.documentElement.removeAttribute(TEXT_SIZE_ATTR);
  vi.unstubAllGlobals();
});
/**
 * `flushSync` puts the page into the document before `show` returns, so `find` can look at once. A
 * second call renders into the same root and keeps the state of the page.
 */
const show = (props: { hasAccount: boolean; section?: string }) =>
  flushSync(() => root.render(<SettingsPage {...props} host={host} onClose={onClose} />));
/**
 * The `!` quiets the type alone: for a missing element this gives null, and some tests below
 * expect just that.
 */
const find = (id: string) => document.querySelector<HTMLElement>(`[data-testid="${id}"]`)!;

test('only what has changed is sent, and a new name while nothing is written', async () => {
  show({ hasAccount: true });
  const name = page.getByLabelText('Name', { exact: true });
  await expect.element(name).toHaveValue('Ada');
  // Loading has asked for the account and the workspaces by now; emptying the list leaves what the
  // clicks cause.
  asked = [];
  await userEvent.click(find('settings-save'));
  expect(asked).toEqual([]);
  // The loaded account has `NO` already, so this choice is no change, and the body below holds the
  // first name alone, without the blanks around it.
  await userEvent.selectOptions(page.getByLabelText('Country'), 'NO');
  await userEvent.fill(page.getByLabelText('First name'), ' Augusta ');
  await userEvent.click(find('settings-save'));
  await expect.poll(() => asked).toEqual(['{"firstName":"Augusta"}']);
  expect(moving).not.toHaveBeenCalled();

  const changed = vi.fn();
  window.addEventListener(AUTH_CHANGED_EVENT, changed);
  await userEvent.fill(name, 'Maja');
  await userEvent.selectOptions(page.getByLabelText('Country'), '');
  // Put there so that its removal can be seen: the save below sends an empty country, which has to
  // take the kept one away as well.
  localStorage.setItem(COUNTRY_KEY, 'NO');
  // A save that starts while another runs does nothing, so the click has to wait until the button
  // is no longer busy.
  await expect.poll(() => find('settings-save').ariaBusy).toBeNull();
  await userEvent.click(find('settings-save'));
  await expect.poll(() => asked.at(-1)).toBe('GET workspaces');
  window.removeEventListener(AUTH_CHANGED_EVENT, changed);
  // After a new name the workspaces are read again, which makes the PATCH the last request but
  // one.
  expect(asked.at(-2)).toBe('{"displayName":"Maja","countryCode":""}');
  expect(moving).toHaveBeenCalledOnce();
  expect(changed).toHaveBeenCalledOnce();
  expect(localStorage.getItem(COUNTRY_KEY)).toBeNull();
});

test('a refused save keeps what was typed', async () => {
  show({ hasAccount: true });
  const about = page.getByLabelText('About you');
  await expect.element(about).toBeEnabled();
  patch = async () => Response.json({ message: 'Too long' }, { status: 400 });
  await userEvent.fill(about, 'I bake');
  await userEvent.click(find('settings-save'));
  await expect.element(page.getByText('Too long')).toBeVisible();
  await expect.element(about).toHaveValue('I bake');
});

test('a size of texts holds at once, and also when it can’t be kept', async () => {
  show({ hasAccount: true, section: 'preferences' });
  let answer = (_: Response) => {};
  // Hands the resolver to the test, which thereby decides how long the save stays under way.
  patch = () => new Promise((resolve) => (answer = resolve));
  await userEvent.click(find('text-size-medium'));
  await userEvent.click(find('text-size-large'));
  expect(document.documentElement.getAttribute(TEXT_SIZE_ATTR)).toBe('large');
  // Two quick clicks lead to one request, with the later size.
  await expect.poll(() => asked.filter((one) => one.startsWith('{'))).toEqual(['{"textSize":"large"}']);
  await expect.poll(() => find('text-size-small').matches(':disabled')).toBe(true);
  answer(Response.json({}, { status: 500 }));
  await expect.poll(() => find('text-size-small').matches(':disabled')).toBe(false);
  expect(find('text-size-large').ariaPressed).toBe('true');
});

test('without an account nothing is sent; on a phone the list of sections comes first', async () => {
  show({ hasAccount: false });
  await userEvent.click(find('text-size-small'));
  expect(asked).toEqual([]);
  expect(find('settings-profile')).toBeNull();
  // Takes the page away, so that the next `show` starts with fresh state in the narrow window and
  // not with new props for the old page.
  flushSync(() => root.render(null));
  await page.viewport(767, 800);
  show({ hasAccount: true });
  expect(find('settings-save')).toBeNull();
  await userEvent.click(find('settings-ai'));
  await expect.element(page.getByText('You allowed it on March 2, 2026.', { exact: false })).toBeVisible();
  await expect.element(page.getByRole('dialog', { name: 'AI', exact: false })).toBeVisible();
  await userEvent.click(page.getByRole('button', { name: 'Settings' }));
  // Going back puts the focus on the first section of the list, though the AI section was the one
  // opened.
  expect(document.activeElement).toBe(find('settings-profile'));
});

test('on a phone, the settings stay when the service says that nobody is signed in any more', async () => {
  await page.viewport(767, 800);
  show({ hasAccount: true, section: 'ai' });
  // Only `hasAccount` changes between the two calls, as when a session ends while the page is
  // open.
  show({ hasAccount: false, section: 'ai' });
  await expect.element(page.getByRole('dialog', { name: 'Settings' })).toBeVisible();
});

test('the legal texts stand there for everybody, and so does the question about cookies', async () => {
  show({ hasAccount: false, section: 'legal' });
  await expect.element(page.getByTestId('legal-terms')).toBeVisible();
  await userEvent.click(page.getByRole('button', { name: 'Privacy policy' }));
  await expect.element(page.getByTestId('legal-privacy')).toBeVisible();
  const opened = vi.fn();
  window.addEventListener(OPEN_COOKIE_CHOICES_EVENT, opened, { once: true });
  await userEvent.click(find('cookie-choices'));
  expect(opened).toHaveBeenCalledOnce();
});

test('what was typed isn’t dropped without a question', async () => {
  show({ hasAccount: true });
  const about = page.getByLabelText('About you');
  await expect.element(about).toBeEnabled();
  await userEvent.fill(about, 'I bake');
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => currentNotices().questions.at(-1)?.title).toBe('Close without saving?');
  // Null stands for an answer that chooses nothing: the page stays open with the text in it.
  currentNotices().questions.at(-1)!.answer(null);
  await expect.element(about).toHaveValue('I bake');
  expect(onClose).not.toHaveBeenCalled();
  // The wait is set up before the click, since the word goes away again by itself after two
  // seconds.
  await saidBriefly(expect.element(page.getByText('Saved')).toBeVisible(), () =>
    userEvent.click(find('settings-save')),
  );
  await userEvent.click(page.getByRole('button', { name: 'Close' }));
  expect(onClose).toHaveBeenCalledOnce();
});

// With an address, the address is what counts and the name isn't enough; without one, the whole
// name counts and its first word isn't enough. Capitals make no difference in either row.
test.each([
  [{ email: 'ada@lumivex.test', displayName: 'Ada' }, 'Ada', 'Ada@lumivex.test'],
  [{ email: null, displayName: 'New here' }, 'New', 'new here'],
])('the account of %o ends once its own name was typed, not %s', async (person, other, own) => {
  flushSync(() => root.render(<DangerSection person={person} host={host} />));
  const field = page.getByLabelText(`Type ${person.email ?? person.displayName} to confirm`);
  const button = page.getByTestId('delete-account');
  await field.fill(other);
  await expect.element(button).toBeDisabled();
  await field.fill(own);
  await button.click();
  await expect.poll(() => asked).toEqual(['DELETE account']);
});
