// What the service says of the people and links that reach a folder or a page of a workspace.
import type { AccessRole } from './access-requests.ts';

export const ITEM_ROLES = ['OWNER', 'EDITOR', 'VIEWER'] as const;
export type ItemRole = (typeof ITEM_ROLES)[number];

export interface ItemMember {
  userId: string;
  role: ItemRole;
  displayName: string;
  email: string | null;
  avatarUrl: string | null;
}

/** People who reach an item because they reach a folder above it. */
export interface InheritedSection {
  folderId: string;
  /** The folder's or workspace's name. */
  name: string;
  members: ItemMember[];
}

/** GET "/workspaces/:workspace/share?path=" with a drive path. */
export interface ItemAccess {
  /** The service's id of the folder. */
  folderId: string;
  /** Those with whom this very folder is shared. */
  members: ItemMember[];
  /** The closest folder first; the workspace itself is the last. */
  inherited: InheritedSection[];
  /** Addresses that were written to and have no account yet. */
  invited: { email: string; role: AccessRole }[];
}

/** POST "/workspaces/:workspace/share". */
export interface ShareWish {
  /** The drive path of the folder, or its id. */
  folderId: string;
  emailOrUserId: string;
  role: ItemRole;
  itemType: string;
  itemName: string;
  /** They also see the answers that the folder's forms collect. */
  includeResponses?: true;
}

export interface ShareAnswer {
  folderId?: string;
  /** An invitation was sent: the address has no account yet. */
  invited?: boolean;
}

/** PATCH "/workspaces/:workspace/share" gives another role; without one, it takes the access back. */
export interface ShareChange {
  folderId: string;
  /** A person's id, or the address of somebody who was invited. */
  emailOrUserId: string;
  role: ItemRole | null;
}

/** Somebody to share with, as GET "/workspaces/:workspace/members/search" finds them. */
export interface Contact {
  email?: string | null;
  userId?: string | null;
  displayName?: string | null;
}

/** A link that lets everybody in who has it and an account. */
export interface ShareLink {
  id: string;
  role: AccessRole;
  url: string;
}

/** POST "/share-links". */
export interface ShareLinkWish {
  /** A drive path. */
  path: string;
  role: AccessRole;
}
