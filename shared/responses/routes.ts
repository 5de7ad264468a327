// What the routes below "/pages/ID/responses" answer. The hosted service and the workspace on this computer answer alike.
import type { AnalysisRequest, AnalysisRun } from './analysis-runs.ts';
import type { ResponseColumn } from './columns.ts';
import type { GradeRequest, RegradeAnswer, RegradeRequest } from './grading.ts';
import type { AssessmentPerson, AssessmentReport, GradebookView, Roster } from './reports.ts';
import type { FormSubmission } from './submission.ts';

/**
 * Below "/pages/ID/responses", "/folders/ID/responses" and "/workspaces/ID/responses", asked by `askAnswers`
 * (app/responses/screen). The query says which answers are meant.
 */
export interface ResponsesRoutes extends AnswerRoutes, AnalysisRoutes, GradingRoutes {}

export interface AnswerRoutes {
  'GET /': { answer: ResponsesList };
  'GET /analytics': { answer: ResponsesAnalytics };
  'GET /schema': { answer: ResponsesSchema };
  'GET /forms': { answer: ResponsesForms };
  'GET /scope-info': { answer: ScopeInfo };
  'GET /gradebook': { answer: GradebookView };
  'GET /assessment/roster': { answer: Roster };
  'GET /assessment/people': { answer: { people: AssessmentPerson[]; total: number } };
}

export interface AnalysisRoutes {
  /** Without their reports. */
  'GET /analysis/runs': { answer: { runs: AnalysisRun[] } };
  'POST /analysis/runs': { body: AnalysisRequest; answer: AnalysisRun };
  'GET /analysis/runs/:run': { answer: AnalysisRun };
}

export interface GradingRoutes {
  'POST /grade': { body: GradeRequest; answer: { success: boolean } };
  'POST /assessment/regrade': { body: RegradeRequest; answer: RegradeAnswer };
}

/** What the bare route sorts by for the time of an answer; any other `sortBy` is the name of a column. */
export const SUBMITTED_COL_ID = '__submitted';
/** The column with the names of those who have answered. */
export const SUBMITTED_BY_COL_ID = 'userFullName';

/** "/" */
export interface ResponsesList {
  submissions: FormSubmission[];
  /** Of all pages of the list. */
  total: number;
  hasMore: boolean;
  /** How many answers each value has, when the list is grouped by a field. */
  groups?: Record<string, number>;
}

/** "analytics" */
export interface ResponsesAnalytics {
  submissions: {
    total: number;
    today: number;
    /** The last seven days, today among them. */
    thisWeek: number;
    /** The days with answers, such as "2026-12-24". */
    daily: { date: string; count: number }[];
  };
  fields: FieldFigures[];
  /** How much of what could be answered was, in percent. */
  completionRate: number | null;
  /** Of the page's quizzes. */
  assessment?: AssessmentReport;
}

export interface FieldFigures extends Pick<ResponseColumn, 'name' | 'label' | 'type' | 'renderType'> {
  answered: number;
  /** The commonest answers; each choice of several counts for itself. */
  distribution: { value: string; count: number; percent: number }[];
  min?: number;
  max?: number;
  avg?: number;
}

/** "schema" */
export interface ResponsesSchema {
  pageId: string | null;
  fields: ResponseColumn[];
  dataViewConfig: null;
  gradedFields: string[];
}

/** "scope-info" */
export interface ScopeInfo {
  name: string;
  type: string;
  /** The names from the top of the tree down to the scope. */
  breadcrumb?: string[];
  /** What each of the names stands for. */
  nodes?: { type: string; id: string }[];
}

/** "forms" */
export interface ResponsesForms {
  forms: ResponsesForm[];
  multiForm: boolean;
  pageName: string;
  folderId: string | null;
  publicUrl: string | null;
  published: boolean;
  visibility: string;
  effectiveRole: string;
  permissions: { publish: boolean };
  /** Whether there are quizzes that a grade book could show. */
  gradebookEnabled: boolean;
}

export interface ResponsesForm {
  formId: string;
  datasetId: string;
  name: string;
  schemaContract: string | null;
  index: number;
  fieldCount: number;
  count: number;
  schema?: ResponseColumn[];
  effectiveRole: string;
  permissions: Record<'view' | 'export' | 'edit' | 'delete' | 'clear', boolean>;
}
