// Who of those who signed in to the teammate came back in their second week.
import type { StepCount } from './teammate-usage.ts';

export interface TeammateWeek2 {
  headline: {
    latest: { week: string; rate: number | null; returned: number; of: number } | null;
    previous: { week: string; rate: number | null } | null;
  };
  funnel: { steps: (StepCount & { base: number; rateOfPrev: number | null })[]; biggestDrop: string };
  /** Oldest first. */
  cohorts: {
    week: string;
    signedIn: number;
    of: number;
    returned: number;
    rate: number | null;
    complete: boolean;
    pending: number;
    unmeasured: number;
    searchDaysW1: number | null;
    searchDaysW2: number | null;
    installs: number;
  }[];
}
