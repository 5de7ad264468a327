// Who may ask for the files of a shared folder, and what goes without a question.

export type Audience = 'team' | { people: string[] };

export interface FolderRule {
  /** On its computer; "/browser/" and the name for a folder that was picked in a browser. */
  path: string;
  name: string;
  /** "never" keeps it out of every ask. "auto" is an older form that sends without asking. */
  mode: 'never' | 'ask' | 'auto';
  audience: Audience;
  /** Absent stands for every team of the person, an empty list for none. */
  workspaceIds?: string[];
  /** The firms that may ask. */
  connectionIds?: string[];
  /** Where files may go without asking: some of `workspaceIds`. */
  autoTeams?: string[];
  /** How many of its files have been read. */
  indexed: number;
  total: number;
  indexing: boolean;
  lastIndexedAt: string | null;
  /** Why it can't be read, such as "EPERM". */
  error: string | null;
  /** With the files that there was no room for. */
  seen?: number;
  /** So many of its files lie only in the cloud. */
  cloudOnly?: number;
  /** The name of its drive, while that isn't connected. */
  away?: string;
  /** The system was asked to let this program in. */
  access?: { state: 'asking' | 'denied'; name: string };
  /** Of a folder that was picked in a browser. */
  permission?: string;
  /** On the answer to adding it. */
  addResult?: 'added' | 'already' | 'widened';
}

export type FolderPatch = Partial<
  Pick<FolderRule, 'audience' | 'mode' | 'workspaceIds' | 'connectionIds' | 'autoTeams'>
>;

export interface FolderSuggestion {
  path: string;
  name: string;
  /** Where it lies: "documents", "desktop" or another place; absent where the name says it. */
  place?: string;
}

/** Why a folder can't be shared. */
export type FolderRefusal =
  'BLOCKED_ROOT' | 'TOO_BROAD' | 'ROOT_NOT_ALLOWED' | 'CREDENTIAL_FOLDER' | 'NOT_A_FOLDER';
