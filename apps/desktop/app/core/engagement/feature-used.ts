// A feature says that the person has really used it, so that no tip needs to show it to them any more.
import { FEATURE_USED_EVENT, sendWindowEvent } from '../window-events.ts';

export type DiscoveredFeature = 'share' | 'chat' | 'images' | 'explainer' | 'video-edit';

export interface FeatureUsed {
  feature: DiscoveredFeature;
  /** They have only seen it: they needn't be told of it, but haven't used it either. */
  seenOnly?: boolean;
}

export function announceFeatureUsed(feature: DiscoveredFeature, { seenOnly = false } = {}): void {
  const used: FeatureUsed = seenOnly ? { feature, seenOnly } : { feature };
  sendWindowEvent(FEATURE_USED_EVENT, used);
}
