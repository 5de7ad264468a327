// Sessions, what is done in them, and with which version of the app.
import type { SheetWindow } from './window.ts';

export interface VisitorStats {
  window: SheetWindow;
  sessions: SessionCount[];
  actions: ActionRow[];
  versions: { version: string; sessions: number }[];
  deployedVersion: string | null;
  breakdowns: Record<'browser' | 'os' | 'device' | 'language' | 'referrer', { label: string; count: number }[]>;
}

export interface SessionCount {
  day: string;
  userType?: string;
  count: number;
}

export interface ActionRow {
  name: string;
  total: number;
  systemSuccessPct: number | null;
  userFailed?: number;
  failed?: number;
  systemFailed?: number;
}
