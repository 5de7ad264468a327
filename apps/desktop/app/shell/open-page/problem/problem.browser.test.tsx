/*
 * Tries the screens for a page that can't be opened in a real browser, with a stubbed `fetch` that
 * tests answer or record. The lookup of stopped runs is driven through a store, the access form by
 * mounting it several times. Marks and kept words outlive a mounted form, so what one form leaves
 * behind decides how the next begins.
 */
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { cleanup, render, renderHook } from 'vitest-browser-react';
import { session } from '../../../core/session/session.ts';
import { createStore, useStore } from '../../../core/store.ts';
import { signUpAsk } from '../../session/guests/sign-up-ask.ts';
import { hasUnsentWords } from '../../session/unsent-words.ts';
import type { OpenProblem } from './open-problem.ts';
import { versionPageLabel } from './page-label.ts';
import { RequestAccess } from './request-access.tsx';
import { markRequested, SENT_KEY, SENT_TTL_MS, wasRequested } from './request-marks.ts';
import { useUnbuiltCheck } from './unbuilt-check.ts';

// Two tests use the same person and link: a mark left by one would open the other's form as
// already sent.
afterEach(async () => {
  await cleanup();
  vi.unstubAllGlobals();
  localStorage.removeItem(SENT_KEY);
});

const missing = (filePath: string): OpenProblem => ({ kind: 'notfound', filePath, fileName: 'a.html' });
const STOPPED = { runs: [{ state: 'cancelled', filePath: 'ws/a.html', title: ' A letter ' }] };

/** A screen whose every look at the runs waits for the test to answer it. */
async function showProblems() {
  const problem = createStore<OpenProblem | null>(null);
  const looks: ((answer: Response) => void)[] = [];
  vi.stubGlobal('fetch', () => new Promise((answer) => looks.push(answer)));
  // `useStore` inside the hook makes a `problem.set` render it again, which sets off the check. No
  // request is parked, so the run's title supplies the text.
  const { act } = await renderHook(() => useUnbuiltCheck(useStore(problem), problem.update, () => null));
  /** Answers how often the runs have been asked for. */
  const show = async (path: string) => {
    // A new object each time, so the effect runs again even for the same path.
    await act(() => problem.set(missing(path)));
    return looks.length;
  };
  return { problem, looks, show };
}

test('a page whose run was stopped was never written, and the runs are read once for it', async () => {
  const { problem, looks, show } = await showProblems();
  await show('ws/a.html');
  // The first look is still pending, so this adds none. Its answer lands on this newer object, as
  // the path is the same.
  await show('ws/a.html');
  looks[0]!(Response.json(STOPPED));
  await expect.poll(problem.get).toMatchObject({ kind: 'unbuilt', request: 'A letter' });
  // Puts `notfound` back; the kept verdict turns it into `unbuilt` again without another look.
  await show('ws/a.html');
  expect([problem.get()?.kind, looks.length]).toEqual(['unbuilt', 1]);
});

test('runs that could not be read are asked for again', async () => {
  const { problem, looks, show } = await showProblems();
  await show('ws/a.html');
  looks[0]!(new Response('{}', { status: 500 }));
  // While the first look is pending, showing the page adds none, so the count stays 1 until the
  // failure has cleared the path. The second look is never answered, which holds it at 2.
  await expect.poll(() => show('ws/a.html')).toBe(2);
  expect(problem.get()?.kind).toBe('notfound');
});

test('a request is remembered for its person and its link, and not for ever', () => {
  markRequested('ada', '/old', 1);
  // `/old` is now exactly SENT_TTL_MS old, which counts as expired, so this write drops it. The
  // clock stands above SENT_TTL_MS because a missing mark reads as 0: for ben, SENT_TTL_MS + 1 - 0
  // is not below the limit.
  markRequested('ada', '/a', SENT_TTL_MS + 1);
  const asks = (user: string, later: number) => wasRequested(user, '/a', SENT_TTL_MS + 1 + later);
  expect([asks('ada', 0), asks('ben', 0), asks('ada', SENT_TTL_MS)]).toEqual([true, false, false]);
  expect(localStorage.getItem(SENT_KEY)).not.toContain('/old');
});

