// Says that a person uses a feature: once a visit, without what they do with it.
import { hasAnalyticsConsent } from '../consent/cookies.ts';
import { createLogger } from '../log/logger.ts';
import { type Feature, isFeature } from './feature-registry.ts';
import { isNewInVisit, keepFeatureSeen, seenFeatures } from './features-seen.ts';
import { track } from './track.ts';
import { getSessionId } from './visit.ts';
import { getAnonId } from './visitor.ts';

export interface FeatureUse {
  /** How the feature was used, in a word. */
  variant?: string;
  /** How many things it was used on. */
  n?: number;
}

/** Never throws. Without consent it is forgotten, also for a later one. */
export function trackFeature(feature: Feature, use: FeatureUse = {}): void {
  if (typeof window === 'undefined') return;
  try {
    if (!hasAnalyticsConsent()) return;
    if (!isFeature(feature)) {
      log.debug('unregistered feature id dropped', feature);
      return;
    }
    if (!isNewInVisit(feature, getSessionId())) return;
    const anonId = getAnonId();
    const firstEverForUser = !seenFeatures(anonId).has(feature);
    keepFeatureSeen(feature, anonId);
    const variant = typeof use.variant === 'string' ? use.variant.trim().toLowerCase() : '';
    track('feature_used', {
      surface: 'app',
      properties: {
        feature,
        firstEverForUser,
        ...(VARIANT.test(variant) ? { variant } : {}),
        ...(Number.isFinite(use.n) ? { n: Math.min(100_000, Math.max(0, Math.round(use.n!))) } : {}),
      },
    });
  } catch {
    // Counting never disturbs what is counted.
  }
}

const VARIANT = /^[a-z\d][a-z\d_-]{0,23}$/;

const log = createLogger('feature-use');
