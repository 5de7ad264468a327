/*
 * Drives the demo's stand-alone services through their public methods and checks both the answers
 * and the state that some of them expose on a page object. The services take their time with
 * timers, so each test runs on a fake clock and passes pending promises through `soon`, which lets
 * that time run out at once. Tests that need to look inside a service hand it a page object of
 * their own and read it afterwards. Order matters within a test, since later expectations build on
 * what earlier calls left behind.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { OfferCandidate } from '#shared/teammate/records/offers.ts';
import { mockAssistants } from './assistants.ts';
import { mockBlackoutHost } from './blackout.ts';
import { mockChainUi } from './chain.ts';
import type { DemoGlobals } from './demo-globals.ts';
import { mockListen } from './listen.ts';
import { mockReadyApi } from './ready.ts';
import { mockUpdates } from './updates.ts';
import { mockUseCounts } from './use-counts.ts';

// The clock is faked as well as the timers, which is why a test can compare `Date.now()` with an
// exact duration.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** What is waited for comes at once. */
async function soon<Answer>(answer: Promise<Answer>): Promise<Answer> {
  // The call has already begun when its promise is passed in, so its timers can be run here;
  // timers set along the way are run too, until none is left.
  await vi.runAllTimersAsync();
  return answer;
}

test.each([
  ['new', { available: '0.1.9' }],
  ['paused', { available: '0.1.9' }],
  ['failed', { error: 'offline', checkedAt: null }],
  ['staging', { available: null, channel: 'staging' }],
])('a check of updates in "%s"', async (scenario, end) => {
  const updates = mockUpdates(scenario);
  const began = Date.now();
  const states: string[] = [];
  // `??` keeps a progress of 0 visible as "downloading0", while null adds nothing to the state's
  // name.
  const off = updates.onChange(({ state, progress }) => void states.push(`${state}${progress ?? ''}`));
  expect(await soon(updates.check())).toMatchObject(end);
  off();
  // Only the first check fails in this scenario. The second one gets through, clears the error and
  // notes a time.
  if (scenario === 'failed') {
    expect(await soon(updates.check())).toMatchObject({
      state: 'idle',
      error: null,
      checkedAt: expect.any(Number),
    });
  } else if (scenario !== 'staging') {
    // Five steps of 450 ms: one for checking, three for the progress up to 1, and one for
    // verifying.
    expect(Date.now() - began).toBe(2250);
    // "checking" is heard twice, because noting `checkedAt` tells the hearers again; the set folds
    // such repeats and keeps the order of first appearance.
    expect([...new Set(states)]).toEqual([
      ...[
        'checking',
        'downloading0',
        'downloading0.25',
        'downloading0.6',
        'downloading1',
        'verifying',
        'ready',
      ],
    ]);
    // No timers have to be run here: a check in the state "ready" goes on to installing without a
    // pause.
    expect(await updates.check()).toMatchObject({ state: 'installing' });
  }
  // Nobody heard what came later.
  expect(states).not.toContain('installing');
});

test('a device leaves the chain, unless its removal fails', async () => {
  const page: DemoGlobals = { __lxMockChain: [{ deviceId: 'd1', isThis: true }, { deviceId: 'd2' }] };
  const chain = mockChainUi(page);
  expect((await chain.view()).devices.map(({ canRemove }) => canRemove)).toEqual([false, true]);
  // An unknown id is no error and removes nothing; the length checked below would show it
  // otherwise.
  await chain.remove('other');
  page.__lxMockChainOnRemove = () => Promise.reject(new Error('refused'));
  await expect(chain.remove('d2')).rejects.toThrow('refused');
  // The refusal has to come before the device is taken out, so both are still there after the
  // failed removal.
  expect(page.__lxMockChain).toHaveLength(2);
  delete page.__lxMockChainOnRemove;
  await chain.remove('d2');
  expect(page.__lxMockChain).toEqual([{ deviceId: 'd1', isThis: true }]);
});

test('copies are kept ready until they are forgotten', async () => {
  const ready = mockReadyApi();
  await soon(ready.setFolder('/a', 'd-ada-pc'));
  // Setting the same folder twice must leave one source, not two.
  await soon(ready.setFolder('/a', 'd-ada-pc'));
  expect((await soon(ready.state())).sources).toMatchObject([
    { path: '/a', holderDeviceId: 'd-ada-pc', files: 14 },
  ]);
  await soon(ready.setFolder('/a', null));
  await soon(ready.setHolding(true));
  expect(await soon(ready.state())).toMatchObject({ sources: [], holding: true, usedBytes: 12_400_000 });
  // The items of the array are awaited from left to right, so the first call finds the one copy
  // and the second finds none.
  expect([await soon(ready.forget()), await soon(ready.forget())]).toEqual([1, 0]);
});

