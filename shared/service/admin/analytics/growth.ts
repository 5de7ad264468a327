// How the product grows.
import type { ActionRow, SessionCount } from './visitors.ts';
import type { SheetWindow } from './window.ts';

export interface GrowthOverview {
  window: SheetWindow;
  funnel: {
    stages: Partial<Record<'account_creation' | 'share_invited' | 'ai_prompt_run', number>>;
    cohort?: { signups: number; ranAi: number; pct: { ranAi: number | null } };
    windowDays: number;
  };
  sessions: SessionCount[];
  actions: ActionRow[];
  conversion: { pct: number | null; target: number; hit: boolean };
  signupsByCountry: { day: string; country: string; count: number }[];
}
