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
