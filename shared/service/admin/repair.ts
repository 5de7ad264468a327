// Mending a page that somebody has reported: plain text in place of other plain text.

export interface RepairEdit {
  find: string;
  replace: string;
  /** So many places change, from the first; without it, all do. */
  count?: number;
}

/** A place that changes, with the words around it. */
export interface RepairedPlace {
  before: string;
  find: string;
  replace: string;
  after: string;
  /** Only on the web: what people see there is older than the page. */
  isLive?: true;
}

export interface RepairPreview {
  preview: RepairedPlace[];
  editsApplied: number;
  bytesBefore: number;
  bytesAfter: number;
  /** What people see on the web changes, too. */
  wouldRepublish: boolean;
}

export interface RepairDone {
  versionCreated: number;
  republished: boolean;
}

/** The page that a ticket is about. */
export interface ResolvedPage {
  id: string;
  /** Its drive path. */
  filePath: string;
}
