// Which way through the intake a person is on: whether they look at their answers once more, and whether they are asked at
// all. The service decides; what is set on this device wins.

import type { PlatformFlags } from '#shared/service/platform-flags.ts';
import { deviceStorage } from '../../core/host/device-storage.ts';
import { createLogger } from '../../core/log/logger.ts';
import { ask } from '../../core/service/ask.ts';

/**
 * From the service come only 'confirm' and null; 'control' can only be set on the device.
 */
export type ConfirmVariant = 'confirm' | 'control';
export type AutoBuildVariant = 'skip' | 'control';

export const CONFIRM_OVERRIDE_KEY = 'veskarune_exp_intake_confirm';
export const AUTO_BUILD_OVERRIDE_KEY = 'veskarune_exp_intake_autobuild';

const log = createLogger('intake');
/**
 * Each holds the answer for one person, and another userId replaces it. A variant of null is a
 * kept answer too, unlike an arm that is null.
 */
let confirmArm: { userId: string; variant: ConfirmVariant | null } | null = null;
let autoBuildArm: { userId: string; variant: AutoBuildVariant | null } | null = null;

/** Null: nothing is looked at once more. */
export async function loadIntakeConfirmVariant(userId: string): Promise<ConfirmVariant | null> {
  // Read on each call and before the kept arm, so a change on the device counts from the next call
  // on.
  const own = override(CONFIRM_OVERRIDE_KEY, ['confirm', 'control'] as const);
  if (own) return own;
  if (confirmArm?.userId === userId) return confirmArm.variant;
  try {
    const flags = await readFlags(userId);
    // Only an explicit null turns the second look off. A missing field, or no flags at all, gives
    // 'confirm'.
    confirmArm = { userId, variant: flags?.intakeConfirmVariant === null ? null : 'confirm' };
    return confirmArm.variant;
  } catch (error) {
    log.warn('[intake-confirm] switch read failed', String(error).slice(0, 120));
    // Not kept in confirmArm, so the next call asks the service again.
    return 'confirm';
  }
}

export async function loadIntakeAutoBuildVariant(userId: string): Promise<AutoBuildVariant | null> {
  const known = ['skip', 'control'] as const;
  const own = override(AUTO_BUILD_OVERRIDE_KEY, known);
  if (own) return own;
  if (autoBuildArm?.userId === userId) return autoBuildArm.variant;
  try {
    const flags = await readFlags(userId);
    // A word that isn't known, such as 'tea', becomes null, and that null is kept like any other
    // answer.
    const variant = known.find((one) => one === flags?.intakeAutoBuildVariant) ?? null;
    autoBuildArm = { userId, variant };
    return variant;
  } catch (error) {
    log.warn('[intake-autobuild] arm read failed', String(error).slice(0, 120));
    return null;
  }
}

/** Both are wanted at the same moment. */
function readFlags(userId: string): Promise<PlatformFlags | null> {
  // Shared only while the request is under way; afterwards the arms answer.
  if (reading?.userId === userId) return reading.answer;
  const options = { credentials: 'include', noRetry: true, silent: true } as const;
  const mine = { userId, answer: ask('GET /platform-flags/client', {}, options) };
  reading = mine;
  const forget = () => {
    // A request for another person may have taken the place meanwhile, and the end of this one
    // must not drop it.
    if (reading === mine) reading = null;
  };
  // Given for both outcomes, so that this side chain doesn't end in an unhandled rejection. The
  // callers still get the failure through the answer itself.
  mine.answer.then(forget, forget);
  return mine.answer;
}

let reading: { userId: string; answer: Promise<PlatformFlags | null> } | null = null;

function override<Arm extends string>(key: string, known: readonly Arm[]): Arm | null {
  try {
    const value = deviceStorage()?.getItem(key);
    return known.find((arm) => arm === value) ?? null;
  } catch {
    // Storage that can't be read counts as nothing set.
    return null;
  }
}
