// What the staff's command center, and what opens from it, is answered.

/** In the order of their rank. */
export type Severity = 'ok' | 'warn' | 'err';

/** Open tickets. */
export interface TriageCounts {
  open: number;
  bug: number;
  support: number;
  moderation: number;
}

/** What a person has done and met lately. */
export interface PersonTimeline {
  person: { id: string; displayName: string; email: string | null; suspended: boolean };
  rows: TimelineRow[];
}

export interface TimelineRow {
  at: string;
  type: 'error' | 'gen' | 'ai' | 'event';
  outcome: string;
  text: string;
}

export const WINDOWS = ['1h', '24h', '7d'] as const;
export type IssueWindow = (typeof WINDOWS)[number];

/** Errors that say the same. */
export interface IssueGroup {
  signature: string;
  severity: Severity;
  /** How many there were in each span of time, the newest last. */
  buckets: number[];
  count: number;
  /** How many people have met it. */
  people: number;
  /** Whoever met it last and has an account here. */
  person: { id: string; displayName: string } | null;
}

export interface IssueGroups {
  groups?: IssueGroup[];
  /** How long a bucket is. */
  bucketSec?: number;
}

/** All tries of the last 15 minutes. */
export interface PathFigures {
  tries: number;
  failed: number;
}

export interface CriticalPaths {
  save: PathFigures;
  submit: PathFigures;
  /** Signing in. */
  auth: PathFigures;
  /** Answers with status 429. */
  rate429: { count: number };
}

export interface Incident {
  id: string;
  code: 'SEV1' | 'SEV2' | 'SEV3';
  title: string;
  from: string;
  /** Null while it lasts. */
  to: string | null;
}

/** What the tiles have shown at a time. What couldn't be measured is missing. */
export interface TileSample {
  sampledAt: string;
  connections?: number;
  cacheMemory?: number;
  failed?: number;
}

export interface ServiceOverview {
  infra: {
    /** `pct` of its connections are taken. */
    postgres: { status: string; pct?: number };
    redis: { status: string; pct?: number };
    s3: { status: string };
  };
  inference?: { state: string; healthy: boolean };
  gen: { failed15m: number; running: number; waiting: number; stale: number };
  paths: CriticalPaths;
  scope: { isFleetWide: boolean; pods?: number };
  incidents: Incident[];
  /** One for each of the last minutes, the newest last. */
  history: TileSample[];
}
