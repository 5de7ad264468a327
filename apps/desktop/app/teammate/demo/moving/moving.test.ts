// A file that moves both ways, and folders that are read while one looks. Time is played.
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ReceivedAsk, TeammateAsk } from '#shared/teammate/records/asks.ts';
import { createMockHost } from '../mock-host.ts';
import { HOME, STUDIO, WS } from '../world/cast.ts';

beforeEach(() => void vi.useFakeTimers());
// The folders are kept in the session's storage, so without clearing it one test's folders would
// turn up in the next.
afterEach(() => {
  vi.useRealTimers();
  sessionStorage.clear();
});

/**
 * Starts a world with one file each way; `course` chooses how they move. `control` is given the
 * outgoing target's id, though it acts on both files.
 */
async function moving(course: string) {
  const { world, ...host } = createMockHost({ query: new URLSearchParams(`mockFresh=1&mockXfer=${course}`) });
  const coming = async () => (await host.sent(WS))[0] as TeammateAsk;
  const going = async () => (await host.received(WS))[0] as ReceivedAsk;
  /** Millions of bytes that have come, and gone. */
  const moved = async () => {
    const out = (await going()).target.transfer;
    const into = (await coming()).targets[0]!.transfer;
    return [into, out].map((view) => view && Math.round(view.bytesDone / 1e6));
  };
  const targetId = (await going()).target.id;
  const control = (action: 'pause' | 'resume' | 'cancel') => world.st.control!(targetId, action);
  return { coming, going, moved, control, targetId, world };
}

test('a pause is no time in which a file moves', async () => {
  const { moved, control } = await moving('on');
  await vi.advanceTimersByTimeAsync(2000);
  // From 15 million bytes at 5.5 million a second, two seconds give 26.
  expect(await moved()).toEqual([26, 26]);
  await control('pause');
  await vi.advanceTimersByTimeAsync(60_000);
  expect(await moved()).toEqual([26, 26]);
  await control('resume');
  await vi.advanceTimersByTimeAsync(1000);
  // The minute's pause is left out, so three seconds have counted: 15 + 16.5 = 31.5, which rounds
  // to 32.
  expect(await moved()).toEqual([32, 32]);
});

test('a file lands a moment after its last byte, and the other one with it', async () => {
  const { coming, going, moved, world } = await moving('landing');
  // The remaining 69 million bytes need about 12.5 seconds, so both files are whole by now, but
  // the coming one has not landed.
  await vi.advanceTimersByTimeAsync(12_700);
  expect(await moved()).toEqual([84, 84]);
  // Longer than the 1500 ms that must pass after the file is first seen whole.
  await vi.advanceTimersByTimeAsync(2600);
  await going();
  expect(await coming()).toMatchObject({
    status: 'DONE',
    targets: [{ status: 'sent', delivery: { id: 'd-xfer-in' } }],
  });
  expect((await going()).target.status).toBe('SENT');
  expect(world.st.arrived).toMatchObject({ type: 'video/quicktime', sizeBytes: 84_000_000 });
});

test('a stalled file stays where it was, and can be cancelled together with the other', async () => {
  const { coming, going, moved, control, world } = await moving('stalled');
  await vi.advanceTimersByTimeAsync(30_000);
  expect(await moved()).toEqual([15, 15]);
  // An id other than the outgoing target's is refused like a transfer that is over.
  await expect(world.st.control!('another', 'pause')).rejects.toMatchObject({ status: 404 });
  await control('cancel');
  expect((await going()).target).toMatchObject({
    status: 'OFFERED',
    decidedAt: null,
    chosenAgentDeviceId: null,
  });
  expect((await coming()).targets[0]!.transfer).toBeUndefined();
  // Cancelling took the transfer away, so there is nothing left to pause.
  await expect(control('pause')).rejects.toMatchObject({ status: 404 });
});

async function folders() {
  const host = createMockHost({ query: new URLSearchParams('mockFresh=1') });
  const add = async (workspaceIds?: string[]) => {
    // Not awaited yet: addFolder waits 300 ms of played time, which passes only when the next line
    // advances the clock.
    const added = host.addFolder(workspaceIds && { workspaceIds });
    await vi.advanceTimersByTimeAsync(300);
    return added;
  };
  const change = async (...given: Parameters<typeof host.updateFolder>) => {
    const changed = host.updateFolder(...given);
    // A handler is attached before time moves on, so an expected refusal is not reported as
    // unhandled. The caller still gets the original promise and sees it reject.
    const settled = changed.catch((error) => error);
    await vi.advanceTimersByTimeAsync(120);
    await settled;
    return changed;
  };
  return { host, add, change, path: `${HOME}/Documents/Contracts` };
}

test('a folder is added once, widened for more teams, and read by and by', async () => {
  const { host, add, change, path } = await folders();
  expect(await add([WS])).toMatchObject({ path, indexed: 0, total: 96, indexing: true, addResult: 'added' });
  expect(await add([WS])).toMatchObject({ addResult: 'already' });
  expect(await add([STUDIO])).toMatchObject({ addResult: 'widened', workspaceIds: [WS, STUDIO] });
  // The four reading steps end 1900 ms after the first add, well within this time.
  await vi.advanceTimersByTimeAsync(2500);
  expect(await host.folders!()).toMatchObject([
    { indexed: 96, indexing: false, lastIndexedAt: expect.any(String) },
  ]);
  await change(path, { mode: 'never' });
  // Coming from 'never', the list holds STUDIO alone; WS is not carried over.
  expect(await add([STUDIO])).toMatchObject({ addResult: 'widened', mode: 'ask', workspaceIds: [STUDIO] });
});

test('only teams that may ask can be sent to without asking', async () => {
  const { host, add, change, path } = await folders();
  await add([WS]);
  const granted = await change(path, { mode: 'auto', autoTeams: [WS] });
  expect(granted).toMatchObject({ mode: 'ask', autoTeams: [WS] });
  // STUDIO is not among the folder's teams, so the whole patch is refused. The next check shows
  // that its 'never' was not applied either.
  await expect(change(path, { mode: 'never', autoTeams: [STUDIO] })).rejects.toMatchObject({
    code: 'BAD_GRANTS',
  });
  expect(await host.folders!()).toMatchObject([{ mode: 'ask', autoTeams: [WS] }]);
  // A mode given without `autoTeams` withdraws the earlier grants.
  expect(await change(path, { mode: 'ask' })).not.toHaveProperty('autoTeams');
  await expect(change('/elsewhere', {})).rejects.toThrow('no such folder');
});
