/*
 * Plays the recovery from missing code through in a faked browser, whose stubs write down in
 * `steps` what the page would have done. `openPage` is one load of the page: modules, steps and
 * window are new, while `kept` lives on as a tab's session storage does. It must run before a test
 * touches `steps` or `page`, and the module is imported last so that it meets the stubs.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { BEFORE_HARD_RECOVER_EVENT, BEFORE_SOFT_RELOAD_EVENT } from '../window-events.ts';

const START = Date.UTC(2030, 0, 1);

/** What a tab keeps between its pages. */
let kept: Map<string, string>;
/** What the page did with itself. */
let steps: string[];
let page: EventTarget;

beforeEach(() => {
  vi.useFakeTimers({ now: START });
  // Emptied per test and not per load, because the ladder across reloads depends on what the last
  // page left here.
  kept = new Map();
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** Each load of the page has the modules anew. */
async function openPage({ isStorageShut = false, isOnline = true } = {}) {
  vi.resetModules();
  // A new array, so the steps returned for an earlier page stay as they were.
  steps = [];
  page = new EventTarget();
  vi.stubGlobal('window', page);
  vi.stubGlobal('navigator', {
    onLine: isOnline,
    serviceWorker: { getRegistrations: async () => [{ unregister: async () => steps.push('worker gone') }] },
  });
  vi.stubGlobal('caches', { keys: async () => ['old'], delete: async () => steps.push('cache gone') });
  vi.stubGlobal('sessionStorage', {
    getItem: (key: string) => kept.get(key) ?? null,
    setItem(key: string, value: string) {
      // A shut storage drops the write without throwing; only reading back shows that nothing was
      // kept.
      if (!isStorageShut) kept.set(key, value);
    },
  });
  vi.stubGlobal('location', {
    origin: 'https://app.test',
    pathname: '/app/harbour/Plan',
    search: '?slide=2',
    reload: () => steps.push('reload'),
    // The value after `_fresh=` varies, so it is cut off to make the steps comparable.
    replace: (address: string) => steps.push(address.replace(/_fresh=\w+/, '_fresh')),
  });
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  return import('./deploy-resilience.ts');
}

/** One page after the other meets the same broken code. */
async function failAgainAfter(ms: number, options?: Parameters<typeof openPage>[0]) {
  vi.setSystemTime(Date.now() + ms);
  const { recoverFromChunkError } = await openPage(options);
  const isTaken = recoverFromChunkError('test');
  // Lets the promises for workers and caches settle; the hard way has not finished when the call
  // returns.
  await vi.advanceTimersByTimeAsync(1);
  return { isTaken, steps };
}

test('a page reloads once, then past all caches, then gives up; later the ladder is there again', async () => {
  const hard = ['worker gone', 'cache gone', 'https://app.test/app/harbour/Plan?slide=2&_fresh'];
  expect(await failAgainAfter(0)).toEqual({ isTaken: true, steps: ['reload'] });
  expect(await failAgainAfter(1000)).toEqual({ isTaken: true, steps: hard });
  expect(await failAgainAfter(1000)).toEqual({ isTaken: false, steps: [] });
  // Two minutes bring back the plain reload but not the way past the caches: the next failure, a
  // second later, gives up.
  expect(await failAgainAfter(2 * 60_000)).toEqual({ isTaken: true, steps: ['reload'] });
  expect(await failAgainAfter(1000)).toEqual({ isTaken: false, steps: [] });
  expect(await failAgainAfter(10 * 60_000)).toEqual({ isTaken: true, steps: ['reload'] });
});

test.each([
  ['storage that keeps nothing: it would reload for ever', { isStorageShut: true }],
  ['no connection: the window would stay empty', { isOnline: false }],
])('never reloads with %s', async (_why, options) => {
  expect(await failAgainAfter(0, options)).toEqual({ isTaken: false, steps: [] });
});

test('several failures at once are one, and a draining deploy is worth another reload', async () => {
  const boot = await openPage();
  // The second call also answers true, though only one reload follows.
  expect([boot.recoverFromChunkError('a'), boot.recoverFromChunkError('b')]).toEqual([true, true]);
  expect(steps).toEqual(['reload']);
  vi.setSystemTime(START + 5000);
  // In the ladder above, a failure soon after a reload went on to the caches; while a deploy
  // drains, it gets another plain reload.
  boot.setDeployDraining(true);
  expect(boot.recoverFromChunkError('c')).toBe(true);
  expect(steps).toEqual(['reload', 'reload']);
});

test('unsaved work keeps the page: the step counts as taken', async () => {
  const boot = await openPage();
  page.addEventListener(BEFORE_SOFT_RELOAD_EVENT, (event) => event.preventDefault());
  page.addEventListener(BEFORE_HARD_RECOVER_EVENT, (event) => event.preventDefault());
  expect(boot.recoverFromChunkError('test')).toBe(true);
  expect(steps).toEqual([]);
  // The time is kept although the page stayed, so the step is used up.
  expect(kept.get(boot.RELOAD_AT_KEY)).toBe(String(START));
  expect(await boot.hardRecover('/')).toBe(false);
  // Workers and caches are cleared even so; the objection only stops the page from leaving.
  expect(steps).toEqual(['worker gone', 'cache gone']);
});

test('only errors about missing code are taken', async () => {
  const boot = await openPage();
  boot.installDeployResilience();
  // Installing twice must not make two reloads of one error.
  boot.installDeployResilience();
  const errorOf = (message: string) => Object.assign(new Event('error'), { message });
  page.dispatchEvent(errorOf('x is not a function'));
  expect(steps).toEqual([]);
  page.dispatchEvent(errorOf('Failed to fetch dynamically imported module: https://app.test/assets/a.js'));
  expect(steps).toEqual(['reload']);
  // Has to be cancelable, or `defaultPrevented` would stay false whatever the handler does. Vite
  // throws the error unless this event is prevented.
  const failed = new Event('vite:preloadError', { cancelable: true });
  page.dispatchEvent(failed);
  expect(failed.defaultPrevented).toBe(true);
});
