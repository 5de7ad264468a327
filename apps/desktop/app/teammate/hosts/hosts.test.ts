/*
 * Checks the parts that the teammate's hosts are built from, through their exported functions:
 * reading configuration and ask lists, telling socket messages as host events, pinning device
 * keys, restoring bridge errors, and picking folders. Collaborators are plain objects passed as
 * arguments; what the code reads from globals is stubbed and put back after each test. Many tests
 * are sequences: pins, mocks and wrapped hosts carry their state from one expectation to the next,
 * so the steps can't be reordered. The constants between the tests are shared by the tests that
 * follow them.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { newBoxKeys } from '#shared/crypto/signatures.ts';
import { createAgentLogger, errCode } from '#shared/teammate/agent-log.ts';
import { safetyCode } from '#shared/teammate/chain/safety-code.ts';
import type { TeammateHostEvent } from '#shared/teammate/records/host-event.ts';
import { structuredMemoryStore } from '../../core/asks/key-value-store.ts';
import { createAgentHost } from './agent-host.ts';
import { LIST_HORIZON_MS, LIST_MAX_PAGES, listAll } from './ask-lists.ts';
import { type BootState, withBootState } from './boot-state.ts';
import { restoreBridgeError, withErrorCodes } from './bridge-errors.ts';
import { droppedFolders, withBrowserPicker } from './browser-folders.ts';
import { storageRoom, workspacesFromConfig } from './config.ts';
import { copySecret } from './copy-secret.ts';
import { mineHost } from './mine-host.ts';
import type { TeammateHost } from './teammate-host.ts';
import { isStale } from './web-decisions.ts';
import { arrivingDeliveries, hostEventOf } from './web-events.ts';
import { webPins } from './web-pins.ts';

// Tests stub globals and turn on fake timers without undoing it themselves; left in place, a
// frozen clock or a stubbed navigator would reach the next test.
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/**
 * The second source of workspaces, here without any, so that each result below must come from the
 * configuration itself.
 */
const none = async () => ({ workspaces: [] });

test('the configuration says who may do what where; what it leaves out is enabled and not allowed', async () => {
  const row = { workspaceId: 'a', name: 'Harbour', kind: 'STANDARD', memberCount: 4 };
  // `more` changes the workspace's row; `enabled` is the switch above all rows, either one boolean
  // or a map by workspace id.
  const config = (more: object, enabled?: unknown) => ({ enabled, workspaces: [{ ...row, ...more }] });
  const shown = { id: 'a', name: 'Harbour', kind: 'STANDARD', memberCount: 4, enabled: true };
  expect(await workspacesFromConfig(config({}), none)).toEqual([shown]);
  expect(await workspacesFromConfig(config({}, false), none)).toEqual([{ ...shown, enabled: false }]);
  // The row's own flag wins over the map: `a` is false there and true in its row, and comes out
  // enabled.
  expect(await workspacesFromConfig(config({ enabled: true }, { a: false }), none)).toEqual([shown]);
  // Permission names become `canInvite` and `canConnectClients`. Without them, as above, neither
  // field is set, so a caller must read a missing field as not allowed.
  const permissions = { 'teammate-invite': false, 'teammate-connect-client': true };
  expect(await workspacesFromConfig(config({ permissions, autoSendAllowed: false }), none)).toEqual([
    { ...shown, canConnectClients: true, canInvite: false, autoSendAllowed: false },
  ]);

  // A row without a kind sends the reader to the second source. Of its three rows only `b` has a
  // usable id, and its missing name becomes an empty one.
  const legacy = async () => ({ workspaces: [{ id: 'b', kind: 'PERSONAL' }, { id: '' }, { name: 'no id' }] });
  expect(await workspacesFromConfig(config({ kind: undefined }), legacy)).toEqual([
    { id: 'b', name: '', kind: 'PERSONAL', enabled: true },
  ]);
  // A configuration without a list is a failure, not a person without workspaces.
  await expect(workspacesFromConfig({}, none)).rejects.toThrow('[teammate-config] no workspaces in config');
  // 10 − 12 would be −2 and is told as 0. Null means that the room isn't known, which a caller
  // must not take for a full disk.
  expect(await storageRoom(async () => ({ quota: 10, usage: 12 }))).toBe(0);
  expect(await storageRoom(async () => ({}))).toBeNull();
});