test('what somebody writes to the owner of a page waits until it is sent', async () => {
  vi.stubGlobal('fetch', async () => Response.json({}));
  const context = { link: '/app/ws/Plan.html', userId: 'ben', email: 'ben@b.test', isGuest: false };
  const copy = { title: 'Plan', body: 'It is somebody’s.', banner: '' };
  const doors = { onRetry() {}, onGoToFiles() {}, copy, context: { ...context, onSwitchAccount() {} } };
  const first = await render(<RequestAccess {...doors} />);
  await first.getByRole('textbox').fill('I bring the tables');
  await first.unmount();
  const second = await render(<RequestAccess {...doors} />);
  await expect.element(second.getByRole('textbox')).toHaveValue('I bring the tables');
  await second.getByRole('button', { name: 'Ask for access' }).click();
  await expect.element(second.getByRole('textbox')).not.toBeInTheDocument();
  await second.unmount();
  // With the mark in place the third form would begin as sent and have no textbox.
  localStorage.removeItem(SENT_KEY);
  const third = await render(<RequestAccess {...doors} />);
  await expect.element(third.getByRole('textbox')).toHaveValue('');
});

test('a guest who logs in to an account that exists has asked then, without another press', async () => {
  const sent: unknown[] = [];
  vi.stubGlobal('fetch', async (_: string, { body }: RequestInit = {}) => {
    sent.push(await new Response(body).json());
    return Response.json({});
  });
  onTestFinished(() => {
    session.set({ user: null, authChecked: true });
    signUpAsk.set(null);
  });
  session.set({ user: { id: 'guest', isGuest: true } as never, authChecked: true });
  const link = '/app/ws/Plan.html';
  const doors = { onRetry() {}, onGoToFiles() {}, copy: { title: 'Plan', body: '', banner: '' } };
  const person = (userId: string, isGuest: boolean) => ({
    link,
    userId,
    isGuest,
    email: null,
    onSwitchAccount() {},
  });
  const first = await render(<RequestAccess {...doors} context={person('guest', true)} />);
  await first.getByRole('button', { name: 'Ask for access' }).click();
  // Calling `goOnAt` also keeps the chosen role for the link, and that makes the second form send
  // by itself.
  expect(signUpAsk.get()?.goOnAt?.()).toBe(location.pathname);
  // Who may open the page then loses nothing by signing out.
  expect(await hasUnsentWords('ben')).toBe(false);
  await first.getByRole('textbox').fill('I bring the tables');
  await first.unmount();
  expect(sent).toEqual([]);

  // Words are kept by link, not by person, so ben's form sends what the guest typed.
  const second = await render(<RequestAccess {...doors} context={person('ben', false)} />);
  await expect.poll(() => sent).toEqual([{ link, role: 'VIEWER', message: 'I bring the tables' }]);
  await expect.element(second.getByRole('textbox')).not.toBeInTheDocument();
  await second.unmount();
  // The form is back, but the kept role was emptied before the first request went out, so nothing
  // more is sent.
  localStorage.removeItem(SENT_KEY);
  await render(<RequestAccess {...doors} context={person('ben', false)} />);
  expect(sent).toHaveLength(1);
});

test.each([
  [{ file: 'Fair/Plan/INDEX.htm' }, 'Plan'],
  [{ file: 'index.html', atWorkspaceRoot: true }, 'Home'],
  [{ file: 'index.html', folderName: 'ws/Fair' }, 'Fair'],
  [{ file: 'index.html' }, 'index.html'],
  [{ file: 'Fair/Notes.HTML' }, 'Notes'],
  [{ file: 'Fair/.html' }, '.html'],
])('%j is labelled %s', (page, label) => {
  expect(versionPageLabel({ ...page, publicHomepage: 'Home' })).toBe(label);
});
