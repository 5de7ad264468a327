/*
 * Checks the rules of the first run as pure functions: contexts and answers go in, and step
 * orders, contexts or memories come out. The walking tests play a whole run: the next step is
 * looked up, answered, and its answer is put into both the context and the memory before the next
 * lookup. The remaining tests call the single functions with hand-made contexts. Nothing is shared
 * between tests except constants, which are spread into new objects and not changed.
 */
import { expect, test } from 'vitest';
import { EMPTY_CONTEXT, type OnboardingAnswer, type OnboardingContext, type StepId } from './context.ts';
import { memoryAfter, type OnboardingMemory, readMemory, withMemory } from './memory.ts';
import {
  nextStep,
  type OnboardingProfile,
  type ProfileOptions,
  pickProfile,
  previousStep,
} from './profiles.ts';
import { answer, applies, stepDone } from './steps.ts';

/**
 * The base for most cases: a signed-in person on the desktop. Each case spreads its own facts over
 * it, so a row names just what differs.
 */
const desktop: OnboardingContext = { ...EMPTY_CONTEXT, runtime: 'desktop', signedIn: true };
/**
 * A start that nobody asked for, on a machine that can share folders. The rows below switch on one
 * or two of these at a time to show which option decides.
 */
const nobodyAsked: ProfileOptions = {
  explicit: false,
  asked: false,
  canShareFolders: true,
  ownerIntent: false,
};

// biome-ignore lint/suspicious/noThenProperty: an answer is no promise.
const LED_ON: Partial<Record<StepId, Partial<OnboardingAnswer>>> = { box: { then: 'devices' } };

/** Each step shown, with what the person answers. */
function walk(
  profile: OnboardingProfile,
  context: OnboardingContext,
  answers: Partial<Record<StepId, Partial<OnboardingAnswer>>> = {},
): { steps: string; memory: OnboardingMemory } {
  // The number of steps shown so far also serves as the clock for the memory, so an expected time
  // such as finishedAt 2 reads as "at the second step".
  const steps: StepId[] = [];
  let memory: OnboardingMemory = {};
  // The lookup runs again on the changed context after each answer, which is how one answer can
  // open or close later steps. The loop ends when no step is left.
  for (let now = context, step = nextStep(profile, now); step; step = nextStep(profile, now)) {
    steps.push(step);
    const given = { step, ...answers[step] };
    // The answer has to reach the context before the next lookup; otherwise the same step would
    // come up again.
    now = answer(now, given);
    memory = memoryAfter(memory, given, steps.length);
    // A step that its own answer doesn't finish would come up forever. This stops after 21 steps,
    // so such a mistake fails the comparison instead of hanging the test.
    if (steps.length > 20) break;
  }
  return { steps: steps.join(' '), memory };
}

// Each row gives the profile, the facts that differ from the desktop context, the expected steps
// and the answers. With a box on offer and no word about devices, the box's answer finishes the
// run, so "devices" never shows; with LED_ON it leaves the run open and "devices" and "done"
// follow. "people" shows when the answer to "choose" has pictures: a false there overrules
// picturesChosen from before.
test.each<[OnboardingProfile, Partial<OnboardingContext>, string, Partial<Record<StepId, object>>?]>([
  ['owner-desktop', {}, 'choose ready'],
  ['owner-desktop', { mac: true, signedIn: false, permsAtStart: 2 }, 'keychain signin allow choose ready'],
  ['owner-desktop', { boxOffer: true, canAddDevices: true }, 'choose box', {}],
  ['owner-desktop', { boxOffer: true, canAddDevices: true }, 'choose box devices done', LED_ON],
  [
    'owner-desktop',
    { canAddDevices: true, peopleOffer: true },
    'choose people devices ready',
    { choose: { added: 1, pictures: true } },
  ],
  [
    'owner-desktop',
    { peopleOffer: true, picturesChosen: true },
    'choose ready',
    { choose: { pictures: false } },
  ],
  ['owner-share', {}, 'welcome places sending rules login-item justme teach done', { places: { shared: 1 } }],
  ['owner-share', { folders: 2, justMe: 1 }, 'sending rules login-item teach done'],
  [
    'owner-browser',
    { runtime: 'browser', signedIn: false, access: 'prompt' },
    'signin welcome places permission rules install done',
    { places: { shared: 2 }, permission: { access: 'granted' } },
  ],
])('%s of %j is shown: %s', (profile, facts, steps, answers) => {
  // Compared as one string, so a missing, extra or misplaced step fails alike.
  expect(walk(profile, { ...desktop, ...facts }, answers).steps).toBe(steps);
});

test('the end is noted once, and so is the first use', () => {
  // This walk is "choose ready", so both times are those of the second step.
  expect(walk('owner-desktop', desktop).memory).toMatchObject({ finishedAt: 2, firstUseAt: 2 });
  const both = { boxOffer: true, canAddDevices: true };
  // Led on from the box, the walk is "choose box devices done". The end is noted at step 4, and no
  // first use is noted at all.
  const { memory } = walk('owner-desktop', { ...desktop, ...both }, LED_ON);
  expect([memory.finishedAt, memory.firstUseAt]).toEqual([4, undefined]);
  // Answering "done" again at time 9 leaves the 4 standing, while "teach" still adds its own flag:
  // the first end wins, and later answers aren't lost.
  const again = memoryAfter(memoryAfter(memory, { step: 'done' }, 9), { step: 'teach' }, 9);
  expect(again).toMatchObject({ finishedAt: 4, taught: true });
});

