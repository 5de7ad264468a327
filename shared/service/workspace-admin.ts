// What the service says of a workspace to those who run it: its members, invitations, ways in, and copies.

export type WorkspaceRole = 'OWNER' | 'ADMIN' | 'EDITOR' | 'VIEWER';

/** Each may do what the one before may, and more. */
export const RISING_ROLES: readonly WorkspaceRole[] = ['VIEWER', 'EDITOR', 'ADMIN', 'OWNER'];

/** A role that nobody knows may only read. */
export function normalizeRole(role: unknown): WorkspaceRole {
  const named = String(role).toUpperCase();
  return RISING_ROLES.find((known) => known === named) ?? 'VIEWER';
}

/** The roles that a member may give to others and take from them: those below their own, the usual one first. */
export function rolesToGive(own: WorkspaceRole): WorkspaceRole[] {
  if (own !== 'OWNER' && own !== 'ADMIN') return [];
  const below = RISING_ROLES.slice(0, RISING_ROLES.indexOf(own));
  return ['EDITOR', ...below.filter((role) => role !== 'EDITOR')];
}

/** An invitation by email that nobody has accepted yet. */
export interface WorkspaceInvite {
  id: string;
  email: string;
  role: WorkspaceRole;
  createdAt: string;
  /** `createdAt` stands in. */
  lastSentAt?: string;
  /** 1 when it is missing. */
  sendCount?: number;
}

export interface WorkspaceMember {
  id: string;
  displayName: string;
  email: string | null;
  avatarUrl: string | null;
  role: WorkspaceRole;
}

/** Somebody who waits for an admin to let them in. */
export interface WorkspaceJoinRequest {
  id: string;
  displayName: string;
  email: string | null;
  role: WorkspaceRole;
  createdAt: string;
}

/** Each needs a role in the workspace; what isn't theirs is refused in words. */
export interface MemberRoutes {
  'GET /workspaces/:workspace/members': { answer: WorkspaceMember[] };
  'PATCH /workspaces/:workspace/members/:member': { body: { role: WorkspaceRole }; answer: Done };
  /** People also remove themselves. */
  'DELETE /workspaces/:workspace/members/:member': { answer: Done };
  'GET /workspaces/:workspace/invites': { answer: WorkspaceInvite[] };
  'POST /workspaces/:workspace/invites': { body: { email: string; role: WorkspaceRole }; answer: Done };
  'POST /workspaces/:workspace/invites/:invite/resend': { answer: Done };
  'DELETE /workspaces/:workspace/invites/:invite': { answer: Done };
  'GET /workspaces/:workspace/join-requests': { answer: WorkspaceJoinRequest[] };
  'POST /workspaces/:workspace/join-requests/:request/approve': { answer: Done };
  'POST /workspaces/:workspace/join-requests/:request/deny': { answer: Done };
}

export interface Done {
  success: true;
}

/** A workspace as it is listed for somebody who belongs to it. What is missing has a plain meaning. */
export interface WorkspaceRow {
  id: string;
  name: string;
  slug: string;
  role: WorkspaceRole;
  publicId?: string | null;
  /** PERSONAL is the person's own, made when they signed up; LOCAL is the one on this computer. */
  kind?: 'PERSONAL' | 'STANDARD' | 'LOCAL';
  color?: string;
  memberCount?: number;
  avatarUrl?: string | null;
  publicUnpublishedAt?: string | null;
  permissions?: Record<string, boolean>;
}

export interface WorkspaceListRoutes {
  'GET /workspaces': { answer: WorkspaceRow[] };
  /** Without a slug, the service chooses one. */
  'POST /workspaces': { body: { name: string; slug?: string; description?: string }; answer: WorkspaceRow };
  /** The new workspace is shaped from what the person has said about it. */
  'POST /workspaces/:workspace/personalize': { body: { about: string }; answer: Done };
}

/** Of PATCH `/workspaces/<id>`: what is missing stays. A picture is a data address; null takes it away. */
export interface WorkspaceChanges {
  name?: string;
  slug?: string;
  avatarUrl?: string | null;
}

/** Of GET `/workspaces/slug-available`. */
export interface AddressCheck {
  available: boolean;
  reason?: string;
  /** Free addresses close to the wanted one. */
  suggestions?: string[];
}

export interface WorkspaceReset {
  foldersDeleted?: number;
  usersRemoved?: number;
}

