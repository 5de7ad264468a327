/*
 * Exercises where a click on a notification takes the person, and what a page that frames the role
 * probe is told. The notification tests pass in a fake worker whose windows write to one shared
 * list of steps, so the order of the calls is compared along with the calls. The probe tests swap
 * the global `fetch` and `localStorage` instead and collect what was posted to the parent and what
 * was asked of the service.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { isHostedSite, probeRole } from './auth-probe/role-probe.ts';
import {
  type AppWindow,
  type NotificationsWorker,
  openFromNotification,
  showPushed,
} from './service-worker/notifications.ts';

// `probe` stubs `fetch` and `localStorage` globally; without this the stubs would outlive the test
// that set them.
afterEach(() => vi.unstubAllGlobals());

const ORIGIN = 'https://app.test';

/** A worker with these windows, which writes down what happens to them. */
function workerWith(...addresses: string[]) {
  const steps: string[] = [];
  // These windows have no `postMessage`, so an answer can't be handed to one of them until a test
  // adds it.
  const windows = addresses.map(
    (url): AppWindow => ({
      url,
      focus: async () => steps.push(`focus ${url}`),
      navigate: async (address) => steps.push(`go ${address}`),
    }),
  );
  // `push` gives back a number. That suits the calls that promise `unknown`, but
  // `showNotification` promises nothing, hence its `void`.
  const worker: NotificationsWorker = {
    location: { origin: ORIGIN },
    clients: { matchAll: async () => windows, openWindow: async (address) => steps.push(`open ${address}`) },
    registration: { showNotification: async (title, { data }) => void steps.push(`${title} ${data.url}`) },
  };
  return { worker, steps, windows };
}

/**
 * Without an address the data is null, as with a notification that names no place, and the click
 * leads to `HOME`.
 */
const clicked = (url?: string) => ({ data: url === undefined ? null : { url }, close: () => {} });

// In the first case `x:` parses but has the origin `null`, and `other.test` is a foreign origin,
// so `/app/a` is the first window left. With no address given, it is sent to `/app/`.
test.each([
  [
    'the first of our windows',
    ['x:', 'https://other.test/', `${ORIGIN}/app/a`, `${ORIGIN}/app/b`],
    undefined,
    [`focus ${ORIGIN}/app/a`, `go ${ORIGIN}/app/`],
  ],
  ['a new window', ['https://other.test/'], '/app/harbour/Plan', [`open ${ORIGIN}/app/harbour/Plan`]],
])('a click on a notification goes to %s', async (_where, windows, url, expected) => {
  const { worker, steps } = workerWith(...windows);
  await openFromNotification(worker, clicked(url));
  expect(steps).toEqual(expected);
});

test('a window that cannot move is still brought forward, and unreadable messages are still shown', async () => {
  const { worker, steps, windows } = workerWith(`${ORIGIN}/app/`);
  // The focus comes before the move, so it is already in the steps when the move is refused, and
  // the refusal is swallowed.
  windows[0]!.navigate = () => Promise.reject(new Error('not controlled'));
  await openFromNotification(worker, clicked('/app/x'));
  await showPushed(worker, 'no json');
  await showPushed(worker, '{"title":"Ready","url":"/app/x"}');
  expect(steps).toEqual([`focus ${ORIGIN}/app/`, 'Lumivex undefined', 'Ready /app/x']);
});