// The rows show which fact wins when several hold. An invite beats three shared folders, a phone
// and a machine that can't share. A shared folder means no onboarding on the desktop unless it is
// opened explicitly, and in a browser that has finished not even then.
test.each<[string, Partial<OnboardingContext>, Partial<ProfileOptions>, OnboardingProfile | null]>([
  [
    'an invite comes first',
    { invite: 'code', folders: 3, runtime: 'phone' },
    { canShareFolders: false },
    'asker',
  ],
  ['folders are shared', { folders: 1 }, { asked: true }, null],
  ['folders are shared, but the setup is opened', { folders: 1 }, { explicit: true }, 'owner-share'],
  ['the first ask has come', {}, { asked: true }, 'owner-share'],
  ['a first start', {}, {}, 'owner-desktop'],
  ['a browser that only asks', { runtime: 'browser' }, {}, null],
  ['a browser that shares', { runtime: 'browser' }, { ownerIntent: true }, 'owner-browser'],
  [
    'a browser that has shared',
    { runtime: 'browser', folders: 1, finished: true },
    { ownerIntent: true, explicit: true },
    null,
  ],
])('%s', (_, facts, options, profile) => {
  expect(pickProfile({ ...desktop, ...facts }, { ...nobodyAsked, ...options })).toBe(profile);
});

test('the way back never leads into signing in, nor out of what has happened', () => {
  // Permissions, places and devices all apply here, so a null in the result comes from the rule
  // for going back and not from a lack of earlier steps. "allow" doesn't return to "signin", nor
  // "devices" to "choose", while "ready" may return to "devices".
  const all = { ...desktop, mac: true, permsAtStart: 1, canAddDevices: true };
  const steps: StepId[] = ['signin', 'allow', 'choose', 'devices', 'ready', 'places'];
  expect(steps.map((step) => previousStep('owner-desktop', all, step))).toEqual([
    null,
    null,
    'allow',
    null,
    'devices',
    null,
  ]);
});

test('steps that are not for this place', () => {
  const browser = { ...EMPTY_CONTEXT };
  // A step for another runtime doesn't apply and counts as done, so it can't hold up a run that
  // will never show it.
  expect([applies('sending', browser), stepDone('sending', browser)]).toEqual([false, true]);
  // Nobody knows yet whether the system has to be asked.
  expect([applies('allow', desktop), stepDone('allow', desktop)]).toEqual([false, false]);
  // Being signed in is enough: keychainExplained was never set here.
  expect(stepDone('keychain', { ...desktop, mac: true })).toBe(true);
  // The cast stands for a step name that the table lacks. It has to count as done, or a run could
  // wait for a step that nobody can show.
  expect(stepDone('later' as StepId, desktop)).toBe(true);
});

test('a stored memory is read for what it surely says', () => {
  // A value of the wrong kind is dropped and not converted: "yes" doesn't become true, 2.5 isn't
  // rounded, and a time of 0 is no time.
  expect(readMemory({ finished: 'yes', searches: 2.5, finishedAt: 0, pendingRules: { topics: 'a' } })).toEqual(
    {},
  );
  expect([readMemory([true]), readMemory(null)]).toEqual([{}, {}]);
  // Usable parts survive beside bad ones. The searches are held at a million, the number among the
  // topics goes, the repeated topic is kept once and the words are trimmed.
  const good = {
    welcomed: true,
    searches: 5e6,
    pendingRules: { topics: ['salaries', 4, 'salaries'], words: ' a ' },
  };
  expect(readMemory(good)).toEqual({
    welcomed: true,
    searches: 1e6,
    pendingRules: { topics: ['salaries'], words: 'a' },
  });
});

test('rules that were said wait until they are saved, and are asked for once', () => {
  const rules = { topics: ['salaries'], words: '' };
  // The rules are kept whole next to the flag, because at this point they have only been said and
  // not saved.
  const said = memoryAfter({}, { step: 'rules', rules }, 1);
  expect(said).toEqual({ rulesAnswered: true, pendingRules: rules });
  // Waiting rules alone are enough to count the question as answered, and what the context already
  // knew stays true.
  expect(withMemory({ ...desktop, welcomed: true }, { pendingRules: rules })).toMatchObject({
    rulesAnswered: true,
    welcomed: true,
  });
  // Whoever comes back to the question takes nothing of it back.
  const more = { topics: ['health'], words: '' };
  // An answer that carries rules, even null, leaves the waiting ones as they were, although it
  // says saved.
  expect(memoryAfter(said, { step: 'rules', rules: null, saved: true }, 2)).toEqual(said);
  expect(memoryAfter(said, { step: 'rules', rules: more, saved: true }, 2)).toEqual(said);
  // Only here, with no rules in the answer at all, does saved clear what was waiting. The question
  // stays answered.
  expect(memoryAfter(said, { step: 'rules', saved: true }, 2)).toEqual({ rulesAnswered: true });
});
