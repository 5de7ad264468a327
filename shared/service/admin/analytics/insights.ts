// Who activates, who pays, who stays.
import type { Measured } from './window.ts';

/** Of a week, which begins on its Monday. Nobody is eligible while it can't be judged. */
export interface WeeklyShare extends Measured {
  week: string;
}

export type HeadlineKey = 'activated' | 'came_back' | 'stayed' | 'paid';

export interface InsightAnswers {
  /** Each with its weeks, the oldest first. */
  headline: { tiles: { key: HeadlineKey; trend: WeeklyShare[] }[] };
  conversion: {
    byActivation: Record<
      'activated' | 'notActivated',
      { users: number; converted: number; conversionPct: number | null }
    >;
  };
  retention: {
    growthAccounting: {
      weeks: { weekStart: string; new: number; retained: number; resurrected: number; churned: number }[];
    };
  };
}
