import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { idbStore } from '../../core/asks/idb-store.ts';
import { NoticeHost } from '../../core/kit/notices/notice-host.tsx';
import { TICKET_FILES_DATABASE } from '../../core/session/kept-of-person.ts';
import { session } from '../../core/session/session.ts';
import { loadDrafts, persistDraft, readDraft, setDraftOwner } from '../../drive/files/drafts/page-draft.ts';
import { keepWords, keptWords } from '../../feed/start/kept-words.ts';
import { changeDraft, draftKey, draftNow } from '../../support/tickets/ticket-drafts.ts';
import { signOutOfSite, takeSiteAccount } from './site-account.ts';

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
  setDraftOwner('ada');
  persistDraft('ada/Plan.html', '<p>typed last</p>');
  const invoke = vi.fn();
  vi.stubGlobal('veskarune', { invoke });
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
  const draft = draftKey('ada', `T-${_}`);
  changeDraft(draft, () => written);
  const leaving = signOutOfSite();
  await page.getByTestId('logout-unsaved').getByRole('button', { name: 'Cancel' }).click();
  await leaving;
  expect(draftNow(draft)).toMatchObject(written);
});

test('a request that was typed on the feed isn’t lost unasked', async () => {
  const { createElement } = await import('react');
  await render(createElement(NoticeHost));
  session.set({ user: { id: 'ada', displayName: 'Ada', email: 'ada@a.test' }, authChecked: true });
  keepWords('A plan for');
  const leaving = signOutOfSite();
  await page.getByTestId('logout-unsaved').getByRole('button', { name: 'Cancel' }).click();
  await leaving;
  expect(keptWords()).toBe('A plan for');
  keepWords('');
});

test('what a guest has written to support goes on below the account’s own words, with its pictures', async () => {
  changeDraft(draftKey('guest2', null), () => ({ subject: 'Lost', text: 'Where?', files: ['data:g'] }));
  changeDraft(draftKey('guest2', 'T-1'), () => ({ text: 'My reply' }));
  changeDraft(draftKey('eva', null), () => ({ category: 'files', text: 'Begun', mayAccess: true }));
  const files = idbStore(TICKET_FILES_DATABASE);
  await expect.poll(() => files.get('guest2:new')).toEqual(['data:g']);
  await takeSiteAccount('guest2', { id: 'eva', displayName: 'Eva', email: 'eva@a.test' }, []);
  // @ts-expect-error Another module, as after a reload.
  const later: Drafts = await import('../../support/tickets/ticket-drafts.ts?reloaded');
  const [first, reply] = [draftKey('eva', null), draftKey('eva', 'T-1')];
  for (const draft of [first, reply]) later.changeDraft(draft, () => ({}));
  const kept = { category: 'files', subject: 'Lost', text: 'Begun\n\nWhere?', mayAccess: false };
  await expect.poll(() => later.draftNow(first)).toEqual({ ...kept, files: ['data:g'] });
  expect(later.draftNow(reply).text).toBe('My reply');
  expect(Object.keys(localStorage).filter((key) => key.includes('guest2:'))).toEqual([]);
});

test('what a guest has typed and no file holds is in the account that they log in to', async () => {
  setDraftOwner('guest1');
  persistDraft('guest-1/Plan.html', '<p>typed last</p>');
  const mia = { id: 'mia', displayName: 'Mia', email: 'mia@a.test' };
  await takeSiteAccount('guest1', mia, [{ oldSlug: 'guest-1', newSlug: 'mia/Guest' }]);
  setDraftOwner('mia');
  expect(readDraft('mia/Guest/Plan.html')?.content).toBe('<p>typed last</p>');
});
