// Tells how far people watch explainers: how much of one, not which.
import { useEffect } from 'react';
import { gateMotionPlayedProps, type MOTION_PLAY_SURFACES } from '#shared/telemetry/motion-play.ts';
import { track } from '../core/analytics/track.ts';
import { announceFeatureUsed } from '../core/engagement/feature-used.ts';
import { createLogger } from '../core/log/logger.ts';

export type PlaySurface = (typeof MOTION_PLAY_SURFACES)[number];
type EventProps = ReturnType<typeof gateMotionPlayedProps>;

const MOST_KEPT = 2000;

const log = createLogger('motion');

/**
 * Hears the players of this window's frames while it is mounted. `hearFrames` adds what an editor's frame passes on: the same
 * milestone may come by both roads.
 */
export function useMotionPlayAnalytics(
  surface: PlaySurface,
  hearFrames?: (record: (message: unknown) => void) => () => void,
): void {
  useEffect(() => {
    const record = recordWatching(surface);
    const hear = ({ data, source }: MessageEvent) => {
      if (source !== window) record(data);
    };
    window.addEventListener('message', hear);
    const endFrames = hearFrames?.(record);
    return () => {
      window.removeEventListener('message', hear);
      endFrames?.();
    };
  }, [surface, hearFrames]);
}

/** Takes what players say, and reports each milestone once. */
export function recordWatching(surface: PlaySurface): (message: unknown) => void {
  const seen = new Set<string>();
  let isFirst = true;
  return (message) => {
    try {
      const properties = watchEventProps(message, surface);
      if (!properties || seen.has(watchKey(properties))) return;
      if (seen.size > MOST_KEPT) seen.clear();
      seen.add(watchKey(properties));
      track('motion_played', { properties });
      if (isFirst) announceFeatureUsed('explainer');
      isFirst = false;
      log.debug('[motion-played] milestone', properties.pct, surface);
    } catch (error) {
      log.warn('[motion-played] could not record a viewing milestone', error);
    }
  };
}

/** Null for a message that tells of no watching. */
export function watchEventProps(message: unknown, surface: PlaySurface): EventProps | null {
  const { source, type, ...told } = (message ?? {}) as Record<string, unknown>;
  return source === 'lx-motion' && type === 'watch' ? gateMotionPlayedProps({ ...told, surface }) : null;
}

/** A player tells more often than a milestone is reached, and how long it has played by then. */
export function watchKey({ play, pct, surface }: EventProps): string {
  return `${surface}/${play}/${pct}`;
}
