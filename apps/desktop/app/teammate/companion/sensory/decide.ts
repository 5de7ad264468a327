// Which moments of an ask are heard and felt. Never two at once, and never the same one again and again.

export const SENSORY_MOMENTS = ['askArrived', 'autoSent', 'found', 'landed', 'liftOff'] as const;

export type SensoryMoment = (typeof SENSORY_MOMENTS)[number];

export interface MomentSpec {
  /** Of two moments that fall together, the higher one is played. */
  priority: number;
  cooldownMs: number;
  /** In milliseconds, on and off in turn; empty for a moment that isn't felt. */
  vibrate: readonly number[];
}

const COOLDOWN_MS = 4000;

export const MOMENT_SPECS: Readonly<Record<SensoryMoment, MomentSpec>> = {
  askArrived: { priority: 4, cooldownMs: COOLDOWN_MS, vibrate: [14, 70, 14] },
  autoSent: { priority: 2, cooldownMs: COOLDOWN_MS, vibrate: [] },
  found: { priority: 3, cooldownMs: COOLDOWN_MS, vibrate: [10] },
  landed: { priority: 5, cooldownMs: COOLDOWN_MS, vibrate: [10, 50, 22] },
  liftOff: { priority: 1, cooldownMs: COOLDOWN_MS, vibrate: [12] },
};

export const REPEAT_WINDOW_MS = 1000;
export const COLLISION_WINDOW_MS = 400;

export interface LastPlay {
  moment: SensoryMoment;
  atMs: number;
}

export interface SensoryEnvironment {
  enabled: boolean;
  /** No sounds, while the rest stays. */
  muted: boolean;
  /** The device keeps the page silent. */
  systemMuted: boolean;
  background: boolean;
  /** The person has touched the page: before that, browsers let it make no sound. */
  gestureSeen: boolean;
  canVibrate: boolean;
  /** The program around the page plays this moment's tap. */
  hostHaptics: boolean;
  nowMs: number;
  /** The last moment that was played. */
  last: LastPlay | null;
  /** When each moment was played last. */
  lastAt: Readonly<Partial<Record<SensoryMoment, number>>>;
}

type Withheld = 'off' | 'background' | 'repeat' | 'cooldown' | 'collision';

export interface SensoryDecision {
  sound: boolean;
  haptic: 'host' | 'vibrate' | null;
  why: {
    sound: Withheld | 'muted' | 'systemMuted' | 'noGesture' | 'ok';
    haptic: Withheld | 'none' | 'noGesture' | 'unsupported' | 'ok';
  };
}

export function decide(moment: SensoryMoment, about: SensoryEnvironment): SensoryDecision {
  const withheld = withheldBy(moment, about);
  if (withheld) return { sound: false, haptic: null, why: { sound: withheld, haptic: withheld } };
  const sound = soundAnswer(about);
  const { haptic, why } = hapticAnswer(moment, about);
  return { sound: sound === 'ok', haptic, why: { sound, haptic: why } };
}

/** A clock that went back holds nothing up. */
function withheldBy(
  moment: SensoryMoment,
  { enabled, background, nowMs, last, lastAt }: SensoryEnvironment,
): Withheld | null {
  if (!enabled) return 'off';
  if (background) return 'background';
  const { cooldownMs, priority } = MOMENT_SPECS[moment];
  const before = lastAt[moment] ?? (last?.moment === moment ? last.atMs : undefined);
  const gap = before === undefined ? -1 : nowMs - before;
  if (gap >= 0 && gap < REPEAT_WINDOW_MS) return 'repeat';
  if (gap >= 0 && gap < cooldownMs) return 'cooldown';
  const since = last ? nowMs - last.atMs : -1;
  const isTaken = since >= 0 && since < COLLISION_WINDOW_MS;
  return isTaken && MOMENT_SPECS[last!.moment].priority >= priority ? 'collision' : null;
}

function soundAnswer({ muted, systemMuted, gestureSeen }: SensoryEnvironment): SensoryDecision['why']['sound'] {
  if (muted) return 'muted';
  if (systemMuted) return 'systemMuted';
  return gestureSeen ? 'ok' : 'noGesture';
}

function hapticAnswer(
  moment: SensoryMoment,
  { hostHaptics, canVibrate, gestureSeen }: SensoryEnvironment,
): { haptic: SensoryDecision['haptic']; why: SensoryDecision['why']['haptic'] } {
  if (hostHaptics) return { haptic: 'host', why: 'ok' };
  if (!MOMENT_SPECS[moment].vibrate.length) return { haptic: null, why: 'none' };
  if (!canVibrate) return { haptic: null, why: 'unsupported' };
  return gestureSeen ? { haptic: 'vibrate', why: 'ok' } : { haptic: null, why: 'noGesture' };
}
