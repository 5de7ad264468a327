// How deeply people use the platform: what they generate, and how far it travels. A part that couldn't be worked out is null,
// and named in `degraded`; it is never 0.

export interface GenDepth {
  windowDays: number;
  since: string;
  actorFilter: ActorFilter;
  /** An aggregate spans at least so many workspaces. */
  kAnonMinWorkspaces: number;
  degraded: string[];
  totals: GenTotals | null;
  series: GenDay[] | null;
  concentration: Concentration | null;
  runsPerUserHistogram: RunsPerUserBucket[] | null;
  perUserTruncated: boolean;
  newVsReturning: GeneratorsDay[] | null;
  byActorType: Breakdown[] | null;
  byCallId: Breakdown[] | null;
}

/** Who was counted: the kinds of people that were left out. */
export interface ActorFilter {
  people: string;
  excluded: string[];
}

export type GenTotals = Record<
  'runs' | 'distinctUsers' | 'distinctWorkspaces' | 'meanRunsPerUser' | 'medianRunsPerUser',
  number | null
>;

export type GenDay = { date: string } & Record<
  'runs' | 'distinctUsers' | 'distinctWorkspaces' | 'completed' | 'failed' | 'cancelled',
  number
>;

/** How much of everything the 1, 5 and 10 heaviest generators made, in per cent. */
export interface Concentration {
  totalRuns: number;
  totalUsers: number | null;
  top1Runs: number;
  top1Pct: number | null;
  top5Runs: number;
  top5Pct: number | null;
  top10Runs: number;
  top10Pct: number | null;
  truncated: boolean;
}

export interface RunsPerUserBucket {
  bucket: string;
  users: number;
  minRuns: number;
  /** Null: and more. */
  maxRuns: number | null;
}

export interface GeneratorsDay {
  date: string;
  newGenerators: number;
  returningGenerators: number;
}

export interface Breakdown {
  key: string;
  runs: number;
  distinctUsers: number;
}

/** The rungs of the flywheel, in their order, with the names that staff read. */
export const FLYWHEEL_STAGES = {
  generated: 'Generated',
  published: 'Published',
  submitted: 'Answered',
  responses_viewed: 'Responses viewed',
  aggregates_read: 'Aggregates read',
} as const;

export type FlywheelKey = keyof typeof FLYWHEEL_STAGES;

export function isFlywheelKey(key: string): key is FlywheelKey {
  return Object.hasOwn(FLYWHEEL_STAGES, key);
}

export interface Flywheel {
  stages: FlywheelStage[] | null;
  windowDays: number;
  since: string;
  /** Parts by their field, a rung as "stages.KEY". */
  degraded: string[];
  submissions: Submissions | null;
  series: FlywheelDay[] | null;
  rates: FunnelRate[] | null;
  collection: Collection | null;
}

export interface FlywheelStage {
  key: FlywheelKey;
  label: string;
  count: number;
  /** Null where nobody has to say who they are. */
  distinctUsers: number | null;
  /** From the rung before, by distinct users. */
  stepConversionPct: number | null;
}

export type Submissions = Record<
  'real' | 'test' | 'realPages' | 'testPages' | 'realWorkspaces' | 'realWithSubmitter',
  number
>;

export type FlywheelDay = { date: string } & Record<
  | 'generated'
  | 'generatedUsers'
  | 'published'
  | 'publishedUsers'
  | 'submissionsReal'
  | 'submissionsTest'
  | 'responsesViewed'
  | 'responsesViewedUsers'
  | 'aggregateReads'
  | 'aggregateReadUsers',
  number
>;

export interface FunnelRate {
  from: string;
  to: string;
  unit: string;
  numerator: number;
  denominator: number;
  pct: number | null;
  note?: string;
}

/** Of all pages that were ever published, those that have had a real answer. */
export interface Collection {
  lifetime: true;
  publishedPages: number;
  pagesWithAtLeastOneRealSubmission: number;
  pct: number | null;
}
