// The steps of the first run: whom each is for, when it is behind them, and what its answer changes.
import type { ContextFlag, OnboardingAnswer, OnboardingContext, OnboardingRuntime, StepId } from './context.ts';

/**
 * One entry of the table below. A step can be done without being offered and the other way round,
 * so callers need both applies and stepDone.
 */
interface Step {
  /** Every runtime without it. Elsewhere the step counts as done. */
  on?: OnboardingRuntime;
  /** Whether there is anything to answer. */
  offered?(context: OnboardingContext): boolean;
  /**
   * Asked only in the step's own runtime; stepDone answers for the others without calling it.
   */
  done(context: OnboardingContext): boolean;
  /** What is true from its answer on, also in later runs. */
  flags?(answer: OnboardingAnswer): readonly ContextFlag[];
  /** What else the rest of this run goes by. */
  facts?(context: OnboardingContext, answer: OnboardingAnswer): Partial<OnboardingContext>;
}

/**
 * Takes the larger number, not the sum, so an answer can't lower a count and a missing one changes
 * nothing: 3 before and none given stays 3.
 */
const more = (one: number, other = 0): number => Math.max(one, other);

/** True once the first run counts as behind the person. */
export function pastFirstRun({ finished, readySeen }: OnboardingContext): boolean {
  return finished || readySeen;
}

/**
 * Flags are handed out by flagsAfter and set to true; facts can hold any value and come out
 * through answer alone. A new step needs a done that its own answer makes true, or it comes up
 * again.
 */
