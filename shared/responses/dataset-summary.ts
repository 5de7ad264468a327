// A dataset as the lists of a workspace's datasets show it.

export interface DatasetSummary {
  id: string;
  name: string;
  /** "form", "booking" or "upload". */
  kind?: string;
  workspaceId?: string;
  /** The page that shows its answers. */
  rawViewPageId?: string;
  /** The page that collects them. */
  createdFromPageId?: string;
  sourcePage?: SourcePage | null;
  /** Test answers among them. */
  _count?: { rows: number };
  /** Where test answers are told apart. */
  realCount?: number;
  testCount?: number;
  lastRealResponseAt?: string | null;
  /** Times are those of `Date.toISOString`. */
  lastResponseAt?: string | null;
  createdAt?: string;
  owner?: { name?: string | null } | null;
}

export interface SourcePage {
  filePath: string;
  fileName: string;
  deleted: boolean;
  title?: string | null;
  name?: string | null;
  /** The workspace's folder that it lies in. */
  folder?: { id?: string } | null;
  /** "PUBLISHED_PUBLIC", "PUBLISHED_PRIVATE" (served, but in no index) or a draft's. */
  publishStatus?: string | null;
}

/** How many forms have answers and how many wait for the first; `matched…` of those that a search has found. */
export interface SubmissionCounts {
  activeCount: number;
  emptyCount: number;
  responses: number;
  matchedActive: number;
  matchedEmpty: number;
  matchedResponses: number;
  /** Of all that wait, those whose page is on the web. */
  liveWaiting: number;
}

/** Of GET `/datasets/hub`. Values that repeat are sent once, in `dict`. */
export interface HubDatasets {
  datasets: unknown[];
  dict?: Record<string, unknown[]>;
  /** The ids of those with answers and of those without, each in the order in which they are shown. */
  active: string[];
  empty: string[];
  counts: Partial<SubmissionCounts>;
}

/** A page that collects answers. */
export interface CollectingPage {
  page: string;
  count: number;
  /** In milliseconds; null before the first answer. */
  lastAt: number | null;
}
