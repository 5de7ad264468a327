// An analysis of answers by the AI, as the routes below "analysis/runs" tell it. Whoever wrote the answers may have a hand in
// its report: it is shown as a text, and nothing in it runs or loads.

/** "growth" brings a report for each person. */
export type AnalysisMode = 'general' | 'growth';
export type AnalysisStatus = 'queued' | 'running' | 'done' | 'failed';

export interface ReportFile {
  name: string;
  markdown: string;
}

export interface AnalysisRun {
  runId: string;
  status: AnalysisStatus;
  createdAt: string;
  mode: AnalysisMode;
  prompt: string;
  /** What was chosen to look at, by its id; none for somebody's own words. */
  preset: string | null;
  /** The whole report, once there is one. */
  markdown?: string;
  /** Those of single people, as far as they are written. */
  files?: ReportFile[];
}

/** Posted to "analysis/runs", which answers the run. The query says which answers are meant, as for a list of them. */
export interface AnalysisRequest {
  mode: AnalysisMode;
  prompt: string;
  preset: string | null;
  materialIds: readonly string[];
}

/** Stands before what a person wants to know, so that the AI reads it as a request. */
export const REQUEST_PREFIX = 'Analyse these answers. ';
