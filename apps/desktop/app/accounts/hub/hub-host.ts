// What the hub needs of the application around it. An operation that is missing has no control.
export type HubMade = 'page' | 'deck' | 'sheet' | 'upload';

export interface HubHost {
  openPage(path: string): void;
  openFiles(): void;
  /** Where the person may make nothing, there is neither. */
  create?(): void;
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
