// How the published sites of a workspace are visited, and what its people do.

export interface DayVisits {
  /** Its first ten characters are the day, "2026-12-24". */
  date: string;
  views: number;
  unique: number;
}

export interface RankedRow {
  key: string;
  /** The key, when it is missing. */
  label?: string;
  sub?: string;
  views: number;
}

export interface ActivePerson {
  id: string;
  displayName: string | null;
  avatarUrl: string | null;
  lastActiveAt: string | null;
  /** Pages and remarks, in the days that were asked for. */
  made: number;
  edited: number;
  commented: number;
}

export interface WorkspaceActivity {
  daily: DayVisits[];
  /** By the pages' public ids. */
  pages: RankedRow[];
  /** Where visitors came from. */
  sources: RankedRow[];
  people: ActivePerson[];
}

export interface VisitRoutes {
  'GET /workspaces/:workspace/activity': { query: { days: number }; answer: WorkspaceActivity };
}
