// What staff press in the gallery: the order of the presses counts, and a decision hits the page that they saw.
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { NoticeHost } from '../../core/kit/notices/notice-host.tsx';
import { currentNotices, dismissToast } from '../../core/kit/notices/notices.ts';
import { SysAdminGallery } from './gallery.tsx';

const card = (title: string) => ({ title, handle: 'ben', url: `/${title}`, picture: '' });
/**
 * One letter for each page, used as both id and title, so "abc" is three pages. As most is 3, that
 * list is already full.
 */
const curated = (titles: string) => ({
  items: [...titles].map((title) => ({ pageId: title, ...card(title) })),
  most: 3,
});
const HELD = {
  items: [{ pageId: 'h.1', ...card('Swim'), signals: [{ code: 'input:payments' }] }],
  counts: { HELD: 1 },
};

/**
 * The requests that change something, with their bodies, in the order sent. Reads are left out, so
 * loading again doesn't disturb the counts.
 */
let asked: string[];
let answers: Record<string, () => Response | Promise<Response>>;

beforeEach(() => {
  asked = [];
  answers = {
    'GET curated': () => Response.json(curated('abc')),
    'GET candidates?q=': () => Response.json({ items: [{ publicId: 'd', ...card('d') }] }),
    'GET review': () => Response.json(HELD),
    'GET review?status=HELD': () => Response.json(HELD),
  };
  vi.stubGlobal('fetch', async (address: string, { method = 'GET', body = '' }: RequestInit = {}) => {
    // Leaves the method and what follows "/gallery/", such as "PUT curated/order", which is the
    // key into answers.
    const name = `${method} ${address.replace(/^.*\/gallery\//, '')}`;
    if (method !== 'GET') asked.push(`${name} ${body}`);
    // Whatever has no answer fails with a 500. Its message is a list, which the api joins to the
    // "Not now" that the tests look for.
    return answers[name]?.() ?? Response.json({ message: ['Not', 'now'] }, { status: 500 });
  });
});
afterEach(() => {
  cleanup();
  // The notices live outside the rendered tree, so cleanup alone would leave them to the next
  // test.
  for (const { id } of currentNotices().toasts) dismissToast(id);
  // Drops the query, where the chosen tab is kept; otherwise the next test could begin on Review.
  history.replaceState(null, '', location.pathname);
  vi.unstubAllGlobals();
});

const open = () =>
  render(
    <>
      <SysAdminGallery />
      <NoticeHost />
    </>,
  );
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
/**
 * Reads the order from the labels of the up buttons: the character at index 5 of "Move c up" is
 * "c".
 */
const order = () =>
  page
    .getByRole('button', { name: /^Move . up$/ })
    .elements()
    .map((button) => button.getAttribute('aria-label')![5])
    .join('');

test('two quick moves are sent one after the other, and an older answer takes nothing back', async () => {
  // Held back until the second press is done, so that both moves fall within one pending request.
  const first = Promise.withResolvers<Response>();
  const replies = [first.promise, Response.json(curated('cab'))];
  answers['PUT curated/order'] = () => replies.shift()!;
  await open();
  await press('Move c up');
  await press('Move c up');
  expect(order()).toBe('cab');
  // The screen already shows both moves, but only the first is sent: the second waits for the
  // answer.
  expect(asked).toEqual(['PUT curated/order {"pageIds":["a","c","b"]}']);
  // This answer knows only the first move. Showing it would put c back behind a for a moment.
  first.resolve(Response.json(curated('acb')));
  await expect.poll(() => asked.length).toBe(2);
  expect(asked[1]).toBe('PUT curated/order {"pageIds":["c","a","b"]}');
  await expect.poll(order).toBe('cab');
});

test('a page that is pressed down twice is two places further, though another one is under the pointer', async () => {
  // The request is noted before its answer is made, so asked.length is 1 during the first one.
  answers['PUT curated/order'] = () => Response.json(curated(asked.length === 1 ? 'bac' : 'bca'));
  await open();
  await page.getByRole('button', { name: 'Move a down' }).dblClick();
  await expect.poll(() => asked.length).toBe(2);
  await expect.poll(order).toBe('bca');
  // Had the second press counted for b, which is under the pointer by then, the order sent would
  // be a, b, c again.
  expect(asked[1]).toBe('PUT curated/order {"pageIds":["b","c","a"]}');
});

test('an order that isn’t kept isn’t shown, and a full list takes no page', async () => {
  // No answer is set for the order, so the move fails and the list has to return to abc.
  await open();
  await press('Move a down');
  await expect.element(page.getByText('Not now').first()).toBeVisible();
  await expect.poll(order).toBe('abc');
  // The button is aria-disabled, and a plain click would wait for it to be enabled. Forced, the
  // press reaches the handler, which must refuse it: the failed move stays the only request.
  await page.getByRole('button', { name: 'Add: d' }).click({ force: true });
  expect(asked).toHaveLength(1);
});

test('the next page doesn’t come under the pointer that has just listed one', async () => {
  const swim = HELD.items[0]!;
  const dive = { pageId: 'i.1', ...card('Dive'), signals: swim.signals };
  answers['GET review?status=HELD'] = () => Response.json({ ...HELD, items: [swim, dive] });
  answers['POST review/h.1'] = () => Response.json({});
  await open();
  await page.getByRole('tab', { name: /^Review/ }).click();
  const next = page.getByRole('button', { name: 'List Dive' });
  await expect.element(next).toBeVisible();
  const before = next.element().getBoundingClientRect().top;
  await press('List Swim');
  await expect.element(page.getByRole('tab', { name: 'Listed 1' })).toBeVisible();
  // Swim is decided and counted by now, yet the button for Dive hasn't moved up to where the
  // pointer rests.
  expect(next.element().getBoundingClientRect().top).toBe(before);
  // The pressed button is done with, so the keyboard goes to the list itself.
  await expect.poll(() => document.activeElement?.className).toBe('sgl-held');
  // Once the pointer is elsewhere the space may close, and one row remains.
  await page.getByRole('tab', { name: /^Curated/ }).hover();
  await expect.poll(() => document.querySelectorAll('.sgl-held > li').length).toBe(1);
});

test('a page that can’t be decided about stays; a listed one leaves the list and is counted', async () => {
  await open();
  await page.getByRole('tab', { name: /^Review/ }).click();
  await expect.element(page.getByText('Asks for card details')).toBeVisible();
  // This first decision meets the 500, so Swim has to remain for the second one to be possible.
  await press('Keep Swim out');
  await expect.element(page.getByText('Not now').first()).toBeVisible();
  answers['POST review/h.1'] = () => Response.json({});
  await press('List Swim');
  await expect.element(page.getByText('“Swim” is listed in the gallery.').first()).toBeVisible();
  await expect.element(page.getByText('No page is waiting.')).toBeVisible();
  await expect.element(page.getByRole('tab', { name: 'Listed 1' })).toBeVisible();
  expect(asked).toEqual(['POST review/h.1 {"decision":"hide"}', 'POST review/h.1 {"decision":"approve"}']);
});
