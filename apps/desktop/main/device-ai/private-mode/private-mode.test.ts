/*
 * Drives the setup, the automatic start and both stores without a network, a model or real
 * waiting. Fake packs change state when a test says so, and the setup under test hears it at once
 * through `onChange`. Timers are only collected, and a test fires them by hand. What is written to
 * disk goes to a temporary folder that each test gets anew and loses afterwards.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { PackState } from '#shared/device-ai/device-states.ts';
import { autoStartPrivateSetup, fileStopFlag } from './auto-start.ts';
import { PrivateAiStore } from './private-ai-store.ts';
import { asInstalled, BACKOFF_MS, PrivateSetup, UNAVAILABLE_RETRIES } from './private-setup.ts';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'lx-private-'));
  vi.spyOn(console, 'warn').mockReturnValue();
});
afterEach(() => {
  vi.restoreAllMocks();
  rmSync(folder, { recursive: true });
});

/**
 * An installer with one listener. The state changes before the listener hears of it, because the
 * setup asks `status()` again while it is being told.
 */
function pack(first: PackState = { state: 'available', bytes: 100 }) {
  let state = first;
  let hear = (_: PackState) => {};
  const become = (next: PackState) => {
    state = next;
    hear(next);
    return next;
  };
  return {
    status: () => state,
    become,
    start: () => become({ state: 'downloading', received: 0 }),
    cancel: () => become({ state: 'error', error: 'cancelled' }),
    onChange(listener: typeof hear) {
      hear = listener;
      return () => {};
    },
  };
}

/**
 * There is no audio installer here, so the setup has to do without one.
 */
function installation(pictures = pack()) {
  const text = pack();
  const timers: [() => void, number][] = [];
  const network = { isUp: true };
  const setup = new PrivateSetup({
    installers: { text, pictures },
    freeBytes: () => 1000,
    online: () => network.isUp,
    log() {},
    // Nothing removes a timer from the list, not even `clearTimer`, so the tests take the newest
    // with `at(-1)`.
    setTimer: (act, ms) => timers.push([act, ms]) as unknown as NodeJS.Timeout,
    clearTimer() {},
  });
  return { text, pictures, setup, timers, network, phase: () => setup.status().run.phase };
}

test('one model follows the other, and what can’t run here is left out', () => {
  // 'audio' drops out at the start since it has no installer. 'pictures' stays chosen until its
  // turn comes and is skipped then, which ends the run.
  const { text, setup, phase } = installation(pack({ state: 'unsupported', reason: 'platform' }));
  expect(setup.start(['pictures', 'audio']).run).toMatchObject({
    chosen: ['text', 'pictures'],
    current: 'text',
  });
  text.become({ state: 'installed' });
  expect(phase()).toBe('done');
});

test('a lost connection is waited out, ever longer, and a model that isn’t there is given up', () => {
  const { text, setup, timers, network, phase } = installation();
  setup.start();
  // The three faults wait 2000, 5000 and 15,000 ms. Firing the timer starts the pack again but
  // keeps the count, so the fourth fault is one too many.
  for (let time = 0; time < UNAVAILABLE_RETRIES; time++) {
    text.become({ state: 'error', error: 'unavailable' });
    expect(timers.at(-1)![1]).toBe(BACKOFF_MS[time]);
    timers.at(-1)![0]();
    expect(phase()).toBe('running');
  }
  text.become({ state: 'error', error: 'unavailable' });
  expect(setup.status().run).toMatchObject({ phase: 'failed', error: 'unavailable' });
  // After a failure the count begins anew, unlike after a wait.
  expect(setup.retry().run).toMatchObject({ phase: 'running', attempt: 0 });
  network.isUp = false;
  text.become({ state: 'error', error: 'network' });
  expect(setup.status().run).toMatchObject({ phase: 'waiting', reason: 'offline', retryAt: null, attempt: 1 });
  // Still offline, so this only sets the next timer, which is the one fired below.
  timers.at(-1)![0]();
  expect(phase()).toBe('waiting');
  network.isUp = true;
  timers.at(-1)![0]();
  // Coming back online keeps the attempt: only enough new bytes would reset it.
  expect(setup.status().run).toMatchObject({ phase: 'running', attempt: 1 });
  expect(setup.cancel().run.phase).toBe('idle');
});

test.each<[string, object, string]>([
  ['a computer that fits', {}, 'started'],
  ['nobody signed in', { signedIn: async () => false }, 'signed-out'],
  ['who has stopped it', { stopped: () => true }, 'stopped'],
  [
    'a fault on the way',
    {
      signedIn: async () => {
        throw new Error('x');
      },
    },
    'failed',
  ],
])('starts by itself: %s', async (_, options, outcome) => {
  // 100 bytes need 200 free while unpacking, and there are 1000, so space never decides here.
  const { setup } = installation();
  const standard = { setup, stopped: () => false, signedIn: async () => true };
  expect(await autoStartPrivateSetup({ ...standard, ...options })).toBe(outcome);
});

test('a model of the person’s own needs no installing', () => {
  const own = asInstalled(pack());
  // The inner pack is still 'available': `start` only reports and keeps the size.
  expect(own.start()).toMatchObject({ state: 'installed', bytes: 100 });
  expect(asInstalled(pack({ state: 'unsupported' })).status().state).toBe('unsupported');
});

test('who stays private is remembered, and a broken file keeps everybody private', async () => {
  // The folder 'deep' doesn't exist yet, so the first `set` has to make it.
  const path = join(folder, 'deep', 'private-ai.json');
  const store = new PrivateAiStore(path);
  expect([store.read('ann'), store.anyOn()]).toEqual([false, false]);
  await store.set('ann', true);
  await store.set('bob', true);
  await store.set('bob', false);
  expect(JSON.parse(readFileSync(path, 'utf8'))).toEqual({ version: 1, accounts: { ann: true } });
  writeFileSync(path, '{"accounts":{"ann":false,"bob":1}}');
  // A new store, since the first one answers from memory and wouldn't see the changed file.
  expect(new PrivateAiStore(path).anyOn()).toBe(false);
  writeFileSync(path, 'not JSON');
  const broken = new PrivateAiStore(path);
  expect([broken.read('bob'), broken.anyOn()]).toEqual(['unreadable', 'unreadable']);
  await broken.set('ann', false);
  expect(broken.anyOn()).toBe(false);

  const flag = fileStopFlag(join(folder, 'stop.json'));
  expect(flag.get()).toBe(false);
  await flag.set(true);
  // A second flag on the same path, as after a restart: the first would answer from memory.
  expect(fileStopFlag(join(folder, 'stop.json')).get()).toBe(true);
});
