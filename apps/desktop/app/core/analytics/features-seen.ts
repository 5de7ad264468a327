// Which features a visitor has used: in this visit, and ever.
import { store, stored } from '../host/device-storage.ts';
import { FEATURES_SEEN_KEY } from './stored.ts';

/** True the first time in each visit. */
export function isNewInVisit(feature: string, sessionId: string): boolean {
  if (visit.sessionId !== sessionId) visit = { sessionId, used: new Set() };
  const isNew = !visit.used.has(feature);
  visit.used.add(feature);
  return isNew;
}

/** The features that this visitor had used before. What another visitor of this browser used doesn't count. */
export function seenFeatures(anonId: string): Set<string> {
  if (seen?.anonId !== anonId) {
    const text = stored(FEATURES_SEEN_KEY) ?? '';
    const isOwn = text.startsWith(`${anonId}|`);
    seen = {
      anonId,
      ids: new Set(
        isOwn
          ? text
              .slice(anonId.length + 1)
              .split(',')
              .filter(Boolean)
          : [],
      ),
    };
  }
  return seen.ids;
}

export function keepFeatureSeen(feature: string, anonId: string): void {
  const ids = seenFeatures(anonId).add(feature);
  store(FEATURES_SEEN_KEY, `${anonId}|${[...ids].join(',')}`);
}

/** For a sign-out. */
export function forgetFeatures(): void {
  visit = { sessionId: '', used: new Set() };
  seen = undefined;
}

let visit = { sessionId: '', used: new Set<string>() };
let seen: { anonId: string; ids: Set<string> } | undefined;
