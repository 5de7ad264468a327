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
  /** In the period before. */
  signupsBefore: number;
  /** How long half of the visits last. */
  medianVisitMs: number | null;
  sessions: SessionCount[];
  actions: ActionRow[];
  /** `paid` of all `accounts` that there are. */
  conversion: { pct: number | null; target: number; hit: boolean; paid: number; accounts: number };
  /** Of all countries, whichever is chosen. */
  signupsByCountry: { day: string; country: string; count: number }[];
}
