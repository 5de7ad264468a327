import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { NoticeHost } from '../../core/kit/notices/notice-host.tsx';
import { session } from '../../core/session/session.ts';
import { loadDrafts, persistDraft, readDraft, setDraftOwner } from '../../drive/files/drafts/page-draft.ts';
import { signOutOfSite, takeSiteAccount } from './site-account.ts';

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

test('what a guest has typed and no file holds is in the account that they log in to', async () => {
  setDraftOwner('guest1');
  persistDraft('guest-1/Plan.html', '<p>typed last</p>');
  const mia = { id: 'mia', displayName: 'Mia', email: 'mia@a.test' };
  await takeSiteAccount('guest1', mia, [{ oldSlug: 'guest-1', newSlug: 'mia/Guest' }]);
  setDraftOwner('mia');
  expect(readDraft('mia/Guest/Plan.html')?.content).toBe('<p>typed last</p>');
});
