// What those who signed up on a release have done since.

export interface NorthStar {
  steps: { key: string; minAgeDays: number }[] /** The newest first. */;
  deploys: Deploy[];
}

export interface Deploy {
  version: string;
  firstAt: string;
  signups: number;
  steps: Record<string, { eligible: number; reached: number }>;
  back3: number;
  back3Base: number;
}
