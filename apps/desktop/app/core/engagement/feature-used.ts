// A feature says that the person has really used it, so that no tip needs to show it to them any more.
import { FEATURE_USED_EVENT, sendWindowEvent } from '../window-events.ts';

export type DiscoveredFeature = 'share' | 'chat' | 'images' | 'explainer' | 'video-edit';

export function announceFeatureUsed(feature: DiscoveredFeature): void {
  sendWindowEvent(FEATURE_USED_EVENT, { feature });
}
