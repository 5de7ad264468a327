// One run of the first steps: which series is shown, where the person stands in it, and what they have answered so far.
import type { OnboardingAnswer, OnboardingContext, StepId } from '../state/context.ts';
import {
  nextStep,
  type OnboardingProfile,
  type ProfileOptions,
  pickProfile,
  previousStep,
} from '../state/profiles.ts';
import { answer } from '../state/steps.ts';
import type { RunState } from './context-from.ts';

export interface OnboardingRun {
  profile: OnboardingProfile;
  /** It stays until it is answered, whatever changes meanwhile. */
  step: StepId;
  state: RunState;
}

/** Null when there is nothing to show. */
export function beginRun(
  context: OnboardingContext,
  options: ProfileOptions,
  state: RunState = {},
): OnboardingRun | null {
  const profile = pickProfile(context, options);
  const step = profile && nextStep(profile, context);
  return step && { profile, step, state };
}

/** The run after an answer; null when that was the last step. */
export function runAfter(
  run: OnboardingRun,
  context: OnboardingContext,
  given: OnboardingAnswer,
): OnboardingRun | null {
  const after = answer(context, given);
  const step = nextStep(run.profile, after);
  return step && { ...run, step, state: { ...run.state, ...changesOf(context, after) } };
}

/** Null when there is no way back. */
export function runBefore(run: OnboardingRun, context: OnboardingContext): OnboardingRun | null {
  const step = previousStep(run.profile, context, run.step);
  return step && { ...run, step };
}

function changesOf(before: OnboardingContext, after: OnboardingContext): RunState {
  const changed = Object.entries(after).filter(
    ([name, value]) => value !== before[name as keyof OnboardingContext],
  );
  return Object.fromEntries(changed);
}
