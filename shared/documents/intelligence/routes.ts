// What the service is asked about pages.
import type { PageIntelJobId } from './items.ts';

/** POST: one job about a page. */
export const SUGGESTIONS_ROUTE = '/ai/page-intelligence/suggestions';
/** POST: a name for a page. */
export const NAME_ROUTE = '/ai/page-intelligence/name';

export interface PageIntelligenceRoutes {
  'POST /ai/page-intelligence/suggestions': {
    body: PageReading & { jobs: readonly PageIntelJobId[] };
    answer: SuggestionsAnswer;
  };
  'POST /ai/page-intelligence/name': { body: NameRequest; answer: NameAnswer };
  /** Whether anything in a page is broken. */
  'GET /verify': { query: { filePath: string }; answer: VerifyAnswer };
}

export interface LinkSyncRoutes {
  'POST /ai/page-intelligence/link-sync': { body: LinkSyncRequest; answer: LinkSyncAnswer };
}

export interface VerifyAnswer {
  /** Null for a page that nobody has checked. */
  status: string | null;
  jobId?: string;
  /** The kinds of problem that were found or mended. */
  classes?: string[];
  /** The service has changed the page. */
  updated?: boolean;
}

/** The open page as it is sent. */
export interface PageReading {
  /** In the drive. */
  pagePath: string;
  kind: 'page' | 'doc' | 'deck';
  title: string;
  /** As outline text. */
  text: string;
  locale: string;
  /** What the person is offered already. */
  fixed?: string[];
  /** The slide that is shown, counted from 1, and how many there are. */
  slide?: number;
  slides?: number;
  /** The document is a sheet. */
  sheet?: boolean;
  /** The linked values that the person has just changed. */
  changed?: { label: string; was: string; now: string }[];
}

export interface NameRequest extends PageReading {
  /** What gets the name: the page's file, or the folder around it. */
  target: 'file' | 'folder';
}

export interface NameAnswer {
  name?: string;
  title?: string;
  /** Why there is none. */
  reason?: 'denied' | 'empty' | 'failed' | 'throttled' | 'user-off';
}

export interface SuggestionsAnswer {
  /** Not yet cleaned. */
  suggestions?: unknown[];
  jobs?: Partial<Record<PageIntelJobId, 'ok' | 'failed' | 'throttled'>>;
  /** Why a job did not run. */
  reason?: 'denied' | 'user-off' | 'throttled' | 'empty';
}

export interface LinkSyncRequest {
  pagePath: string;
  mode: 'block';
  from: { lang?: string; text: string };
  /** The text has its linked values as tokens. */
  to: { lang?: string; text: string };
}

export interface LinkSyncAnswer {
  text: string;
}
