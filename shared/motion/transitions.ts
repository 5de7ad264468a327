// How one slide gives way to the next, as it stands on the next one: data-lx-transition="cube 600ms sound:whoosh".
import type { MotionSound } from './effects.ts';
import { formatMotionDuration, MOTION_DEFAULT_TRANSITION_MS, parseMotionDuration, soundWord } from './words.ts';

export const TRANSITION_ATTR = 'data-lx-transition';

export interface MotionTransition {
  effect: string;
  /** In milliseconds. */
  duration: number;
  sound: MotionSound | null;
}

export interface TransitionDef {
  id: string;
  /** Other slide programs know it, too. */
  common?: true;
  /** What one sees, in words. */
  look?: string;
}

export const MOTION_TRANSITIONS: readonly TransitionDef[] = [
  { id: 'none', common: true },
  { id: 'fade', common: true, look: 'fades across' },
  { id: 'dissolve', common: true, look: 'dissolves' },
  { id: 'slide-right', common: true, look: 'pushes in from the right' },
  { id: 'slide-left', common: true, look: 'pushes in from the left' },
  { id: 'flip', common: true, look: 'flips over' },
  { id: 'cube', common: true, look: 'turns like a cube' },
  { id: 'gallery', common: true, look: 'slides like a gallery' },
  { id: 'zoom', look: 'zooms through' },
  { id: 'blur', look: 'blurs across' },
  { id: 'wipe', look: 'wipes across' },
  { id: 'iris', look: 'opens in a circle' },
  { id: 'morph' },
];

export const MOTION_TRANSITION_ALIASES: Readonly<Record<string, string>> = {
  push: 'slide-right',
  magic: 'morph',
};
export const TRANSITION_IDS: ReadonlySet<string> = new Set(MOTION_TRANSITIONS.map(({ id }) => id));

/** Null for "none" and for one that there isn't. */
export function parseMotionTransition(text: string | null | undefined): MotionTransition | null {
  const [word = '', ...words] = (text ?? '').trim().toLowerCase().split(/\s+/);
  const effect = Object.hasOwn(MOTION_TRANSITION_ALIASES, word) ? MOTION_TRANSITION_ALIASES[word]! : word;
  if (effect === 'none' || !TRANSITION_IDS.has(effect)) return null;
  const transition: MotionTransition = { effect, duration: MOTION_DEFAULT_TRANSITION_MS, sound: null };
  for (const one of words) {
    if (one.startsWith('sound:')) transition.sound = soundWord(one);
    else transition.duration = parseMotionDuration(one) ?? transition.duration;
  }
  return transition;
}

/** The same text for the same transition; empty for none. */
export function serializeMotionTransition(transition: MotionTransition | null): string {
  if (!transition) return '';
  const { effect, duration, sound } = transition;
  return `${effect} ${formatMotionDuration(duration)}${sound ? ` sound:${sound}` : ''}`;
}