const STEPS: Record<StepId, Step> = {
  keychain: {
    on: 'desktop',
    offered: ({ mac }) => mac,
    // Signing in settles this too, so the explanation can only come before it.
    done: ({ mac, keychainExplained, signedIn }) => !mac || keychainExplained || signedIn,
    flags: () => ['keychainExplained'],
  },
  signin: { done: ({ signedIn }) => signedIn, facts: () => ({ signedIn: true }) },
  invite: { done: ({ invite, signedIn }) => !invite || signedIn },
  welcome: { done: ({ welcomed, folders }) => welcomed || folders > 0, flags: () => ['welcomed'] },
  places: {
    done: ({ folders }) => folders > 0,
    flags: () => ['welcomed'],
    // Sharing one folder makes folders 1, which by itself finishes this step and "welcome".
    facts: ({ folders }, { shared }) => ({ folders: more(folders, shared) }),
  },
  permission: {
    on: 'browser',
    // Having been guided isn't enough: while access is "prompt" or "denied" the step stays open.
    done: ({ permissionGuided, access }) => permissionGuided && access !== 'prompt' && access !== 'denied',
    flags: () => ['permissionGuided'],
    // An answer without access keeps what the context had.
    facts: (context, { access = context.access }) => ({ access }),
  },
  sending: {
    on: 'desktop',
    done: ({ sendingAnswered }) => sendingAnswered,
    flags: () => ['sendingAnswered'],
  },
  rules: { done: ({ rulesAnswered }) => rulesAnswered, facts: () => ({ rulesAnswered: true }) },
  install: {
    on: 'browser',
    done: ({ standalone, installAnswered }) => standalone || installAnswered,
    flags: () => ['installAnswered'],
    facts: ({ standalone }, { installed = false }) => ({ standalone: standalone || installed }),
  },
  'login-item': {
    on: 'desktop',
    done: ({ loginItemAnswered }) => loginItemAnswered,
    flags: () => ['loginItemAnswered'],
  },
  done: { done: ({ finished }) => finished, flags: () => ['finished'] },
  thread: { done: ({ landed }) => landed, facts: () => ({ landed: true }) },
  justme: {
    on: 'desktop',
    // Places of one's own count only if they weren't read early; with earlyRead the step stays
    // open until it has been seen.
    done: ({ justMeSeen, justMe, earlyRead }) => justMeSeen || (justMe > 0 && !earlyRead),
    flags: () => ['justMeSeen'],
    facts: ({ justMe }, { added }) => ({ justMe: more(justMe, added) }),
  },
  teach: { on: 'desktop', done: ({ taught }) => taught, flags: () => ['taught'] },
  allow: {
    on: 'desktop',
    // While the number is unknown, the defaults here and in done differ on purpose of the result:
    // 0 makes the step not offered, 1 makes it not done. A known 0 is not offered and done.
    offered: ({ permsAtStart = 0 }) => permsAtStart > 0,
    done: ({ allowAnswered, permsAtStart = 1 }) => allowAnswered || permsAtStart <= 0,
    flags: () => ['allowAnswered'],
  },
  choose: {
    on: 'desktop',
    done: (context) => context.placesChosen || pastFirstRun(context),
    flags: () => ['placesChosen'],
    // The default applies only when pictures is missing, so an explicit false takes back an
    // earlier yes.
    facts: ({ justMe, picturesChosen }, { added, pictures = picturesChosen }) => ({
      justMe: more(justMe, added),
      picturesChosen: pictures,
    }),
  },
  box: {
    on: 'desktop',
    offered: ({ boxOffer }) => boxOffer,
    // Until places are chosen the box counts as done, which keeps it from coming up before
    // "choose".
    done: (context) => !context.boxOffer || !context.placesChosen || context.boxSeen || pastFirstRun(context),
    // Going on to the devices leaves the run open. Any other answer ends it, and pastFirstRun then
    // closes the desktop steps that follow.
    flags: ({ then }) => (then === 'devices' ? ['boxSeen'] : ['boxSeen', 'readySeen', 'finished']),
    facts: ({ devicesAsked }, { then }) => ({ devicesAsked: devicesAsked || then === 'devices' }),
  },
  devices: {
    on: 'desktop',
    offered: ({ canAddDevices }) => canAddDevices,
    // The last condition covers somebody who saw the box and didn't go on to the devices from
    // there.
    done: (context) =>
      !context.canAddDevices ||
      context.devicesAnswered ||
      pastFirstRun(context) ||
      (context.boxOffer && context.boxSeen && !context.devicesAsked),
    flags: () => ['devicesAnswered'],
  },
  people: {
    on: 'desktop',
    offered: ({ peopleOffer }) => peopleOffer,
    // Without pictures there is nobody to name, so the step counts as done though it was never
    // shown.
    done: (context) =>
      !context.peopleOffer || !context.picturesChosen || context.peopleAnswered || pastFirstRun(context),
    flags: () => ['peopleAnswered'],
  },
  ready: {
    on: 'desktop',
    offered: ({ boxOffer }) => !boxOffer,
    // The box takes the place of this step: where it is offered, "ready" isn't, and seeing the box
    // settles it.
    done: (context) => pastFirstRun(context) || (context.boxOffer && context.boxSeen),
    flags: () => ['readySeen', 'finished'],
  },
};

export function applies(step: StepId, context: OnboardingContext): boolean {
  // Without a runtime of its own a step takes the current one and so fits everywhere. That
  // includes unknown names, which apply but are done.
  const { on = context.runtime, offered } = stepNamed(step);
  return on === context.runtime && (offered?.(context) ?? true);
}

export function stepDone(step: StepId, context: OnboardingContext): boolean {
  const { on = context.runtime, done } = stepNamed(step);
  return on !== context.runtime || done(context);
}

/** The context with what the answer says. */
export function answer(context: OnboardingContext, given: OnboardingAnswer): OnboardingContext {
  const flags = Object.fromEntries(flagsAfter(given).map((flag) => [flag, true]));
  // Facts are worked out from the context before the answer. The flags are spread last, so they
  // win over both.
  return { ...context, ...stepNamed(given.step).facts?.(context, given), ...flags };
}

export function flagsAfter(given: OnboardingAnswer): readonly ContextFlag[] {
  // Empty for steps such as "signin" and "rules", which change facts only.
  return stepNamed(given.step).flags?.(given) ?? [];
}

/** A step that this version doesn't know is behind everybody. */
function stepNamed(step: StepId): Step {
  // Looks at own keys only, so a name like "toString" isn't found on the prototype and taken for a
  // step.
  return Object.hasOwn(STEPS, step) ? STEPS[step] : { done: () => true };
}