test('a box is read page by page, as far back as it matters', async () => {
  const log = { debug: vi.fn(), isEnabled: () => true };
  const now = new Date().toISOString();
  // One second beyond the horizon, so that the time the test itself takes can't matter.
  const old = new Date(Date.now() - LIST_HORIZON_MS - 1000).toISOString();
  // Answers how many pages were asked for and how many asks came back. The mock records a call
  // before it runs it, so `at` is 1 for the first page.
  const read = async (page: (at: number) => object) => {
    const ask = vi.fn(async () => page(ask.mock.calls.length));
    const asks = await listAll(ask as never, 'sent', 'w', log);
    return [ask.mock.calls.length, asks.length];
  };
  const full = (createdAt: string, nextCursor?: string) => ({ asks: [{ createdAt }], nextCursor });
  expect(await read(() => full(now))).toEqual([1, 1]);
  // A time that can't be read doesn't count as old, so reading goes on. The empty third page ends
  // it although it still has a cursor: three calls, two asks.
  expect(await read((at) => (at < 3 ? full('no time', 'c') : { asks: [], nextCursor: 'c' }))).toEqual([3, 2]);
  expect(log.debug).not.toHaveBeenCalled();
  // The second page reaches past the horizon. Its ask is kept, but the cursor isn't followed to a
  // third page.
  expect(await read((at) => full(at < 2 ? now : old, 'c'))).toEqual([2, 2]);
  // With a fresh ask and a cursor on each page, only the page limit ends the loop. The two reads
  // that were cut short account for the two log lines; those that ended by themselves wrote none.
  expect(await read(() => full(now, 'c'))).toEqual([LIST_MAX_PAGES, LIST_MAX_PAGES]);
  expect(log.debug).toHaveBeenCalledTimes(2);
});

/**
 * A sealed offer together with the computer it came from. The table below sends it whole under
 * `sealed`, and also flat, with only its `offer` under `sealed`; both must be told in the same
 * shape.
 */
const entry = { agentDeviceId: 'pc', agentName: 'Studio', offer: { tab: {} }, searchedAt: '2026-01-01' };
const about = { askId: 'a', targetId: 't' };

// Left is what the socket says, right what the host tells. Wrong types are dropped or coerced
// (`connected: 1` becomes true, a text of 7 vanishes), missing ids and statuses become empty
// strings, and a missing reason becomes `reconnect`. An array isn't taken for a sealed offer. An
// update without an ask id and an unknown type are told as null.
test.each<[object, object | null]>([
  [
    { type: 'connection', connected: 1 },
    { type: 'connection', connected: true },
  ],
  [
    { type: 'resync', reason: 'gap' },
    { type: 'resync', reason: 'gap' },
  ],
  [{ type: 'resync' }, { type: 'resync', reason: 'reconnect' }],
  [
    { type: 'ask', data: { askId: 'a', text: 7 } },
    { type: 'ask', askId: 'a', targetId: '', workspaceId: '' },
  ],
  [
    { type: 'choice', data: about },
    { type: 'choice', ...about },
  ],
  [
    { type: 'update', data: { ...about, sealed: entry } },
    { type: 'update', ...about, status: '', sealed: entry },
  ],
  [
    { type: 'update', data: { ...about, ...entry, sealed: entry.offer, rev: 2 } },
    { type: 'update', ...about, status: '', sealed: entry, rev: 2 },
  ],
  [
    { type: 'update', data: { ...about, ...entry, sealed: [] } },
    { type: 'update', ...about, status: '' },
  ],
  [{ type: 'update', data: { targetId: 't' } }, null],
  [{ type: 'news', data: about }, null],
])('the socket’s %j is told as %j', (heard, told) => {
  // `toEqual` overlooks keys whose value is undefined, so this doesn't prove that a dropped field
  // is absent from the event.
  expect(hostEventOf(heard as never)).toEqual(told);
});

