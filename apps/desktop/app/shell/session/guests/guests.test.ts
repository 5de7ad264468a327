/*
 * Checks the guest flow without rendering it: the gate before a new page, the dialog that holds an
 * action, the steps after conversion, the watch for a page's end, and paths after renames.
 * Session, dialog and composer text are shared by the whole module, so tests set or put back what
 * they depend on, while `gateFor` builds a gate with a memory of its own.
 */
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { refreshAccountFirst } from '../../../core/account/account-first.ts';
import { type CurrentUser, session } from '../../../core/session/session.ts';
import { PENDING_PROMPT_KEY } from '../../../create/onboarding/feed-stash.ts';
import { composerSeed, pendingPrompt } from '../../creating/flow/pending-prompt.ts';
import { onConverted } from './became-account.ts';
import { createGuestCreateGate, type GuestCreateGateInputs } from './create-gate.ts';
import { EndWatch, lastSlideInView, nearEnd } from './end-of-work.ts';
import { guardCreate } from './guard-create.ts';
import { convertBioOverlay, guestSave } from './guest-save.ts';
import {
  askToSignUp,
  closeSignUpAsk,
  requireRealAccount,
  signUpAsk,
  signupMoment,
  takeHeldAction,
} from './sign-up-ask.ts';

const guest: CurrentUser = { id: 'g', displayName: 'Guest', email: null, isGuest: true };
const account: CurrentUser = { ...guest, isGuest: false };

test('a guest who was offline at first is asked for an account once the service says that it comes first', async () => {
  session.set({ user: guest, authChecked: true });
  const answer = vi.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('offline'));
  onTestFinished(() => answer.mockRestore());
  const make = vi.fn();
  guardCreate(make, 'drive');
  // Offline, the page status comes back as null, and the gate lets the action run.
  await vi.waitFor(() => expect(make).toHaveBeenCalledOnce());
  // This answer has no `isGuest`, so read as a page status it means that no page was made. Only
  // the account-first rule can cause the ask.
  answer.mockImplementation(async () => Response.json({ accountFirst: true }));
  guardCreate(make, 'drive');
  await vi.waitFor(() => expect(signUpAsk.get()?.reason).toBe('create'));
  expect(make).toHaveBeenCalledOnce();
  // Puts the rule and the dialog back for the tests that follow.
  answer.mockImplementation(async () => Response.json({ accountFirst: false }));
  await refreshAccountFirst();
  closeSignUpAsk();
});

describe('the gate before a new page', () => {
  const asked = vi.fn();
  const made = vi.fn();
  beforeEach(() => {
    asked.mockClear();
    made.mockClear();
  });
  // The defaults describe a guest without a page, where accounts don't come first. The code branch
  // stays out of play unless a row gives both `owesCode` and `askCode`.
  const gateFor = (inputs: Partial<GuestCreateGateInputs>) =>
    createGuestCreateGate(() => ({
      who: () => guest,
      ask: (_go, door) => asked(door),
      accountFirst: () => false,
      fetchHasRun: async () => false,
      note: () => {},
      ...inputs,
    }));

  test.each<[string, Partial<GuestCreateGateInputs>, boolean]>([
    ['the first page of a guest', {}, false],
    ['the second page of a guest', { fetchHasRun: async () => true }, true],
    ['a guest, as long as the service cannot say', { fetchHasRun: async () => null }, false],
    ['a guest where an account comes first', { accountFirst: () => true }, true],
    ['somebody with an account', { who: () => account, fetchHasRun: async () => true }, false],
    [
      'who owes the code',
      { who: () => account, owesCode: () => true, askCode: (_go, door) => asked(door) },
      true,
    ],
  ])('%s', async (_who, inputs, isAsked) => {
    expect(await gateFor(inputs).guard(made, 'drive')).toBe(isAsked);
    // Exactly one of the two happens: the ask, with its door, or the action.
    expect([asked.mock.calls, made.mock.calls.length]).toEqual(isAsked ? [[['drive']], 0] : [[], 1]);
  });

  test('whoever signs up while the service is being asked goes on; a made page is remembered', async () => {
    let who = guest;
    const fetchHasRun = vi.fn(async () => {
      // Changes the person in the middle of the lookup, so the gate's second look at `who` finds
      // no guest and the action runs.
      who = account;
      return true;
    });
    const gate = gateFor({ who: () => who, fetchHasRun });
    expect(await gate.guard(made, 'drive')).toBe(false);
    who = guest;
    expect(await gate.guard(made, 'drive')).toBe(true);
    // The first pass noted the id 'g' although it didn't ask, so the second asks without another
    // lookup.
    expect(fetchHasRun).toHaveBeenCalledTimes(1);
  });
});

