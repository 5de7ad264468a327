/*
 * Puts unsent work into one of the places where this device keeps it, then runs what the public
 * pages do to an account. Most sign-outs here start `signOutOfSite`, answer the question with
 * Cancel and look that the work is still there; others ask `hasUnsentWords` directly, go through
 * `OuterInvite`, or hand a guest's work over with `takeSiteAccount`. Only `localStorage` is
 * emptied before each test: what goes into `sessionStorage` or the outbox database has to be
 * removed by the test that wrote it.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import type { GenRun } from '#shared/service/generation.ts';
import { leaveFor } from '../../accounts/gates/gate-ways.ts';
import { idbStore } from '../../core/asks/idb-store.ts';
import { OUTBOX_DATABASE, OUTBOX_KEY } from '../../core/asks/kept-presses.ts';
import { NoticeHost } from '../../core/kit/notices/notice-host.tsx';
import {
  COMMENT_WORDS_KEY,
  POST_WORDS_KEY,
  TICKET_FILES_DATABASE,
  TICKET_WORDS_KEY,
} from '../../core/session/kept-of-person.ts';
import { session } from '../../core/session/session.ts';
import { settleRequests } from '../../create/composer/taken-requests.ts';
import {
  draftsStored,
  listDrafts,
  loadDrafts,
  persistDraft,
  readDraft,
  setDraftOwner,
} from '../../drive/files/drafts/page-draft.ts';
import { keepWords, keptWords } from '../../feed/start/kept-words.ts';
import { changeDraft, draftKey, draftNow } from '../../support/tickets/ticket-drafts.ts';
import { OuterInvite } from './outer-invite.tsx';
import { signOutOfSite, takeSiteAccount } from './site-account.ts';
import { hasUnsentWords } from './unsent-words.ts';

// With `spy` the module keeps its real functions but they can be replaced one by one, which the
// invitation test does with `leaveFor`. In a browser the exports of a module can't be spied on
// afterwards.
vi.mock('../../accounts/gates/gate-ways.ts', { spy: true });

/**
 * Gives a type to the import with `?reloaded` below, an address that TypeScript can't resolve.
 */
type Drafts = typeof import('../../support/tickets/ticket-drafts.ts');

beforeEach(async () => {
  localStorage.clear();
  await loadDrafts();
});
afterEach(cleanup);

test('whoever signs out on a public page is asked first while a draft is in no file, and can stay', async () => {
  const { createElement } = await import('react');
  await render(createElement(NoticeHost));
  session.set({ user: { id: 'ada', displayName: 'Ada', email: 'ada@a.test' }, authChecked: true });
  // `persistDraft` is given a path and the content but no person, so the owner has to be set
  // before it.
  setDraftOwner('ada');
  persistDraft('ada/Plan.html', '<p>typed last</p>');
  const invoke = vi.fn();
  vi.stubGlobal('veskarune', { invoke });
  // Not awaited yet: the promise settles only once the question is answered, and waiting here
  // would hang the test.
  const leaving = signOutOfSite();
  await expect.element(page.getByTestId('logout-unsaved')).toBeVisible();
  await page.getByRole('button', { name: 'Cancel' }).click();
  await leaving;
  expect(invoke).not.toHaveBeenCalled();
  expect(readDraft('ada/Plan.html')?.content).toBe('<p>typed last</p>');
  vi.unstubAllGlobals();
});

test.each([
  ['words', { text: 'Half a sen' }],
  ['only a picture', { files: ['data:a'] }],
])('%s for support that aren’t sent are asked for, too, and stay', async (_, written) => {
  const { createElement } = await import('react');
  await render(createElement(NoticeHost));
  session.set({ user: { id: 'ada', displayName: 'Ada', email: 'ada@a.test' }, authChecked: true });
  // The row's name becomes part of the ticket, as in `T-words`, so the second row doesn't meet the
  // text that the first has left in the module's memory.
  const draft = draftKey('ada', `T-${_}`);
  changeDraft(draft, () => written);
  const leaving = signOutOfSite();
  await page.getByTestId('logout-unsaved').getByRole('button', { name: 'Cancel' }).click();
  await leaving;
  expect(draftNow(draft)).toMatchObject(written);
});

