// Who activates, who pays, who stays.

export type WeeklyRate = { week: string; pct: number | null };

export interface InsightAnswers {
  headline: { tiles: { key: string; value: number | null; previous: number | null; trend: WeeklyRate[] }[] };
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