export interface JoinCodeRow {
  id: string;
  code: string;
  role: WorkspaceRole;
  label: string;
  /** Null for any number of people. */
  maxUses: number | null;
  uses: number;
  /** False: whoever uses it waits for an admin. */
  autoAccept: boolean;
  status: 'active' | 'revoked';
  createdAt: string;
}

/** Who gets into a workspace without a personal invitation. */
export interface WorkspaceAccess {
  allowedDomains: string[];
  domainJoinEnabled: boolean;
  /** Null until the join link has been enabled. */
  joinCode: string | null;
  joinUrl: string | null;
  /** Whoever follows the join link is in at once; otherwise an admin decides. */
  joinCodeAutoAccept: boolean;
  confirmation: { message: string; linkUrl: string; linkLabel: string; imageUrl: string | null };
  codes: JoinCodeRow[];
  blocks: { blockedEmail: string }[];
}

/** Of POST `/workspaces/<id>/join-link/enable`. */
export interface JoinLinkAnswer {
  joinCode: string;
  joinUrl: string;
  /** Lets people in without a word from them. */
  joinUrlDirect: string;
}

export interface RosterAnswer {
  invited: number;
  total: number;
  skipped: string[];
}

export interface CopyFolder {
  id: string;
  name: string;
  state: 'waiting' | 'copying' | 'done' | 'failed';
  /** Items copied, and to copy. */
  done: number;
  total: number;
}

/** The last three are where it ends. */
export type CopyStage = 'starting' | 'copying' | 'done' | 'failed' | 'interrupted';

/** A workspace on its way into a new one. */
export interface CopyJob {
  id: string;
  view: CopyStage;
  folders: CopyFolder[];
  /** Once it is done. */
  workspace?: { id: string; name: string; slug: string };
}

/** What a workspace is called and where it is found, and its end. */
export interface WorkspaceSettingsRoutes {
  'PATCH /workspaces/:workspace': { body: WorkspaceChanges; answer: WorkspaceRow };
  'GET /workspaces/slug-available': {
    /** `name`: the person's own workspace is meant. */
    query: { slug: string; name?: string; excludeId?: string };
    answer: AddressCheck;
  };
  'POST /workspaces/:workspace/reset': {
    body: { deleteFiles: boolean; deleteUsers: boolean };
    answer: WorkspaceReset;
  };
  'DELETE /workspaces/:workspace': { answer: unknown };
}

/** The ways into a workspace that need no personal invitation. */
export interface AccessRoutes {
  'GET /workspaces/:workspace/access': { answer: WorkspaceAccess };
  'PATCH /workspaces/:workspace/allowed-domains': {
    body: { domains: readonly string[] };
    answer: Pick<WorkspaceAccess, 'allowedDomains'>;
  };
  'PATCH /workspaces/:workspace/domain-join': { body: { enabled: boolean }; answer: Done };
  'POST /workspaces/:workspace/join-link/enable': { answer: JoinLinkAnswer };
  'PATCH /workspaces/:workspace/join-link': { body: { autoAccept: boolean }; answer: Done };
  'PATCH /workspaces/:workspace/join-confirmation': {
    body: { message: string; linkUrl: string; linkLabel: string };
    answer: Done;
  };
  'POST /workspaces/:workspace/join-confirmation/image': {
    /** The picture's bytes, in base64. */
    body: { content: string; contentType: string };
    answer: Done;
  };
  'POST /workspaces/:workspace/invite-link': { body: JoinCodeWish; answer: JoinCodeRow[] };
  'DELETE /workspaces/:workspace/invite-link/:code': { answer: Done };
  'POST /workspaces/:workspace/bulk-invite': {
    body: { emails: readonly string[]; role: WorkspaceRole };
    answer: RosterAnswer;
  };
  'POST /workspaces/:workspace/blocks': { body: { email: string }; answer: Done };
  'DELETE /workspaces/:workspace/blocks/:email': { answer: Done };
}

export interface JoinCodeWish {
  role: WorkspaceRole;
  label: string;
  autoAccept: boolean;
  /** So many codes. */
  count: number;
  maxUses?: number;
}

export interface CopyRoutes {
  'GET /workspaces/:workspace/clone': { answer: { folders: Pick<CopyFolder, 'id' | 'name'>[] } };
  /** The folders' ids. */
  'POST /workspaces/:workspace/clone': { body: { folders: readonly string[] }; answer: CopyJob };
  'GET /workspaces/:workspace/clone/:job': { answer: CopyJob };
}
