// Which series of steps a person gets, and the way through it.
import type { OnboardingContext, StepId } from './context.ts';
import { applies, stepDone } from './steps.ts';

export type OnboardingProfile = 'asker' | 'owner-share' | 'owner-desktop' | 'owner-browser';

export const PROFILES: Readonly<Record<OnboardingProfile, readonly StepId[]>> = {
  /** Somebody who came through an invite. */
  asker: ['keychain', 'invite', 'signin', 'thread'],
  /** What others may have of this computer. */
  'owner-share': ['welcome', 'places', 'sending', 'rules', 'login-item', 'justme', 'teach', 'done'],
  'owner-desktop': ['keychain', 'signin', 'allow', 'choose', 'people', 'box', 'devices', 'ready', 'done'],
  /** Somebody who shares folders from the browser. */
  'owner-browser': ['signin', 'welcome', 'places', 'permission', 'rules', 'install', 'done'],
};

export interface ProfileOptions {
  /** The person has opened the setup themselves. */
  explicit: boolean;
  /** It is time for the steps about others. */
  asked: boolean;
  canShareFolders: boolean;
  /** They mean to share folders from here. */
  ownerIntent: boolean;
}

/** Null when there is nothing to show. */
export function pickProfile(context: OnboardingContext, options: ProfileOptions): OnboardingProfile | null {
  const { explicit, asked, canShareFolders, ownerIntent } = options;
  const unlessOver = (profile: OnboardingProfile) => (nextStep(profile, context) ? profile : null);
  if (context.invite && !context.landed) return 'asker';
  if (!explicit && context.folders > 0) return null;
  if (context.runtime === 'desktop') {
    const sharing = asked || explicit ? unlessOver('owner-share') : null;
    return sharing ?? (explicit ? null : unlessOver('owner-desktop'));
  }
  if (!canShareFolders || !ownerIntent || (context.folders > 0 && context.finished)) return null;
  return unlessOver('owner-browser');
}

export function nextStep(profile: OnboardingProfile, context: OnboardingContext): StepId | null {
  return PROFILES[profile].find((step) => applies(step, context) && !stepDone(step, context)) ?? null;
}

/** Null when there is no way back. */
export function previousStep(
  profile: OnboardingProfile,
  context: OnboardingContext,
  current: StepId,
): StepId | null {
  if (NO_WAY_BACK_FROM.includes(current)) return null;
  const steps = PROFILES[profile].filter((step) => applies(step, context));
  const before = steps[steps.indexOf(current) - 1];
  return before && !NO_WAY_BACK_TO.includes(before) ? before : null;
}

const NO_WAY_BACK_FROM: readonly StepId[] = ['devices', 'people', 'box'];
const NO_WAY_BACK_TO: readonly StepId[] = ['signin', 'keychain', 'invite'];
