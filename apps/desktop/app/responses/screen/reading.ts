// What each tab of the responses screen is given, and each part of its header.
import { ASSESSMENT_ENTRY_CONTRACT } from '#shared/page/capture/entry-contracts.ts';
import type { ResponseColumn } from '#shared/responses/columns.ts';
import type { ResponsesQuery } from '#shared/responses/query-conditions.ts';
import type { ResponsesAnalytics, ResponsesForm, ResponsesRoutes } from '#shared/responses/routes.ts';
import type { LoopPage } from '../auto-loop/loop-page.ts';
import type { AnswersGiven } from './ask-answers.ts';
import type { ResponsesScope } from './scope.ts';

export interface ResponsesReading {
  scope: ResponsesScope;
  /** Below the API's address: "/pages/ID/responses". */
  base: string;
  facts: ScopeFacts;
  filters: ResponsesFilters;
  changeFilters(change: Partial<ResponsesFilters>): void;
  /**
   * Asks for what the person has narrowed the answers to: a form, dates and conditions. Parameters of the request's own that are
   * undefined are left out.
   */
  ask<Route extends NarrowedRoute>(
    route: Route,
    own: RequestParameters,
    given: AnswersGiven<Route>,
  ): Promise<ResponsesRoutes[Route]['answer']>;
  /** The address of a file with these answers. Another function whenever others are meant. */
  address(file: string, own?: RequestParameters): string;
  /** Null before the first answer. */
  analytics: ResponsesAnalytics | null;
  columns: readonly ResponseColumn[];
  /** Visits to the page on the web on the last days; none where nobody counts them. */
  views: readonly { date: string; views: number }[];
  /** Another number whenever the answers are to be read anew. */
  version: number;
  /** Something has changed the answers, such as a mark. */
  reload(): void;
  host: ResponsesHost;
}

type NarrowedRoute = Exclude<keyof ResponsesRoutes, `${string}:${string}`>;

export type RequestParameters = Record<string, string | number | boolean | undefined>;

/** What the person has narrowed the answers to, on every tab alike. */
export interface ResponsesFilters {
  /** Null for all forms of the scope. */
  formId: string | null;
  includeTest: boolean;
  /** The name of a preset, for `computePresetRange`. */
  dates: string;
  query: ResponsesQuery;
}

export interface ScopeFacts {
  /** Whether the service has told of them yet. */
  isRead: boolean;
  pageName: string;
  folderId: string | null;
  publicUrl: string | null;
  published: boolean;
  /** On the web, for those who know its address. */
  isPrivateLink: boolean;
  mayGiveToClass: boolean;
  gradebookEnabled: boolean;
  forms: readonly ResponsesForm[];
  hasPlainForms: boolean;
  hasQuizzes: boolean;
  /** The answers are kept on this computer, where nothing is published, shared or analysed. */
  isLocal: boolean;
}

/** Quizzes are left out where answers to forms are read as well; one that is chosen is shown. */
export function isWithoutQuizzes(
  { forms, hasPlainForms, hasQuizzes }: ScopeFacts,
  formId: string | null,
): boolean {
  const chosen = forms.find((form) => form.formId === formId);
  return hasPlainForms && hasQuizzes && chosen?.schemaContract !== ASSESSMENT_ENTRY_CONTRACT;
}

/** What the application does for the screen. An operation that is missing has no control. */
export interface ResponsesHost {
  /** The drive path of the page whose answers these are, where it is known. */
  filePath?: string;
  onClose(): void;
  onPublish?(): Promise<void>;
  /** Shows the page as its readers see it. */
  onTryPage?(): Promise<void>;
  /** Makes pages of what an analysis has found. */
  onCreatePages?(grounding: string, about?: { kind?: string }): Promise<void>;
  /** The page itself, for a trial with a made-up class, as long as it is open in this window. */
  loopPage?: LoopPage;
}