test.each([COMMENT_WORDS_KEY, POST_WORDS_KEY])(
  '%s: words for others that aren’t sent are asked for, too',
  async (key) => {
    const { createElement } = await import('react');
    await render(createElement(NoticeHost));
    session.set({ user: { id: 'ada', displayName: 'Ada', email: 'ada@a.test' }, authChecked: true });
    // The person's id stands in the key, and the value is JSON, hence the quotes within the
    // quotes.
    localStorage.setItem(`${key}ada:1`, '"Half a sen"');
    const leaving = signOutOfSite();
    await page.getByTestId('logout-unsaved').getByRole('button', { name: 'Cancel' }).click();
    await leaving;
    expect(localStorage.getItem(`${key}ada:1`)).toBe('"Half a sen"');
  },
);

// Each row names the storage, the key and the raw text that lies there: plain words in the first
// three, JSON in the last two. Some keys carry the person's id and some don't, and both kinds have
// to be found.
test.each([
  ['the chat', localStorage, 'lx_chat_words:w', 'Half a sen'],
  ['a panel for a new page', sessionStorage, 'lx_unsent_request:new:ada', 'Half a sen'],
  ['the bar over the page', sessionStorage, 'lx_unsent_text:panel', 'Half a sen'],
  [
    'a page for which an account was needed',
    sessionStorage,
    'lx_request',
    JSON.stringify({ text: 'Half a sen', at: Date.now() }),
  ],
  ['a thread of the teammate', sessionStorage, 'lx.tm.drafts.ada', '{"person:ben":"the lea"}'],
])('unsent words in %s are asked for, too', async (_, storage, key, words) => {
  const { createElement } = await import('react');
  await render(createElement(NoticeHost));
  session.set({ user: { id: 'ada', displayName: 'Ada', email: 'ada@a.test' }, authChecked: true });
  storage.setItem(key, words);
  const leaving = signOutOfSite();
  await page.getByTestId('logout-unsaved').getByRole('button', { name: 'Cancel' }).click();
  await leaving;
  expect(storage.getItem(key)).toBe(words);
  // A leftover in `sessionStorage` would make later sign-outs ask for the wrong reason, and their
  // tests would pass without their own words being found.
  storage.removeItem(key);
});

// The same words lie in the field in both rows. Once the build is `done` they count as sent; after
// an `error` they are still the person's to send.
test.each([
  ['done', false],
  ['error', true],
])('a request whose build is in the state %s waits to be sent: %s', async (state, isUnsent) => {
  sessionStorage.setItem('lx_unsent_request:new:ada', 'Rules for the stalls');
  // Runs also when the expectation fails, so neither the words nor the list of requests reaches
  // the next test.
  onTestFinished(() => {
    sessionStorage.removeItem('lx_unsent_request:new:ada');
    settleRequests([]);
  });
  settleRequests([{ id: 'r', state, originalPrompt: 'Rules for the stalls' } as GenRun]);
  expect(await hasUnsentWords('ada')).toBe(isUnsent);
});

test('words that are half-typed above a request stay when that is built after a reload, and aren’t sent', async () => {
  const key = 'lx_unsent_request:new:ada';
  onTestFinished(() => {
    sessionStorage.removeItem(key);
    settleRequests([]);
  });
  // Two lines: one that is half-typed, and below it the request that is already on its way. Only
  // the second equals `originalPrompt`.
  sessionStorage.setItem(key, 'A post\nRules for the stalls');
  // Both states work on the same stored text, so `done` meets what `generating` has left. Taking
  // the request out twice must not eat into `A post`.
  for (const state of ['generating', 'done']) {
    settleRequests([{ id: 'r', state, originalPrompt: 'Rules for the stalls' } as GenRun]);
    expect(await hasUnsentWords('ada')).toBe(true);
  }
  expect(sessionStorage.getItem(key)).toBe('A post');
});

