// What may be told when somebody watches an explainer or another motion page: how far and how, not which words.
import { UNKNOWN } from './labels.ts';

/** Where a film can be watched. */
export const MOTION_PLAY_SURFACES = [
  'editor',
  'preview',
  'published',
  'feed',
  'chat',
  'gallery',
  'studio',
] as const;

/** Shares of a film, in percent, that are reported when they are reached. */
export const MOTION_MILESTONES = [0, 25, 50, 75, 100] as const;

export const MOTION_MAX_SEC = 1800;

export function gateMotionPlayedProps(
  given: Record<string, unknown>,
): Record<string, string | number | boolean> {
  const { play, pct, surface, durationSec, playedSec, scenes, speed } = given;
  const props = {
    play: typeof play === 'string' && SHORT_REFERENCE.test(play) ? play : UNKNOWN,
    pct: milestoneOf(pct),
    surface: (MOTION_PLAY_SURFACES as readonly unknown[]).includes(surface) ? (surface as string) : undefined,
    durationSec: clampInt(durationSec, MOTION_MAX_SEC),
    playedSec: clampInt(playedSec, 4 * MOTION_MAX_SEC),
    scenes: clampInt(scenes, 40),
    voice: flagOf(given.voice),
    captions: flagOf(given.captions),
    narrated: flagOf(given.narrated),
    speed: isNumber(speed) ? Math.min(2, Math.max(0.5, Math.round(speed * 100) / 100)) : undefined,
  };
  return Object.fromEntries(Object.entries(props).filter(([, value]) => value !== undefined)) as Record<
    string,
    string | number | boolean
  >;
}

/** Hexadecimal digits; a title or a path has other characters. */
const SHORT_REFERENCE = /^[\da-f]{8,16}$/;

function milestoneOf(pct: unknown): number {
  return MOTION_MILESTONES.findLast((milestone) => isNumber(pct) && pct >= milestone) ?? 0;
}

/** A whole number from 0 to `most`; nothing for what is no number. */
function clampInt(value: unknown, most: number): number | undefined {
  return isNumber(value) ? Math.min(most, Math.max(0, Math.round(value))) : undefined;
}

function flagOf(value: unknown): boolean | undefined {
  return typeof value === 'boolean' ? value : undefined;
}

function isNumber(value: unknown): value is number {
  return Number.isFinite(value);
}
