// Turning Private Mode on and off: who is asked before, who may say no, and what is told when it isn't possible.
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { isLocalContext, localWorkspaceBridge, shellCapabilities } from '../host/host.ts';
import { privateReadOnly, watchPrivateReadOnly } from './read-only.ts';
import { explainPrivateModeRefusal } from './refusals.ts';
import { privateSetupRequest, settlePrivateSetup, subscribePrivateSetup } from './setup-request.ts';
import { introLists, markPrivateIntroSeen } from './setup-state.ts';
import { setPrivateModeOn } from './switch.ts';

// Every function of the host module becomes a mock that gives undefined until a test says
// otherwise.
vi.mock('../host/host.ts');

const kept = new Map<string, string>();
const enter = vi.fn(async () => ({ entered: true }));
const exit = vi.fn(async () => true);

beforeEach(() => {
  // The switch waits for seconds on a sheet, so the tests move the clock themselves.
  vi.useFakeTimers();
  vi.mocked(isLocalContext).mockReturnValue(false);
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: (key: string, value: string) => kept.set(key, value),
  });
  vi.mocked(localWorkspaceBridge).mockReturnValue({ enter, exit } as never);
});
afterEach(() => {
  // The request outlives a test, so one still open is turned down here.
  settlePrivateSetup(false);
  kept.clear();
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.clearAllMocks();
});

/** The text model of this computer is in that state. */
function computerWith(state: string) {
  const setup = { status: async () => ({ packs: [{ id: 'text', state: { state } }], run: { phase: 'idle' } }) };
  vi.mocked(shellCapabilities).mockReturnValue({ aiDevice: { setup } } as never);
}

// Having seen the introduction isn't enough while the model is merely "available". An
// "unsupported" one doesn't hold the person up.
test.each([
  ['installed', true, 'enters at once'],
  ['installed', false, 'asks first'],
  ['available', true, 'asks first'],
  ['unsupported', true, 'enters at once'],
])('with the model %s and the introduction seen: %s, it %s', async (state, isSeen, expected) => {
  computerWith(state);
  if (isSeen) markPrivateIntroSeen();
  // A subscriber stands for a sheet that can come up. Without it the switch would stop waiting and
  // enter within the ten seconds below.
  const end = subscribePrivateSetup(() => {});
  const turning = setPrivateModeOn(true);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(enter).toHaveBeenCalledTimes(expected === 'asks first' ? 0 : 1);
  expect(privateSetupRequest.get()).toEqual(expected === 'asks first' ? { mode: 'first' } : null);
  // Turning the sheet down ends the wait without entering. Where the person has already entered,
  // it changes nothing.
  settlePrivateSetup(false);
  await turning;
  expect(enter).toHaveBeenCalledTimes(expected === 'asks first' ? 0 : 1);
  end();
});

test('where no sheet comes up, the person gets to their files all the same', async () => {
  computerWith('available');
  const turning = setPrivateModeOn(true);
  // Nobody subscribes here, so the wait runs out: still waiting at 7.9 s, entered by 8.1 s.
  await vi.advanceTimersByTimeAsync(7900);
  expect(enter).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(200);
  await turning;
  expect(enter).toHaveBeenCalledOnce();
  expect(privateSetupRequest.get()).toBeNull();
});

test('turning it off asks nothing, and once more off does nothing', async () => {
  await setPrivateModeOn(false);
  expect(exit).not.toHaveBeenCalled();
  // True for a single reading, so the switch's first look at the context has to be the one that
  // decides.
  vi.mocked(isLocalContext).mockReturnValueOnce(true);
  await setPrivateModeOn(false);
  expect(exit).toHaveBeenCalledExactlyOnceWith(null);
});

// A refusal may be nested under `refused` or be the answer itself. Entering read-only is no
// refusal, and an unknown reason or no answer stays silent.
test.each([
  [{ entered: false, refused: { reason: 'offline' } }, 'info privateMode.needsOnline'],
  [{ reason: 'signed-out' }, 'error app.sessionExpired'],
  [{ entered: true, readOnly: { reason: 'offline' } }, ''],
  [{ reason: 'tired' }, ''],
  [null, ''],
])('of %j the person hears "%s"', (answer, expected) => {
  const heard: string[] = [];
  // `String` gives each key back unchanged, so the keys can be compared without any wording.
  explainPrivateModeRefusal(answer, { t: String, toast: (text, kind) => heard.push(`${kind} ${text}`) });
  expect(heard.join()).toBe(expected);
});

test('what draws and speaks is promised only where it can be had', () => {
  const packs = [{ id: 'pictures', state: { state: 'available' } }];
  expect(introLists()).toMatchObject({ no: ['forms', 'web', 'explainer', 'pictures', 'audio'] });
  // "available" is enough to promise pictures; the pack needn't be installed. Audio has no pack
  // here and stays under "no".
  expect(introLists({ packs } as never)).toMatchObject({
    yes: ['chat', 'create', 'docs', 'share', 'slidesVideo', 'pictures'],
    no: ['forms', 'web', 'explainer', 'audio'],
  });
});

test('the view of this computer follows whether it may write', async () => {
  let tell = (_: unknown) => {};
  const onAccess = (hear: typeof tell) => {
    tell = hear;
    return () => {};
  };
  const status = async () => ({ readOnly: { reason: 'offline' } });
  vi.mocked(localWorkspaceBridge).mockReturnValue({ isLocalContext: true, status, onAccess } as never);
  watchPrivateReadOnly();
  // Lets the promise of `status` settle, which gives the first value. After that `tell` brings the
  // changes, and null means that writing is possible again.
  await vi.advanceTimersByTimeAsync(1);
  expect(privateReadOnly.get()).toEqual({ reason: 'offline' });
  tell(null);
  expect(privateReadOnly.get()).toBeNull();
});