test('an ask that waits for a line isn’t lost by signing out, unless its person says so', async () => {
  const { createElement } = await import('react');
  await render(createElement(NoticeHost));
  session.set({ user: { id: 'ada', displayName: 'Ada', email: 'ada@a.test' }, authChecked: true });
  const press = { clientId: 'a', workspaceId: 'w', input: { scope: 'team', text: 'the lease' } };
  const waiting = { ...press, createdAt: Date.now(), attempts: 1, stage: 'connection', nextAt: 0 };
  const asks = idbStore(OUTBOX_DATABASE);
  // `leaveAccount` calls `forgetAskOutboxesHere` only after the question has been answered with
  // yes, so after Cancel this entry must still be in the database.
  await asks.set(`${OUTBOX_KEY}ada`, { entries: [waiting], gone: {} });
  const leaving = signOutOfSite();
  await page.getByTestId('logout-unsaved').getByRole('button', { name: 'Cancel' }).click();
  await leaving;
  expect(await asks.get(`${OUTBOX_KEY}ada`)).toMatchObject({ entries: [{ clientId: 'a' }] });
  await asks.delete(`${OUTBOX_KEY}ada`);
});

test('whoever leaves an invitation for another account is asked first, and takes only their own along', async () => {
  const { createElement } = await import('react');
  const ada = { id: 'ada', displayName: 'Ada', email: 'ada@a.test' };
  // Nobody is known at first: that it is Ada who is here comes only from the answer to `/auth/me`
  // below.
  session.set({ user: null, authChecked: false });
  for (const person of ['ada', 'ben']) {
    setDraftOwner(person);
    persistDraft(`${person}/Plan.html`, '<p>typed last</p>');
    changeDraft(draftKey(person, 'T-9'), () => ({ text: 'Half a sen' }));
  }
  // Drafts are stored in the background. They have to have arrived before the sign-out loads them
  // again, and before the owner is taken away.
  await draftsStored();
  setDraftOwner(null);
  history.replaceState(null, '', '/invite?token=abc');
  // A function rather than one fixed answer, since the body of a `Response` can be read only once.
  // Requests other than the two that matter get an empty object.
  const service = vi.spyOn(window, 'fetch').mockImplementation(async (address) => {
    if (String(address).endsWith('/auth/me')) return Response.json(ada);
    if (!String(address).endsWith('/invites/abc')) return Response.json({});
    return Response.json({ workspace: { id: 'w', slug: 'studio', name: 'Studio' } });
  });
  vi.stubGlobal('veskarune', { invoke: async () => ({ success: true }) });
  // Really leaving for another address would take the test's own page away.
  const left = vi.mocked(leaveFor).mockImplementation(() => {});
  await render(createElement(NoticeHost));
  await render(createElement(OuterInvite));
  const other = page.getByRole('button', { name: 'Use another account' });
  await other.click();
  await page.getByTestId('logout-unsaved').getByRole('button', { name: 'Cancel' }).click();
  expect(left).not.toHaveBeenCalled();
  expect(readDraft('ada/Plan.html')?.content).toBe('<p>typed last</p>');
  await other.click();
  await page.getByTestId('logout-unsaved').getByRole('button', { name: 'Sign out anyway' }).click();
  // The whole invitation address is encoded into `next`: `?` becomes `%3F` and `=` becomes `%3D`,
  // so the token stays part of the way back. Polled because signing out takes several asynchronous
  // steps first; the comparison also shows that it left just once.
  await expect.poll(() => left.mock.calls).toEqual([['/login?next=%2Finvite%3Ftoken%3Dabc']]);
  await loadDrafts();
  // Without an owner Ben's draft is listed although it was written under his id, so Ada's would
  // show up too if it were still stored.
  setDraftOwner(null);
  expect(listDrafts().map(({ filePath }) => filePath)).toEqual(['ben/Plan.html']);
  const tickets = Object.keys(localStorage).filter((key) => key.startsWith(TICKET_WORDS_KEY));
  expect(tickets).toEqual([`${TICKET_WORDS_KEY}ben:T-9`]);
  service.mockRestore();
  vi.unstubAllGlobals();
});

