/*
 * Checks the store of the notices and its panel together in a real browser: where the focus goes,
 * what a repeated reading keeps, and what a link to a notice opens. Where the service matters,
 * `fetch` is replaced, and the real functions of `notices.ts` work on its answers. `noticePanel`
 * belongs to the module and outlives a test, so each test remembers it first and puts it back at
 * the end.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { session } from '../../core/session/session.ts';
import { markRead, noticePanel, openLinkedNotice, readNotices } from './notices.ts';
import { NotificationPanel } from './notification-panel.tsx';

test('the panel takes the keyboard as soon as it can be seen', async () => {
  const before = noticePanel.get();
  onTestFinished(() => noticePanel.set(before));
  noticePanel.set({ ...before, isOpen: true, notices: [] });
  await render(<NotificationPanel bell={null} />);
  await expect.element(page.getByRole('dialog')).toHaveFocus();
});

test('whoever has the panel open sees what comes, beside the old notice that a link has named', async () => {
  const before = noticePanel.get();
  const notice = (actor: string) => ({
    id: actor,
    type: 'comment',
    createdAt: 1,
    isRead: false,
    data: { actor },
  });
  // Each answer holds only Ben's notice. Ada's can stay in the panel only because `readNotices`
  // carries over the highlighted one when the new list lacks it.
  const asked = vi.spyOn(globalThis, 'fetch').mockImplementation(async () => Response.json([notice('Ben')]));
  // Must come before the panel is drawn, or it would set its interval on the real clock.
  // `setTimeout` stays real, so that the expectations below can go on retrying.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  onTestFinished(() => {
    vi.useRealTimers();
    asked.mockRestore();
    noticePanel.set(before);
  });
  noticePanel.set({ isOpen: true, notices: [notice('Ada')], hasFailed: false, highlighted: 'Ada' });
  await render(<NotificationPanel bell={null} />);
  // The bell and its timer aren't drawn here, so the reading has to come from the panel itself.
  vi.advanceTimersByTime(10_000);
  await expect.element(page.getByRole('button', { name: /Ben/ })).toBeVisible();
  await expect.element(page.getByRole('button', { name: /Ada/ })).toBeVisible();
});

test('a notice that is opened while the list is read stays read', async () => {
  const before = noticePanel.get();
  const notice = { id: 'n1', type: 'comment', createdAt: 1, isRead: false, data: { actor: 'Ada' } };
  // Resolved by hand, which holds the reading open for as long as the test needs.
  const list = Promise.withResolvers<Response>();
  // Only the request that marks a notice as read is answered at once; the list waits for the
  // promise above.
  const asked = vi
    .spyOn(globalThis, 'fetch')
    .mockImplementation(async (address) =>
      String(address instanceof Request ? address.url : address).endsWith('/read')
        ? Response.json({})
        : list.promise,
    );
  onTestFinished(() => {
    asked.mockRestore();
    noticePanel.set(before);
  });
  noticePanel.set({ ...before, notices: [notice] });
  const reading = readNotices();
  // The order is the point: the reading has begun, then the notice is opened, and only then comes
  // a list that still calls it unread. `readFirst` lays the remembered id over that answer;
  // without this, the notice would turn unread again.
  markRead(notice);
  list.resolve(Response.json([notice]));
  await reading;
  expect(noticePanel.get().notices).toEqual([{ ...notice, isRead: true }]);
});

// A 403 is a refusal and counts as an answer: the list becomes empty, the named notice null, and
// the panel opens all the same. A 500 says nothing of what there is, so the error is thrown on and
// the panel stays closed.
test.each([
  [403, true],
  [500, false],
])('a link to a notice, answered with %i, opens the panel: %s', async (status, isOpen) => {
  const [before, home, person] = [noticePanel.get(), location.href, session.get()];
  const asked = vi.spyOn(globalThis, 'fetch').mockImplementation(async () => Response.json({}, { status }));
  onTestFinished(() => {
    asked.mockRestore();
    noticePanel.set(before);
    session.set(person);
    history.replaceState(null, '', home);
  });
  // Without a user `openLinkedNotice` returns before it asks anything, and the case of 403 could
  // not open the panel.
  session.set({ ...person, user: { id: 'ada' } as typeof person.user });
  // An address of only a query keeps the path of the test page and changes nothing but the
  // parameters.
  history.replaceState(null, '', '?notification=n1');
  await openLinkedNotice();
  expect(noticePanel.get()).toMatchObject({ isOpen });
});