test('a delivery is on its way until its target waits again', () => {
  const arriving = arrivingDeliveries();
  const update = (status: string, deliveryId?: string) =>
    arriving.note({ type: 'update', ...about, status, ...(deliveryId && { deliveryId }) });
  // Without a delivery id there is nothing to remember, even though the status is `arriving`.
  expect([update('arriving'), arriving.of('t')]).toEqual([false, undefined]);
  expect([update('arriving', 'd'), arriving.of('t')]).toEqual([true, 'd']);
  // `waiting` forgets the delivery that was noted for this target one step before.
  expect([update('waiting'), arriving.of('t')]).toEqual([false, undefined]);
});

test('a device that was known before the record could not be read for a moment is known with its first key', async () => {
  const store = structuredMemoryStore();
  // A fresh `webPins` over the same store: what one tab has learned reaches the next only through
  // the store.
  const inNewTab = () => {
    const told: TeammateHostEvent[] = [];
    const tell = (event: TeammateHostEvent) => void told.push(event);
    return {
      told,
      ...webPins({ userId: 'ada', store, tell, here: async () => null, signOut: async () => {} }),
    };
  };
  // Each call makes a new key for the same device, so the three calls below show three different
  // keys.
  const pc = () => [{ userId: 'ben', id: 'pc', publicKey: newBoxKeys().publicKey, platform: 'linux' }];
  await inNewTab().notePins(pc());
  const { get } = store;
  // While reading fails, the second key must not be pinned as if the device were new. Otherwise
  // the change from the first key would go unnoticed.
  store.get = async () => Promise.reject(new Error('closed'));
  const tab = inNewTab();
  await tab.notePins(pc());
  store.get = get;
  await tab.notePins(pc());
  // Exactly one event in this tab, since `toMatchObject` also compares the length of an array.
  expect(tab.told).toMatchObject([{ type: 'key-changed', deviceId: 'pc' }]);
});

test('a changed key warns until the person has accepted exactly the one that is there now', async () => {
  const told: TeammateHostEvent[] = [];
  const signOut = vi.fn(async () => {});
  const pins = webPins({
    userId: 'ada',
    store: structuredMemoryStore(),
    tell: (event) => told.push(event),
    here: async () => 'phone',
    signOut,
  });
  const keys = Array.from({ length: 5 }, () => newBoxKeys().publicKey) as [
    string,
    string,
    string,
    string,
    string,
  ];
  const see = (id: string, publicKey: string, userId = 'ben') =>
    pins.notePins([{ userId, id, publicKey, platform: 'linux', name: `${userId}'s` }]);
  // The first key is pinned silently and the second raises the warning. The third only replaces
  // the key that is warned of, so one event is told for two changes.
  await see('pc', keys[0]);
  await see('pc', keys[1]);
  await see('pc', keys[2]);
  expect(told).toEqual([{ type: 'key-changed', userId: 'ben', deviceId: 'pc' }]);
  // This code was right one key ago. Accepting it now would trust a key that the person never
  // compared.
  await expect(pins.trustKey('pc', safetyCode(keys[1]))).rejects.toMatchObject({ code: 'KEY_CHANGED_AGAIN' });
  const currentCode = safetyCode(keys[2]);
  // The pinned side stays with the first key however often the other changes; only acceptance
  // moves it.
  expect(pins.keyWarnings()).toMatchObject([{ pinnedCode: safetyCode(keys[0]), currentCode }]);
  await pins.trustKey('pc', currentCode);
  expect(pins.keyWarnings()).toEqual([]);
  expect((await pins.load()).pc).toMatchObject({ publicKey: keys[2] });

  // Ben is known by his `pc`, so a further device of his is told, but only at first sight: the
  // second call adds no event.
  await see('laptop', keys[3]);
  await see('laptop', keys[3]);
  expect(told.slice(1)).toEqual([{ type: 'device-added', userId: 'ben', deviceId: 'laptop' }]);
  // The laptop is Ben's and the pins are Ada's. The refusal comes before any sign-out, as the next
  // expectation shows.
  await expect(pins.rejectDevice('laptop')).rejects.toThrow('only a device of mine');
  expect(signOut).not.toHaveBeenCalled();
  // Ada's first device, so that `other` counts as added to a person already known. `phone` is the
  // device the test runs as, and leaves no notice.
  await see('mine', keys[4], 'ada');
  await see('other', keys[3], 'ada');
  await see('phone', keys[3], 'ada');
  await pins.rejectDevice('other');
  expect(signOut).toHaveBeenCalledWith('other');
  expect(pins.deviceNotices()).toMatchObject([{ deviceId: 'laptop', own: false, name: "ben's" }]);
});

