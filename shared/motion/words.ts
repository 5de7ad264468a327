// The words that steps and transitions have in common: lengths of time and sounds.
import { isMotionSound, type MotionSound } from './effects.ts';

export const MOTION_DEFAULT_ANIM_MS = 500;
export const MOTION_DEFAULT_TRANSITION_MS = 600;
export const MOTION_MIN_MS = 100;
export const MOTION_MAX_MS = 5000;

/** "800ms" or "1.5s"; null for any other word. */
export function parseMotionDuration(word: string): number | null {
  const [, number, unit] = /^(\d*\.?\d+)(ms|s)$/i.exec(word.trim()) ?? [];
  return number ? clampMotionMs(Number(number) * (unit!.toLowerCase() === 's' ? 1000 : 1)) : null;
}

export function formatMotionDuration(ms: number): string {
  return `${clampMotionMs(ms)}ms`;
}

export function clampMotionMs(ms: number): number {
  return Number.isFinite(ms)
    ? Math.round(Math.min(MOTION_MAX_MS, Math.max(MOTION_MIN_MS, ms)))
    : MOTION_DEFAULT_ANIM_MS;
}

/** The sound of "sound:pop"; null for one that there isn't. */
export function soundWord(word: string): MotionSound | null {
  const id = /^sound:(.*)$/.exec(word)?.[1] ?? '';
  return isMotionSound(id) ? id : null;
}
