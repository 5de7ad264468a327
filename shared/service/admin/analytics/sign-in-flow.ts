// Attempts to sign up or in, and how they end.
import type { AuthMode } from '../../../telemetry/auth-flow.ts';
import type { SheetWindow } from './window.ts';

export type AuthDimension =
  'source' | 'entry' | 'method' | 'country' | 'device' | 'surface' | 'inapp' | 'os' | 'from' | 'autofill';

export interface SignInFlowStats {
  window: SheetWindow;
  modes: { mode: AuthMode; attempts: number; completed: number }[];
  groups: Record<AuthMode, Record<AuthDimension, { key: string; attempts: number; completed: number }[]>>;
  errors: Record<AuthMode, Record<string, number>>;
}