test.each<[object, object]>([
  [{ message: 'calling: KEY_CHANGED (409)' }, { code: 'KEY_CHANGED', status: 409 }],
  [
    { message: 'x LOCKED (423) ', code: 'MINE' },
    { code: 'MINE', status: 423 },
  ],
  [{ message: 'wait 30s · BUSY (429)' }, { code: 'BUSY', status: 429, retryAfterSeconds: 30 }],
  [{ message: 'plain words' }, { code: 'words' }],
])('the bridge’s failure %j gets %j', (error, fields) => {
  // The code comes from the message only where the error has none: `MINE` stays, while 423 is
  // still read from the text. `30s` becomes the seconds to wait, and plain words yield their last
  // word.
  expect(restoreBridgeError(error)).toMatchObject(fields);
});

test('the bridge’s calls fail with codes; its listeners stay as they are', async () => {
  const off = () => {};
  // Only functions and groups of functions are carried over, so the plain number `version` is
  // gone; `updates` is wrapped one level down.
  const bridge = withErrorCodes({
    version: 3,
    status: () => Promise.reject(new Error('SIGNED_OUT (401)')),
    onEvent: () => off,
    updates: { onChange: () => off, check: () => Promise.reject(new Error('OFFLINE')) },
  });
  expect(bridge).not.toHaveProperty('version');
  // A listener's answer must come back at once and unchanged. Wrapped in a promise, it couldn't be
  // called to unsubscribe.
  expect(bridge.onEvent()).toBe(off);
  expect(bridge.updates.onChange()).toBe(off);
  await expect(bridge.status()).rejects.toMatchObject({ code: 'SIGNED_OUT', status: 401 });
  await expect(bridge.updates.check()).rejects.toMatchObject({ code: 'OFFLINE' });
});

test('of an ask for which another computer has answered, too, the program tells what both have found', async () => {
  const openOffer = vi.fn(async () => null);
  const bridge = {
    openOffer,
    device: async () => ({ id: 'here' }),
    onEvent: () => () => {},
    deviceNotices: async () => [],
    keyWarnings: async () => [],
  };
  const w3 = { invoke: vi.fn(), on: vi.fn() };
  vi.stubGlobal('navigator', { userAgent: '' });
  const host = createAgentHost({
    bridge: bridge as never,
    w3,
    api: async () => ({}),
    me: { userId: 'ben' },
    onSocketEvent: () => () => {},
  });
  // One offer for each computer named; `here` is the id that the bridge gives for this one.
  const open = (...computers: string[]) => {
    const offers = computers.map((agentDeviceId) => ({ agentDeviceId, offer: {} }));
    return host.openOffer({ id: 'ask', target: { id: 'target', offers } } as never);
  };
  await open('here');
  await open('here', 'laptop');
  // With only this computer's offer the target is enough. Once `laptop` has answered as well, the
  // ask's id goes along.
  expect(openOffer.mock.calls).toEqual([['target'], ['target', 'ask']]);
});

test('of several files that were chosen, too, a failure says why', async () => {
  const refused = (code: string) => async () => {
    // The code stands only in the message, as it does when an error crosses the bridge, so the
    // host has to restore it before a caller can tell the cases apart.
    throw new Error(`[teammate-agent] ${code} (409)`);
  };
  vi.stubGlobal('navigator', { userAgent: '' });
  const host = createAgentHost({
    bridge: {
      onEvent: () => () => {},
      device: async () => ({ id: 'here' }),
      deviceNotices: async () => [],
      keyWarnings: async () => [],
      decideMany: refused('AlreadyDecided'),
      pickOption: refused('OFFLINE'),
    } as never,
    w3: { invoke: vi.fn(), on: vi.fn() },
    api: async () => ({}),
    me: { userId: 'ben' },
    onSocketEvent: () => () => {},
  });
  // Caught as a value, because `isStale` judges the error itself.
  const failure = await host.decideMany!('target', ['a', 'b'], 'item', 1).catch((error) => error);
  expect(isStale(failure)).toBe(true);
  await expect(host.pickOption!('ask', 'delivery', 0)).rejects.toMatchObject({ code: 'OFFLINE' });
});