test('an action waits for the account, and never runs once the dialog was closed', () => {
  const publish = vi.fn();
  session.set({ user: account, authChecked: true });
  expect(requireRealAccount('publish', publish)).toBe(false);
  session.set({ user: guest, authChecked: true });
  expect(requireRealAccount('publish', publish)).toBe(true);
  expect(signUpAsk.get()).toEqual({ reason: 'publish', mode: 'signup', mandatory: false });
  closeSignUpAsk();
  // After closing there is still a function to call, but it does nothing.
  takeHeldAction()();
  expect(publish).not.toHaveBeenCalled();

  requireRealAccount('publish', publish);
  // Taking the action also closes the dialog and hands the action over once; the next take gets
  // one that does nothing.
  const goOn = takeHeldAction();
  expect(signUpAsk.get()).toBeNull();
  goOn();
  takeHeldAction()();
  expect(publish).toHaveBeenCalledTimes(1);
});

test('a guest whose account owes no code gives it a name, and then gets what they wanted', () => {
  const publish = vi.fn();
  session.set({ user: guest, authChecked: true });
  requireRealAccount('publish', publish);
  onConverted(account, null);
  // The session has changed already, but the action waits for the profile step to be done.
  expect([session.get().user?.isGuest, publish.mock.calls.length]).toEqual([false, 0]);
  convertBioOverlay.get()!.onDone();
  expect([convertBioOverlay.get(), publish.mock.calls.length]).toEqual([null, 1]);
});

test.each([
  ['create', null, 'A poster'],
  ['share', 'A poster', ''],
])('closing the dialog that asked for %s leaves the waiting request as %j', (reason, waiting, inComposer) => {
  const kept = new Map([[PENDING_PROMPT_KEY, 'A poster']]);
  vi.stubGlobal('sessionStorage', {
    getItem: (key: string) => kept.get(key) ?? null,
    removeItem: (key: string) => kept.delete(key),
  });
  onTestFinished(() => void vi.unstubAllGlobals());
  // The 'create' row leaves its text in the composer, which would spoil the next row.
  composerSeed.set('');
  askToSignUp(reason);
  closeSignUpAsk();
  expect([pendingPrompt(), composerSeed.get()]).toEqual([waiting, inComposer]);
});

test('reasons and the words for them', () => {
  // 'toString' is a name that every plain object inherits; it must get the fallback like any
  // unknown reason.
  const reasons = ['export', 'gen-limit', 'chat-limit', 'manual', 'toString'];
  expect(reasons.map(signupMoment)).toEqual(['download', 'keep-going', 'chat-more', 'save', 'save']);
});

/** "e" is a reading at the end, "." one before it; the arrival is where "!" stands. */
test.each(['..ee!e', 'eee.ee!', '.e.e.ee!ee', 'ee'])('%s', (line) => {
  const readings = line.replace('!', '');
  const watch = new EndWatch();
  // Counts readings from one, which matches the index of "!" in the line: '..ee!e' arrives at the
  // fourth reading, index 4.
  const arrivals = [...readings].flatMap((reading, at) => (watch.note(reading === 'e') ? [at + 1] : []));
  expect(arrivals).toEqual(line.includes('!') ? [line.indexOf('!')] : []);
});

test('the end of a page', () => {
  // The margin is 80 px: 800 passes 620 and 1950 passes 1920, but 1700 falls short of 1920.
  expect([nearEnd(0, 800, 700), nearEnd(1150, 800, 2000), nearEnd(900, 800, 2000)]).toEqual([
    true,
    true,
    false,
  ]);
  const slide = (top: number, height = 600) => lastSlideInView({ top, bottom: top + height, height }, 800);
  // A slide of 600 needs 360 px in view: at 100 it shows 600, at 700 only 100, at 900 none. One of
  // 2000 needs 480, 0.6 of the view, and fills all 800.
  expect([slide(100), slide(700), slide(-100, 2000), slide(900)]).toEqual([true, false, true, false]);
});

test('a path leads to its page after the workspaces were renamed', () => {
  guestSave.rememberRenames([{ oldSlug: 'g1', newSlug: 'mia' }]);
  // Renames chain, so 'g1' has to lead through 'mia' to the newest name. 'g10' only begins with
  // the same letters and must stay.
  guestSave.rememberRenames([{ oldSlug: 'mia', newSlug: 'mia-berg' }]);
  expect(['g1/a/b.html', 'g1', 'g10/a'].map(guestSave.repoint)).toEqual([
    'mia-berg/a/b.html',
    'mia-berg',
    'g10/a',
  ]);
});
