// What the hub needs of the application around it. An operation that is missing has no control.
export type HubMade = 'page' | 'deck' | 'sheet' | 'template' | 'upload';

export interface HubHost {
  openPage(path: string): void;
  /** Shows what people have answered to a page. */
  openAnswers?(page: { id: string; path: string }): void;
  openFiles(): void;
  /** Takes a request in the person's own words, where somebody can answer it. */
  create?(): void;
  /** Empty pages and the like. */
  make?: Partial<Record<HubMade, () => void>>;
  invite?(): void;
  openSettings?(): void;
  openMembers?(): void;
  openAnalytics?(): void;
  /** Shows a published folder, or the workspace's own site, as everybody sees it. */
  viewLive(path: string): void;
  /** Null for what isn't on the web. Rejects when nobody can say. */
  liveAddress(path: string): Promise<string | null>;
}