test('pictures of own files fall back to a size that the program can draw', async () => {
  const candidateThumbnail = vi.fn(async (_ref: string, size?: string) => {
    // Refuses whenever a size is given, so only a call without one can succeed.
    if (size) throw new Error('NO_SIZE');
    return { dataUrl: 'data:row' };
  });
  const mine = mineHost({ candidateThumbnail });
  expect(await mine.thumbnail('r', { size: 'tile' })).toBe('data:row');
  // A tile is the size drawn by default, so the bare reference is sent and no refused attempt
  // comes first.
  expect(candidateThumbnail.mock.calls).toEqual([['r']]);
  expect(await mine.thumbnail('r', { size: 'card', atS: 4 })).toBe('data:row');
  // The card was refused and asked for again without a size. The moment, 4 seconds, must survive
  // the second attempt.
  expect(candidateThumbnail).toHaveBeenLastCalledWith('r', undefined, 4);
  expect(await mineHost({}).thumbnail('r')).toBeNull();
});

test('a copied secret leaves the clipboard after a minute, also when the window was in the background', async () => {
  vi.useFakeTimers();
  // Document and window share one event target, so the focus event below arrives whichever of them
  // the code listens on.
  const page = Object.assign(new EventTarget(), { hasFocus: () => false });
  vi.stubGlobal('document', page);
  vi.stubGlobal('addEventListener', page.addEventListener.bind(page));
  let held = '';
  let isInFront = false;
  const clipboard = {
    writeText: async (text: string) => void (held = text),
    // Browsers refuse to read the clipboard for a page without focus; this is the case in which
    // the minute passes unused.
    readText: async () => (isInFront ? held : Promise.reject(new Error())),
  } as Clipboard;
  expect(await copySecret('DE89', clipboard)).toBe(true);
  await vi.advanceTimersByTimeAsync(60_000);
  // The minute is over, but what the clipboard holds couldn't be read, so it isn't emptied yet.
  expect(held).toBe('DE89');
  isInFront = true;
  page.dispatchEvent(new Event('focus'));
  // Emptying happens after an asynchronous read, so it isn't done when `dispatchEvent` returns.
  await vi.waitFor(() => expect(held).toBe(''));
  await copySecret('DE89', clipboard);
  // Something copied later belongs to the person: it is emptied only while it still holds the
  // secret.
  held = 'something else';
  await vi.advanceTimersByTimeAsync(60_000);
  expect(held).toBe('something else');
});

/**
 * Only the members that the next two tests touch, hence the cast through `unknown`.
 */
const host = {
  caps: { shareFolders: false, searchesHere: true, savesToDisk: true, startAtLogin: true },
  ensureDevice: async () => ({ id: 'tab', name: 'Tab', platform: 'web' }),
  workspaces: async () => [
    { id: 'p', name: '', kind: 'PERSONAL', enabled: true },
    { id: 's', name: '', kind: 'STANDARD', enabled: true },
  ],
  suggestFolders: async () => [],
} as unknown as TeammateHost;

test('each way in which the teammate can begin is played', async () => {
  // Answers the error's code, else its status, else null when nothing failed. The 404 and 500
  // below therefore also show that those errors carry no code.
  const failure = (state: BootState, of: 'ensureDevice' | 'workspaces') =>
    withBootState(host, state)
      [of]()
      .then(
        () => null,
        ({ code, status }) => code ?? status,
      );
  expect(await failure('storage', 'ensureDevice')).toBe('DEVICE_STORAGE_UNAVAILABLE');
  expect(await failure('too-many', 'ensureDevice')).toBe('TOO_MANY_DEVICES');
  expect(await failure('off', 'workspaces')).toBe(404);
  expect(await failure('error', 'workspaces')).toBe(500);
  // No space isn't an error: the call succeeds with an empty list.
  expect(await withBootState(host, 'no-space').workspaces()).toEqual([]);
  expect(await withBootState(host, 'disabled').workspaces()).toMatchObject([
    { enabled: true },
    { enabled: false },
  ]);
  // Kept in a variable because the wiped state lives in the wrapped host: setting up again ends it
  // for this object.
  const wiped = withBootState(host, 'wiped');
  await expect(wiped.ensureDevice()).rejects.toMatchObject({ code: 'DEVICE_WIPED' });
  await wiped.setUpDeviceAgain!();
  expect(await wiped.ensureDevice()).toMatchObject({ id: 'tab' });
  // The very same object, not a wrapper around it.
  expect(withBootState(host, 'ready')).toBe(host);
});

