// Who the person is in the cloud, as the main window tells the workspace on this computer.

/** What the local workspace is called until the main window has said so in the person's language. */
export const DEFAULT_LOCAL_NAME = 'On this computer';

export interface LocalIdentity {
  /** Null until someone has signed in. */
  user: LocalUser | null;
  cloudWorkspaces: CloudWorkspace[];
  /** What the local workspace is called. */
  localName: string;
  seenAnnouncements: string[];
}

export interface LocalUser {
  id: string;
  displayName: string | null;
  email: string | null;
}

export interface CloudWorkspace {
  id: string;
  name: string;
  slug: string;
  publicId?: string;
  kind?: string;
  color?: string;
}

/** The form that the main window sends. Older windows call the list `cloudWorkspaces`. */
export interface SentIdentity {
  user: LocalUser | null;
  workspaces?: CloudWorkspace[];
  cloudWorkspaces?: CloudWorkspace[];
  localName?: string;
  seenAnnouncements?: string[];
}
