// The folders that only their own person searches, and what the search does there beside finding.

export interface OwnFolder {
  path: string;
  name: string;
  /** "documents", "desktop", "downloads", "pictures" or "workspace" for one that everybody has. */
  place?: string;
  /** Others may ask for its files, too. */
  shared?: boolean;
  indexed: number;
  total: number;
  /** With the files that there was no room for. */
  seen?: number;
  indexing: boolean;
  lastIndexedAt: string | null;
  error: string | null;
  /** The name of its drive, while that isn't connected. */
  away?: string;
  /** The system was asked to let the search in. */
  access?: { state: 'asking' | 'denied'; name: string };
}

/** Files that were found lately, and those that the person has pinned. */
export interface FindsState {
  available: boolean;
  on: boolean;
  os?: 'win' | 'linux' | 'mac';
  inSidebar?: boolean;
  recent: number;
  pinned: string[];
}

/** Found files are to lie in a folder. */
export interface PlaceOrder {
  op: 'copy' | 'move';
  refs: string[];
  /** Without one the person picks it. */
  folder?: string;
}

/** Null when the person has picked no folder. */
export type PlaceAnswer = PlaceStatus | null;

export interface PlaceStatus {
  id: string;
  op: 'copy' | 'move';
  /** Its name. */
  folder: string;
  stage: 'refused' | 'checking' | 'running' | 'undoing' | 'full' | 'cut' | 'stopped' | 'undone' | 'done';
  done: number;
  total: number;
  left?: number;
  failed?: number;
  /** Got another name, since theirs was taken. */
  renamed?: number;
  undone?: number;
  /** Were changed since, and stay. */
  keptHere?: number;
  freeBytes?: number;
  needBytes?: number;
}