test('a request that was typed on the feed isn’t lost unasked', async () => {
  const { createElement } = await import('react');
  await render(createElement(NoticeHost));
  session.set({ user: { id: 'ada', displayName: 'Ada', email: 'ada@a.test' }, authChecked: true });
  // `keepWords` takes no person, so these words can't be told apart by whose they are.
  keepWords('A plan for');
  const leaving = signOutOfSite();
  await page.getByTestId('logout-unsaved').getByRole('button', { name: 'Cancel' }).click();
  await leaving;
  expect(keptWords()).toBe('A plan for');
  keepWords('');
});

test('what a guest has written to support goes on below the account’s own words, with its pictures', async () => {
  // A ticket of `null` is the one not yet sent, kept under `new`, as in `guest2:new`. Both people
  // have begun one, so these two must be merged, while `T-1` has only the guest's reply and moves
  // as it is.
  changeDraft(draftKey('guest2', null), () => ({ subject: 'Lost', text: 'Where?', files: ['data:g'] }));
  changeDraft(draftKey('guest2', 'T-1'), () => ({ text: 'My reply' }));
  changeDraft(draftKey('eva', null), () => ({ category: 'files', text: 'Begun', mayAccess: true }));
  const files = idbStore(TICKET_FILES_DATABASE);
  // The pictures reach their database later than the words reach `localStorage`; taking the
  // account before that could miss them.
  await expect.poll(() => files.get('guest2:new')).toEqual(['data:g']);
  await takeSiteAccount('guest2', { id: 'eva', displayName: 'Eva', email: 'eva@a.test' }, []);
  // @ts-expect-error Another module, as after a reload.
  const later: Drafts = await import('../../support/tickets/ticket-drafts.ts?reloaded');
  const [first, reply] = [draftKey('eva', null), draftKey('eva', 'T-1')];
  // The empty change adds nothing, so whatever the fresh module shows afterwards came from storage
  // and not from memory.
  for (const draft of [first, reply]) later.changeDraft(draft, () => ({}));
  // Eva's category stays and the guest's subject fills her empty one. Her `Begun` comes first,
  // then a blank line and `Where?`. Her `mayAccess: true` doesn't carry over to the merged text:
  // it ends as `false`.
  const kept = { category: 'files', subject: 'Lost', text: 'Begun\n\nWhere?', mayAccess: false };
  await expect.poll(() => later.draftNow(first)).toEqual({ ...kept, files: ['data:g'] });
  expect(later.draftNow(reply).text).toBe('My reply');
  // The guest's entries were moved, not copied: no key of theirs is left.
  expect(Object.keys(localStorage).filter((key) => key.includes('guest2:'))).toEqual([]);
});

test('what a guest has typed and no file holds is in the account that they log in to', async () => {
  setDraftOwner('guest1');
  persistDraft('guest-1/Plan.html', '<p>typed last</p>');
  const mia = { id: 'mia', displayName: 'Mia', email: 'mia@a.test' };
  // The draft belongs to the id `guest1` but its path begins with the slug `guest-1`, so both
  // change: the owner to `mia`, and `guest-1/Plan.html` to `mia/Guest/Plan.html`.
  // `takeSiteAccount` notes the renames before it passes the drafts on.
  await takeSiteAccount('guest1', mia, [{ oldSlug: 'guest-1', newSlug: 'mia/Guest' }]);
  setDraftOwner('mia');
  expect(readDraft('mia/Guest/Plan.html')?.content).toBe('<p>typed last</p>');
});
