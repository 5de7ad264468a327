/*
 * Drives the three hooks of this folder in a real browser, with promises that each test settles by
 * hand or timers of a few milliseconds. A test renders a hook, lets a request end in a chosen way
 * and compares what the hook then shows with the notices outside it. Settling goes through the
 * harness's act, so that React has applied the new state before it is compared. The notices are
 * shared by all tests here, hence they are emptied before each.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { cleanup, renderHook } from 'vitest-browser-react';
import { currentNotices, dismissToast } from '../kit/notices/notices.ts';
import { useAction } from './use-action.ts';
import { useAnswer } from './use-answer.ts';
import { useProblem } from './use-problem.ts';

const told = () => currentNotices().toasts.map(({ message }) => message);

// Notices live in a module and not in a component, so unmounting doesn't remove them; one left
// over would turn up in the next test's told().
beforeEach(() => {
  for (const { id } of currentNotices().toasts) dismissToast(id);
});
afterEach(cleanup);

test('an action runs once at a time and says why it failed, until the next try', async () => {
  const answers: PromiseWithResolvers<void>[] = [];
  const act = vi.fn((_: string) => {
    const answer = Promise.withResolvers<void>();
    answers.push(answer);
    return answer.promise;
  });
  const { result, act: settle } = await renderHook(() => useAction('test', act, 'Not sent'));
  const first = result.current.run('a');
  // Refused at once while the first run is open: it gives false without waiting, and 'b' never
  // reaches the action, as the calls compared at the end show.
  expect(await result.current.run('b')).toBe(false);
  await expect.poll(() => result.current.isBusy).toBe(true);
  await settle(async () => {
    answers[0]!.reject(new Error('full'));
    expect(await first).toBe(false);
  });
  expect([result.current.failure, result.current.isBusy, told()]).toEqual(['Not sent', false, []]);
  await settle(async () => {
    const second = result.current.run('a');
    // The second entry exists already, because run calls the action before it first waits.
    answers[1]!.resolve();
    expect(await second).toBe(true);
  });
  expect([result.current.failure, act.mock.calls]).toEqual([null, [['a'], ['a']]]);
});

test('whoever has closed the screen still hears that it failed; what they gave up themselves needs no words', async () => {
  const answer = Promise.withResolvers<void>();
  const { result, unmount } = await renderHook(() =>
    useAction(
      'test',
      () => answer.promise,
      () => 'Not sent',
    ),
  );
  const running = result.current.run();
  await unmount();
  // Fails only after the unmount, so there is no screen left for the words and they must arrive as
  // a notice.
  answer.reject(new Error('gone'));
  expect([await running, told()]).toEqual([false, ['Not sent']]);

  const given = await renderHook(() =>
    useAction('test', () => Promise.reject(new DOMException('', 'AbortError')), 'Given up'),
  );
  await given.act(async () => expect(await given.result.current.run()).toBe(false));
  // The one notice is still that of the first half; giving up has added none and leaves failure
  // null.
  expect([given.result.current.failure, told()]).toEqual([null, ['Not sent']]);
});

test('a screen that says by itself what has failed does so in a notice once it has closed', async () => {
  const { result, act, unmount } = await renderHook(() => useProblem());
  const [, say] = result.current;
  await act(async () => say('Not sent'));
  expect([result.current[0], told()]).toEqual(['Not sent', []]);
  await unmount();
  // Empty words clear the problem on an open screen; after closing they are dropped, so only the
  // next call makes a notice.
  say('');
  say('Not kept');
  expect(told()).toEqual(['Not kept']);
});

test('only the newest question counts, and a failure takes no answer away', async () => {
  const asked = new Map<string, PromiseWithResolvers<string>>();
  const ask = vi.fn();
  const { result, rerender, act } = await renderHook(
    ({ about }: { about: string | null } = { about: 'a' }) =>
      useAnswer(
        'test',
        about,
        () => {
          ask(about);
          // Asking 'b' anew replaces its promise, so settle() always reaches the newest request
          // for that letter.
          asked.set(about!, Promise.withResolvers());
          return asked.get(about!)!.promise;
        },
        'Not read',
      ),
    { initialProps: { about: 'a' as string | null } },
  );
  const seen = () => [result.current.answer, result.current.failure, result.current.isBusy];
  const settle = (about: string, how: 'resolve' | 'reject', value = about) =>
    act(async () => {
      asked.get(about)![how](value);
      // The hook began waiting on this promise earlier, so it goes on first; the catch keeps a
      // rejection from failing the test itself.
      await asked.get(about)!.promise.catch(() => {});
    });
  expect(seen()).toEqual([undefined, null, true]);
  await rerender({ about: 'b' });
  await settle('b', 'resolve');
  // The request for 'a' was aborted when 'b' was asked, so its late answer must change nothing.
  await settle('a', 'resolve');
  expect(seen()).toEqual(['b', null, false]);

  // Not awaited: again() settles only with the answer, which comes two lines further on, and act
  // would wait for ever.
  await act(async () => void result.current.again());
  expect(seen()).toEqual(['b', null, true]);
  await settle('b', 'reject');
  expect(seen()).toEqual(['b', 'Not read', false]);

  await rerender({ about: null });
  // Without a question the answer to 'b' no longer counts, and nothing is busy.
  expect(seen()).toEqual([undefined, null, false]);
  expect(ask.mock.calls).toEqual([['a'], ['b'], ['b']]);
});

test('what is asked again and again goes on after a failure', async () => {
  const ask = vi
    .fn(async () => 'running')
    .mockResolvedValueOnce('queued')
    .mockRejectedValueOnce(new Error('away'));
  // After 'queued' the hook waits 5 ms, after the failure twice that, 10 ms, and then gets
  // 'running', which clears the failure.
  const { result } = await renderHook(() => useAnswer('test', 'a', ask, 'Not read', { againMs: () => 5 }));
  await expect.poll(() => result.current.answer).toBe('running');
  expect(result.current.failure).toBeNull();
});

test('a page that nobody sees asks again once somebody looks', async () => {
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  const ask = vi.fn(async () => 'running');
  const look = () => document.dispatchEvent(new Event('visibilitychange'));
  await renderHook(() => useAnswer('test', 'a', ask, 'Not read', { againMs: () => 5 }));
  // Well past the 5 ms, so the timer has fired, found the page hidden and now waits for a
  // visibility change.
  await new Promise((done) => setTimeout(done, 50));
  // Still hidden at this event: the hook must listen again without asking, or the later look would
  // go unheard.
  look();
  expect(ask).toHaveBeenCalledOnce();
  hidden.mockRestore();
  look();
  await expect.poll(() => ask.mock.calls.length).toBeGreaterThan(2);
});

test('a table that is sorted anew keeps its rows meanwhile, and is asked for again while something is at work', async () => {
  const asked: string[] = [];
  // The number counts requests across questions: 'a1' is asked again after 5 ms, 'a2' ends that,
  // and 'b3' never starts it.
  const options = { keepsLast: true, againMs: (row: string) => (row.endsWith('1') ? 5 : null) };
  const ask = async (about: string) => {
    asked.push(about);
    return `${about}${asked.length}`;
  };
  const { result, rerender } = await renderHook(
    ({ about }: { about: string | null } = { about: 'a' }) =>
      useAnswer('test', about, () => ask(about!), 'Not read', options),
    { initialProps: { about: 'a' as string | null } },
  );
  await expect.poll(() => result.current.answer).toBe('a2');
  await rerender({ about: null });
  // With keepsLast the rows stay even when there is no question.
  expect([result.current.answer, result.current.isBusy]).toEqual(['a2', false]);
  await rerender({ about: 'b' });
  await expect.poll(() => [result.current.answer, result.current.isBusy]).toEqual(['b3', false]);
  expect(asked).toEqual(['a', 'a', 'b']);
});