test('a covered copy is noted, also one that can’t be vouched for', async () => {
  const page: DemoGlobals = {};
  // Everything but the ref "theirs" counts as the person's own, and `leaks` makes the staging
  // below fail its check.
  const context = { owns: ({ ref }: OfferCandidate) => ref !== 'theirs', wait: async () => {}, leaks: true };
  const host = mockBlackoutHost(context, page);
  const ask = { target: { id: 't1' } } as ReceivedAsk;
  const file = (ref: string, name: string) => ({ ref, name }) as OfferCandidate;
  // Nothing is read for a file that isn't one's own, nor for one that is no PDF; the ending counts
  // in capitals too.
  expect(await host.blackoutRead(ask, file('theirs', 'a.pdf'))).toBeNull();
  expect(await host.blackoutRead(ask, file('mine', 'a.docx'))).toBeNull();
  expect((await host.blackoutRead(ask, file('mine', 'A.PDF')))!.name).toBe('A.PDF');
  const jpeg = Uint8Array.of(0xff, 0xd8, 0xff, 0xc0, 0, 11, 8, 0, 2, 0, 2, 1, 1, 0x11, 0, 0xff, 0xd9);
  const copy = { pages: [{ jpeg, widthPt: 10, heightPt: 10 }], keys: ['1', '2'], kinds: [], unread: [] };
  await expect(host.blackoutStage(ask, file('mine', 'a.pdf'), copy)).rejects.toMatchObject({
    code: 'BLACKOUT_LEAK',
  });
  await host.blackoutDrop(ask, file('mine', 'a.pdf'));
  // The copy is on the list although staging it was rejected. `jpegBytes` is the length of the
  // array above, 17.
  expect(page.__tmBlackout!.staged()).toEqual([
    { targetId: 't1', ref: 'mine', pages: 1, keys: 2, kinds: [], imageOnly: true, jpegBytes: 17 },
  ]);
  expect(page.__tmBlackout!.dropped()).toEqual(['t1:mine']);
});

test('assistants connect once they can', async () => {
  const stuck = mockAssistants('stuck');
  expect(await soon(stuck.set(true))).toMatchObject({ on: true, ready: false });
  expect((await soon(stuck.connect())).assistants).toEqual([]);
  const assistants = mockAssistants(null);
  await soon(assistants.set(true));
  await soon(assistants.connect());
  // Each call of `connect` brings one more assistant, so after the second there are two.
  expect((await soon(assistants.connect())).assistants.map(({ id }) => id)).toEqual(['as-1', 'as-2']);
  expect((await soon(assistants.disconnect('as-1'))).assistants).toHaveLength(1);
});

test('what is switched off is forgotten', async () => {
  const page: DemoGlobals = {};
  expect(await soon(mockUseCounts(page).set(false))).toEqual({ available: true, on: false });
  expect(page.__tmUseCounts!.state()).toEqual({ on: false, keptDays: 0 });

  // The page's address gives the count as text, so "4" has to arrive as the number 4.
  const listen = mockListen({ left: '4', decoder: 'linux' }, page);
  expect(await soon(listen.set(false))).toMatchObject({
    left: 0,
    forgotten: 3,
    decoder: { hint: { manager: 'apt' } },
  });
  // The three recordings heard were forgotten by the first switching off, so nothing is left for
  // the second.
  expect(await soon(listen.set(false))).toMatchObject({ forgotten: 0 });
  // While it is off, `left` is shown as 0 but the count itself is kept, and 4 comes back with the
  // switch.
  expect(await soon(listen.set(true))).toMatchObject({ left: 4, forgotten: 0 });
  // It is what the list of folders shows.
  expect((await listen.get()).speech).toEqual({ state: 'reading', left: 4 });
  // A negative count is raised to 0. `toEqual` also shows that neither `speech` nor `decoder` is
  // there when nothing is left and no hint was named.
  expect(await mockListen({ left: '-2' }).get()).toEqual({ on: true, available: true, left: 0 });
});

test.each([
  ['windows', true],
  ['hdr', false],
  ['linux', false],
])('the store is offered for the hint "%s": %s', (decoder, isIt) => {
  // The method itself is absent where no store applies, so its presence is what is checked. "hdr"
  // is a Windows hint too, but one with a `why`, and that rules it out.
  expect('openDecoder' in mockListen({ decoder })).toBe(isIt);
});
