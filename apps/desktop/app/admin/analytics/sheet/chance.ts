// Whether two shares differ by more than chance does: the z-test of two proportions.
import type { Measured } from '#shared/service/admin/analytics/window.ts';

/** In standard errors; one in twenty differences of this size is chance. */
const SURE = 1.96;

/** Which of the two shares is the larger one, or null where chance may have made the difference. */
export function clearlyLarger(one: Measured, other: Measured): 'one' | 'other' | null {
  const pooled = (one.returned + other.returned) / (one.eligible + other.eligible);
  const error = Math.sqrt(pooled * (1 - pooled) * (1 / one.eligible + 1 / other.eligible));
  const difference = one.returned / one.eligible - other.returned / other.eligible;
  // Without a base, or when all or none did it, there is nothing to tell.
  if (!(error > 0) || Math.abs(difference) < SURE * error) return null;
  return difference > 0 ? 'one' : 'other';
}
