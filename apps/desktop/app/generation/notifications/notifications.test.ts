/*
 * Checks the addresses and names of notifications as plain functions, and the asking, subscribing
 * and showing against a faked browser. `browser` installs the fakes and returns a list to which
 * they add what happens, so a test can compare the order of events. The modules under test are
 * imported inside the tests, after a reset, so none inherits what an earlier test left in them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { buildGenFocusUrl, deriveGenName, readFocusPath } from './focus-address.ts';

const PATH = '~/veskarune/Class notes/Week 1.html';
const ADDRESS = '/app/Class%20notes/Week%201.html';

test('an address leads to its file and back', () => {
  expect([PATH, '/a/b.html', '~/'].map(buildGenFocusUrl)).toEqual([ADDRESS, '/app/a/b.html', undefined]);
  // The query is decoded twice: `%2520` becomes `%20` and then a space. A lone percent sign, as in
  // `100%`, stays as it is. An address that can't be parsed gives an empty path instead of an
  // error.
  const addresses = [ADDRESS, '/app/?file=Class%2520notes%2FA.html', '/app/100%/a', '/feed', 'http://['];
  expect(addresses.map(readFocusPath)).toEqual([
    'Class notes/Week 1.html',
    'Class notes/A.html',
    '100%/a',
    '',
    '',
  ]);
});

test.each([
  ['Trip/index.html', 'Trip'],
  ['Trip/Plan.HTM', 'Plan'],
  ['index.html', 'index'],
  ['', null],
])('%j goes by the name %j', (path, name) => expect(deriveGenName(path)).toBe(name));

/** A browser that shows notices, with a push service of its own. */
function browser(permission: NotificationPermission, kept?: { key: number[] }) {
  const events: string[] = [];
  const subscription = (key: ArrayBuffer) => ({
    options: { applicationServerKey: key },
    unsubscribe: async () => events.push('unsubscribe'),
    toJSON: () => ({ endpoint: 'here' }),
  });
  const pushManager = {
    getSubscription: async () => kept && subscription(new Uint8Array(kept.key).buffer),
    subscribe: async ({ applicationServerKey: key }: { applicationServerKey: Uint8Array<ArrayBuffer> }) => {
      events.push(`subscribe ${key}`);
      return subscription(key.buffer);
    },
  };
  const registration = { pushManager, showNotification: async () => events.push('worker shows') };
  class FakeNotification {
    static permission = permission;
    /**
     * Answers through a callback and grants at once, so a test that needs an unanswered state must
     * set it back.
     */
    static requestPermission = (answer: (permission: string) => void) => {
      events.push('ask');
      FakeNotification.permission = 'granted';
      answer('granted');
    };
    constructor(title: string) {
      events.push(`shows ${title}`);
    }
  }
  vi.stubGlobal('Notification', FakeNotification);
  vi.stubGlobal('PushManager', class {});
  vi.stubGlobal('document', { hasFocus: () => false });
  vi.stubGlobal('navigator', {
    serviceWorker: { ready: Promise.resolve(registration), getRegistration: async () => registration },
  });
  vi.stubGlobal('fetch', async (address: string, { method }: RequestInit) => {
    events.push(`${method} ${address.split('/').at(-1)}`);
    return Response.json({ enabled: true, publicKey: 'AQ_-' });
  });
  return events;
}

beforeEach(() => vi.resetModules());
afterEach(() => vi.unstubAllGlobals());

test('it asks by itself once, and never after a no', async () => {
  const { maybeRequestGenNotifyPermission } = await import('./permission.ts');
  const afterNo = browser('denied');
  maybeRequestGenNotifyPermission();
  expect(afterNo).toEqual([]);
  const events = browser('default');
  maybeRequestGenNotifyPermission();
  // The fake has just granted permission. Setting it back shows that the second call stays silent
  // because the module remembers having asked.
  Object.assign(Notification, { permission: 'default' });
  maybeRequestGenNotifyPermission();
  expect(events).toEqual(['ask']);
});

// A subscription whose key equals the service's, 1,15,254, is only reported again. With 1,2,3 it
// is given up and made anew before it is reported.
test.each([
  [
    [1, 15, 254],
    ['GET vapid-public-key', 'POST subscribe'],
  ],
  [
    [1, 2, 3],
    ['GET vapid-public-key', 'unsubscribe', 'subscribe 1,15,254', 'POST subscribe'],
  ],
])('a subscription made with the key %j', async (key, expected) => {
  const events = browser('granted', { key });
  await (await import('./web-push.ts')).subscribeToGenPush();
  expect(events).toEqual(expected);
});

test('who wants to be told is asked, and the service may reach them from then on', async () => {
  const events = browser('default');
  const { requestGenNotifyPermissionInteractive } = await import('./permission.ts');
  expect(await requestGenNotifyPermissionInteractive()).toBe('granted');
  // Polled, because the subscribing may still be under way when the permission is answered.
  await expect.poll(() => events.at(-1)).toBe('POST subscribe');
});

test('only someone who looks elsewhere is told', async () => {
  const { notifyGenFinished } = await import('./finished.ts');
  const events = browser('granted');
  notifyGenFinished({ title: 'Ready', body: '' });
  // The page shows its notice at once, while the worker's has to wait for the registration and so
  // comes second.
  await expect.poll(() => events).toEqual(['shows Ready', 'worker shows']);
  vi.stubGlobal('document', { hasFocus: () => true });
  notifyGenFinished({ title: 'Again', body: '' });
  // Still the two from before: with the focus on the page, nothing is added.
  expect(events).toHaveLength(2);
});
