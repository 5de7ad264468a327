// The versions of a folder. A person has given some of them a name.

export interface VersionAuthor {
  name?: string | null;
  displayName?: string | null;
  email?: string | null;
}

export interface ChangedFile {
  /** The drive path. */
  path: string;
  status: string;
}

export interface FolderSnapshot {
  id: string;
  createdAt: number | string;
  /** The name that a person gave it. */
  summary?: string;
  label?: string;
  /** Missing where there is only one person. */
  author?: VersionAuthor | null;
  changedFiles?: ChangedFile[];
  changedFileCount?: number;
  /** True when its files are still as they were then. */
  isCurrent?: boolean;
}

export interface VersionRoutes {
  'GET /workspaces/_/folders/:folder/snapshots': { answer: { snapshots: FolderSnapshot[] } };
  /** Keeps the folder as it is now. */
  'POST /workspaces/_/folders/:folder/snapshots': { body: { summary: string; label: string }; answer: unknown };
  /** A page as it was then. */
  'GET /workspaces/_/folders/:folder/snapshots/:snapshot/file': {
    query: { path: string };
    answer: { content: string };
  };
  'POST /workspaces/_/folders/:folder/snapshots/:snapshot/restore-file': {
    body: { filePath: string };
    answer: unknown;
  };
  'POST /workspaces/_/folders/:folder/snapshots/:snapshot/restore': {
    body: { confirmed: true };
    answer: unknown;
  };
}
