// What the service says of the links that let people in: invitations, join links, shared folders and classes.

import type { WorkspaceRole } from './workspace-admin.ts';

export interface GateWorkspace {
  id: string;
  slug: string;
  name: string;
  avatarUrl?: string | null;
}

/** An invitation that was sent by email. */
export interface InviteContext {
  workspace?: GateWorkspace;
  /** Whoever accepts becomes a viewer without one. */
  role?: WorkspaceRole;
  /** The address that it was sent to. */
  email?: string;
  invitedBy?: string;
  /** On a refusal. */
  message?: string;
}

/** What the admins of a workspace tell those who join. */
export interface JoinConfirmation {
  message?: string | null;
  linkUrl?: string | null;
  linkLabel?: string | null;
  imageUrl?: string | null;
}

export interface JoinContext extends JoinConfirmation {
  /** The request came from somebody with an account. */
  authed: boolean;
  workspace: GateWorkspace;
  role: WorkspaceRole;
  /** An admin decides who joins. */
  needsApproval: boolean;
  isMember: boolean;
}

/** A folder that was shared with an address without an account. */
export interface ShareInviteContext {
  /** Any other value stands for an open invitation. */
  status: 'pending' | 'consumed' | 'expired' | 'not_found';
  /** For a used or expired one: the address has an account. */
  alreadyRegistered?: boolean;
  folderName?: string;
  folderPath?: string;
  email?: string;
  sharedBy?: string;
  message?: string;
}

/** What a share link leads to. */
export interface ShareLinkView {
  name: string;
  kind: 'page' | 'folder';
  sharedBy: string;
  role: 'VIEWER' | 'EDITOR';
}

/** The names of a class, for whoever opens its link. */
export interface PickInfo {
  /** The page that was given to the class. */
  title: string;
  className: string;
  teacher?: string;
  /** No more names can be picked. */
  closed: boolean;
  students: { ref: string; name: string }[];
}
