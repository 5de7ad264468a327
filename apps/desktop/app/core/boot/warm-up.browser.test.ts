import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { clearAuthToken, SESSION_HINT_KEY } from '../session/auth-token.ts';
import { readAhead, warmUpAtRest, warmUpWhenIdle } from './warm-up.ts';

beforeEach(() => {
  localStorage.setItem(SESSION_HINT_KEY, '1');
  vi.spyOn(window, 'fetch').mockResolvedValue(new Response());
  // A browser that runs many tests at once may never have an idle moment.
  const wait = window.setTimeout.bind(window);
  vi.spyOn(window, 'requestIdleCallback').mockImplementation((run) => wait(run, 1));
});

afterEach(() => {
  vi.restoreAllMocks();
  localStorage.clear();
});

test('screens are fetched ahead one after the other, and a lost one holds up none', async () => {
  const steps: string[] = [];
  const load = (name: string) => async () => {
    steps.push(`${name} begins`);
    await new Promise((resolve) => setTimeout(resolve, 5));
    steps.push(`${name} is here`);
  };
  const lost = () => Promise.reject(new Error('offline'));
  await warmUpWhenIdle([load('drive'), lost, load('share')]);
  expect(steps).toEqual(['drive begins', 'drive is here', 'share begins', 'share is here']);
});

test('nothing more is fetched for somebody who signs out meanwhile', async () => {
  const next = vi.fn(async () => {});
  await warmUpWhenIdle([async () => clearAuthToken(), next]);
  expect(next).not.toHaveBeenCalled();
  expect(window.fetch).not.toHaveBeenCalled();
});

test('what takes long to run comes only once the person does nothing', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'performance'] });
  onTestFinished(() => void vi.useRealTimers());
  const long = vi.fn(async () => {});
  const done = warmUpAtRest([long], Promise.resolve());
  for (let seconds = 0; seconds < 12; seconds++) {
    await vi.advanceTimersByTimeAsync(1000);
    window.dispatchEvent(seconds < 6 ? new PointerEvent('pointermove') : new MessageEvent('message'));
  }
  await new Promise((resolve) => requestIdleCallback(resolve));
  expect(long).not.toHaveBeenCalled();
  // The test tool, too, may send a message now and then.
  while (!long.mock.calls.length) {
    await vi.advanceTimersByTimeAsync(1000);
    await new Promise((resolve) => requestIdleCallback(resolve));
  }
  await done;
  expect(long).toHaveBeenCalledOnce();
});

test('what the start page lists is fetched once it is wanted, and not run', async () => {
  const { promise: wanted, resolve: want } = Promise.withResolvers<void>();
  const list = Object.assign(document.createElement('meta'), { name: 'lx-later', content: 'one.js two.js' });
  document.head.append(list);
  const links = () =>
    Array.from(document.querySelectorAll('link[rel="modulepreload"]'), (link) => link.getAttribute('href'));
  const done = readAhead('lx-later', wanted);
  await new Promise((resolve) => setTimeout(resolve, 5));
  expect(links()).not.toContain('/one.js');
  want();
  await done;
  expect(links()).toEqual(expect.arrayContaining(['/one.js', '/two.js']));
  for (const el of document.querySelectorAll('link[rel="modulepreload"]')) el.remove();
  list.remove();
});