test('folders are picked and dropped in a browser, and each refusal has its code', async () => {
  const named = (name: string) => Object.assign(new Error(), { name });
  const handle = (name: string, kind = 'directory') => ({ name, kind });
  // Without an answer the method itself is missing, as in a browser that doesn't offer it;
  // `item(null)` has the method, and it finds nothing.
  const item = (answer?: unknown) => ({
    kind: 'file',
    ...(answer !== undefined && { getAsFileSystemHandle: async () => answer }),
  });
  const items = [
    item(handle('Papers')),
    item(handle('a.txt', 'file')),
    item(handle('.ssh')),
    item(),
    item(null),
  ];
  // Never settles. Without the limit of 5 passed below, one such item would hold up all the
  // others.
  const late = { kind: 'file', getAsFileSystemHandle: () => new Promise(() => {}) };
  // Seven items give six results in their order: the string is skipped, and the late one is told
  // as blocked.
  const results = await droppedFolders({ items: [...items, { kind: 'string' }, late] as never }, 5);
  expect(results.map((result) => (result.ok ? result.handle.name : result.code))).toEqual([
    'Papers',
    'NOT_A_FOLDER',
    'BLOCKED_FOLDER',
    'NO_FOLDER_PICKER',
    'BLOCKED_FOLDER',
    'BLOCKED_FOLDER',
  ]);
  expect(await droppedFolders(null)).toEqual([]);

  const pick = vi.fn();
  await expect(withBrowserPicker(host).addFolder()).rejects.toMatchObject({ code: 'NO_FOLDER_PICKER' });
  vi.stubGlobal('showDirectoryPicker', pick);
  // Wrapped anew after the stub is in place; the wrapper above was made in a browser without a
  // picker.
  const picking = withBrowserPicker(host);
  expect(picking.caps).toMatchObject({ shareFolders: true, searchesHere: false });
  expect(picking.suggestFolders).toBeUndefined();
  // Browsers report a closed picker as `AbortError`. That is the person's choice and becomes null,
  // whereas a refusal becomes a code.
  pick.mockRejectedValueOnce(named('AbortError'));
  expect(await picking.addFolder()).toBeNull();
  pick.mockRejectedValueOnce(named('NotAllowedError'));
  await expect(picking.addFolder()).rejects.toMatchObject({ code: 'BLOCKED_FOLDER' });
  pick.mockResolvedValueOnce(handle('Papers'));
  // A browser's handle has a name but no path, so the path is made up from the name.
  expect(await picking.addFolder({ workspaceIds: ['s'] })).toMatchObject({
    path: '/browser/Papers',
    workspaceIds: ['s'],
  });
});

test('the program’s log writes what is asked for, and never fails', () => {
  const sink = vi.fn();
  // The child keeps its parent's level and sink and adds its tag: `info` lies below `warn` and
  // never reaches the sink.
  const logger = createAgentLogger({ level: 'warn', sink }).child('[other]');
  logger.info('not this');
  logger.warn('this', { files: 2 });
  expect(sink.mock.calls).toEqual([['warn', '[other]', 'this', { files: 2 }]]);
  sink.mockImplementation(() => {
    throw new Error();
  });
  expect(() => logger.error('also this')).not.toThrow();
  // A status serves where there is no code, and a code with a space in it isn't taken for one.
  expect([errCode({ status: 404 }), errCode({ code: 'two words' })]).toEqual(['HTTP_404', 'Error']);
});
