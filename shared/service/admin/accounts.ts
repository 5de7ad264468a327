// People's accounts and workspaces, as the staff see and change them.
import type { WorkspaceRole } from '../workspace-admin.ts';

export interface AccountForStaff {
  id: string;
  email: string | null;
  displayName: string;
  createdAt: string | null;
  /** They have shown that the address is theirs. */
  emailVerified: boolean;
  suspended: { reason: string; by: string; at: string } | null;
}

export interface FoundAccount {
  account: AccountForStaff;
  workspaces: { id: string; slug: string; name: string; kind: 'PERSONAL' | 'STANDARD'; memberCount: number }[];
  /** By the workspace's id. */
  roles: Record<string, WorkspaceRole>;
}

export interface FolderForStaff {
  id: string;
  name: string;
  /** Whom it is shared with. */
  members: { displayName: string; email: string | null; role: FolderRole }[];
}

export const FOLDER_ROLES = ['VIEWER', 'EDITOR'] as const;
export type FolderRole = (typeof FOLDER_ROLES)[number];

export interface InvitationBatch {
  codes: { code: string; display: string }[];
  expiresAt: string | null;
  /** Of the partner who counts as having brought whoever uses them. */
  affiliateCode: string | null;
}

export const MATCHED_ON = ['sites-handle', 'slug', 'publicId', 'id', 'old-slug'] as const;
export type MatchedOn = (typeof MATCHED_ON)[number];

export interface FoundWorkspace {
  workspace: { id: string; slug: string; name: string };
  matchedOn: MatchedOn;
  preview: WorkspacePreview;
}

/** What it has on the web. */
export interface WorkspacePreview {
  members: number;
  /** Pages that everybody can find. */
  publicPages: number;
  /** Pages for those who have their link. */
  unlistedPages: number;
  /** When its home page was taken down; null while it may be seen. */
  publicUnpublishedAt: string | null;
}

export interface UnpublishResult {
  slug: string;
  /** How many pages nobody sees any more. */
  pages: number;
  /** The steps that have failed. */
  errors: string[];
}
