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
  sourcePage?: { filePath: string; fileName: string; deleted: boolean };
  _count?: { rows: number };
  /** Times are those of `Date.toISOString`. */
  lastResponseAt?: string | null;
  createdAt?: string;
}

/** A page that collects answers. */
export interface CollectingPage {
  page: string;
  count: number;
  /** In milliseconds; null before the first answer. */
  lastAt: number | null;
}
