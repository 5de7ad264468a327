// Attempts to sign up or in, and how they end.
import type { AuthMode } from '../../../telemetry/auth-flow.ts';
import type { SheetWindow } from './window.ts';

/** By what attempts can be told apart. */
export const AUTH_DIMENSIONS = [
  'source',
  'entry',
  'method',
  'country',
  'device',
  'surface',
  'inapp',
  'os',
  'from',
  'autofill',
] as const;
export type AuthDimension = (typeof AUTH_DIMENSIONS)[number];

export interface SignInFlowStats {
  window: SheetWindow;
  modes: SignInMode[];
}

export interface SignInMode {
  mode: AuthMode;
  attempts: number;
  completed: number;
  /** Half of those who finish take no longer; null when nobody has told. */
  medianMs: number | null;
  /** The most attempts first. "unknown" stands for those that didn't tell. */
  groups: Record<AuthDimension, AuthGroup[]>;
  /** How many attempts have met each error. */
  errors: Record<string, number>;
  /** The last step of those that weren't finished. */
  leftAt: Record<string, number>;
}

export interface AuthGroup {
  key: string;
  attempts: number;
  completed: number;
}
