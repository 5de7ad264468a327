// What the service says of the people and links that reach a folder or a page of a workspace.
import type { AccessRole } from './access-requests.ts';
import type { ShareLinkView } from './gates.ts';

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

/** Another role; without one, the access is taken back. */
export interface ShareChange {
  folderId: string;
  /** A person's id, or the address of somebody who was invited. */
  emailOrUserId: string;
  role: ItemRole | null;
}

/** Somebody to share with. */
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
  /** They also see the answers to the forms of what it opens. */
  includeResponses: boolean;
}

export interface ShareLinkWish {
  /** A drive path. */
  path: string;
  role: AccessRole;
}

export interface ShareRoutes {
  /** Those whom the person already works with, and whoever has exactly this address. */
  'GET /workspaces/:workspace/members/search': { query: { q: string }; answer: Contact[] };
  /** `path`: the folder's drive path, or its id. */
  'GET /workspaces/:workspace/share': { query: { path: string }; answer: ItemAccess };
  'POST /workspaces/:workspace/share': { body: ShareWish; answer: ShareAnswer };
  'PATCH /workspaces/:workspace/share': { body: ShareChange; answer: ItemAccess };
}

/** A link is named by its id here; whoever opens it names it by its token. */
export interface ShareLinkRoutes {
  /** Null when the item has none; the status 403 means that the person may share no link to it. */
  'GET /share-links': { query: { path: string }; answer: ShareLink | null };
  'POST /share-links': { body: ShareLinkWish; answer: ShareLink };
  'PATCH /share-links/:token': {
    body: { role?: AccessRole; includeResponses?: boolean };
    answer: ShareLink;
  };
  /** It opens nothing any more. */
  'DELETE /share-links/:token': { answer: unknown };
  /** The status 400 means that this is no address. */
  'POST /share-links/:token/send': { body: { email: string }; answer: unknown };
  'GET /share-links/:token': { answer: ShareLinkView };
  /** The address in the app where it opens. */
  'POST /share-links/:token/open': { body: Record<string, never>; answer: { path: string } };
}