// Follows one ask all the way: pushed, shown with its button, then pressed with and without an
// open teammate.
test('a button of an ask’s notification is answered in the open teammate, or in a window that opens there', async () => {
  const pushed = {
    title: 'Ben',
    ask: 'a1',
    actions: [{ act: 'send', at: 'token', title: 'Send' }, { act: 'x' }],
  };
  // The unused parameters give the spy its types, so that `mock.calls` can be taken apart below.
  const shown = vi.fn(async (_title: string, _options: NotificationOptions & { actions?: object[] }) => {});
  const { worker, steps, windows } = workerWith(`${ORIGIN}/app/`, `${ORIGIN}/teammate?t=self`);
  await showPushed({ ...worker, registration: { showNotification: shown } }, JSON.stringify(pushed));
  const { data, actions } = shown.mock.calls[0]![1];
  // The second action has no title and is dropped; the first joins its name and token into
  // `send:token`.
  expect(actions).toEqual([{ action: 'send:token', title: 'Send' }]);
  // The app's own window comes first in the list, yet the one at `/teammate` must be chosen,
  // because its path matches.
  windows[1]!.postMessage = (message) => steps.push(JSON.stringify(message));
  const pressed = (at: NotificationsWorker) => openFromNotification(at, { data, close() {} }, 'send:token');
  await pressed(worker);
  const message = JSON.stringify({ type: 'ask', id: 'a1', action: 'send:token' });
  expect(steps).toEqual([`focus ${ORIGIN}/teammate?t=self`, message]);
  const nobody = workerWith();
  await pressed(nobody.worker);
  // With no window open, the action is split again into `act` and `at` for the address. `replace`
  // changes the first slash alone, the one where the origin belongs.
  expect(nobody.steps).toEqual(
    ['open /teammate?ask=a1&act=send&at=token'].map((step) => step.replace('/', `${ORIGIN}/`)),
  );
});

/** Frames the probe in a page, and gives what it tells and asks. */
async function probe(search: string, parent: string, answer: () => Response) {
  const [told, asked] = [vi.fn(), vi.fn(async (_address: string, _options: RequestInit) => answer())];
  vi.stubGlobal('fetch', asked);
  // Gives `key` for whatever name is read, which is why the request below carries `Bearer key`.
  vi.stubGlobal('localStorage', { getItem: () => 'key' });
  const location = { search, protocol: 'https:', ancestorOrigins: [parent] };
  await probeRole(
    { location, document: { referrer: '' }, parent: { postMessage: told } } as unknown as Window,
    'sites.test',
  );
  return { told: told.mock.calls, asked: asked.mock.calls };
}

test('a page of the hosted sites hears the role of its visitor, once, whatever happens', async () => {
  const site = 'https://dock.sites.test';
  const message = { type: 'lumivex:role-probe', ds: 'a/b', role: null, viewUrl: null };
  // The blanks around `a/b` are trimmed, and its slash is encoded as `%2F` so that it stays one
  // part of the path.
  const known = await probe('?ds= a/b ', site, () => Response.json({ role: 'OWNER', viewUrl: '/d' }));
  expect(known.told).toEqual([[{ ...message, role: 'OWNER', viewUrl: '/d' }, site]]);
  expect(known.asked[0]![0]).toBe('/api/v1/datasets/a%2Fb/role');
  expect(known.asked[0]![1].headers).toMatchObject({ Authorization: 'Bearer key' });
  // A refusal, an answer of `null` and a failed response each lead to the same single message,
  // with its role and address null.
  for (const answer of [
    () => new Response(null, { status: 401 }),
    () => Response.json(null),
    () => Response.error(),
  ])
    expect((await probe('?ds=a/b', site, answer)).told).toEqual([[message, site]]);
  // Without a dataset the page is still told, but the service is never asked.
  expect(await probe('', site, () => Response.error())).toEqual({
    told: [[{ ...message, ds: '' }, site]],
    asked: [],
  });
  // A parent outside the hosted sites hears nothing at all.
  expect((await probe('?ds=a/b', 'https://evil.test', () => Response.error())).told).toEqual([]);
});

// A site must be a subdomain, split off by a dot, with the same protocol as the page. The bare
// domain doesn't count, nor does a name that merely ends in the same letters.
test.each([
  ['https://sites.test', false],
  ['https://evilsites.test', false],
  ['https://a.sites.test.evil.test', false],
  ['http://a.sites.test', false],
  ['null', false],
  ['https://a.sites.test', true],
])('%s is a hosted site: %s', (origin, isOne) => {
  expect(isHostedSite(origin, 'https:', 'sites.test')).toBe(isOne);
  expect(isHostedSite(origin, 'https:', '')).toBe(false);
});
