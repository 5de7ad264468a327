// Whoever is about to be asked is read anew, but not at every letter or event.
import { ID_RE as WARM_ID_RE } from '#shared/teammate/patterns.ts';

const WARM_EVERY_MS = 30_000;

export function warmLimiter({
  everyMs = WARM_EVERY_MS,
  now = Date.now,
  max = 500,
}: {
  everyMs?: number;
  now?: () => number;
  max?: number;
} = {}) {
  /** Newest last. */
  const taken = new Map<string, number>();
  return {
    /** Whether this person's turn has come again. */
    take(userId: unknown): boolean {
      if (typeof userId !== 'string' || !WARM_ID_RE.test(userId)) return false;
      const at = now();
      const last = taken.get(userId);
      if (last !== undefined && at - last < everyMs) return false;
      taken.delete(userId);
      taken.set(userId, at);
      if (taken.size > max) taken.delete(taken.keys().next().value!);
      return true;
    },
  };
}
