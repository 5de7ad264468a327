// What those who signed up on a release have done since.

export interface NorthStar {
  /** In the order in which they are taken. */
  steps: { key: string; minAgeDays: number }[];
  /** The newest first. */
  deploys: Deploy[];
}

export interface Deploy {
  version: string;
  /** When its first account began; that of the release while there is none. */
  firstAt: string;
  signups: number;
  /** Of the accounts that are old enough, how many did it within so many days. */
  steps: Record<string, StepCount>;
  /** Those who came back on three or more later days, of those who have had the time for it. */
  back3: number;
  back3Base: number;
}

export interface StepCount {
  eligible: number;
  reached: number;
}
