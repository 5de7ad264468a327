// What the person may do in a workspace. Every screen asks here before it draws a control; the service refuses the rest.
import { RISING_ROLES, rolesToGive, type WorkspaceRole } from '#shared/service/workspace-admin.ts';
import type { WorkspaceSummary } from '../core/workspace/active-workspace.ts';

export interface WorkspaceRights {
  /** Make pages and folders. */
  create: boolean;
  /** Read what others have sent in forms. */
  seeSubmissions: boolean;
  seeAnalytics: boolean;
  readPosts: boolean;
  /** Write posts, and delete one's own. */
  post: boolean;
  /** Pin and delete anybody's posts. */
  runPosts: boolean;
  /** Open the settings at all. */
  seeSettings: boolean;
  seeMembers: boolean;
  /** Its name, picture and address. */
  change: boolean;
  /** Invite people, decide who joins, and all other ways in. */
  invite: boolean;
  /** The roles that can be given to members, and taken from them; the usual one first. */
  rolesToGive: readonly WorkspaceRole[];
  leave: boolean;
  resetFiles: boolean;
  resetMembers: boolean;
  remove: boolean;
}

type Facts = Pick<WorkspaceSummary, 'role' | 'kind' | 'memberCount'>;

export function workspaceRights({ role, kind, memberCount = 1 }: Facts): WorkspaceRights {
  const isAtLeast = (least: WorkspaceRole) => RISING_ROLES.indexOf(role) >= RISING_ROLES.indexOf(least);
  const isHosted = kind !== 'LOCAL';
  const isShared = kind === 'STANDARD';
  /** Others may have been let into somebody's own workspace. */
  const hasOthers = isShared || (isHosted && memberCount > 1);
  const mayRun = isShared && isAtLeast('ADMIN');
  const isOwner = isAtLeast('OWNER');
  return {
    create: isAtLeast('EDITOR'),
    seeSubmissions: isAtLeast('EDITOR'),
    seeAnalytics: isHosted,
    readPosts: isHosted,
    post: isHosted && isAtLeast('EDITOR'),
    runPosts: isHosted && isAtLeast('ADMIN'),
    seeSettings: isHosted,
    seeMembers: hasOthers,
    change: isHosted && isAtLeast('ADMIN'),
    invite: mayRun,
    rolesToGive: hasOthers && isAtLeast('ADMIN') ? rolesToGive(role) : [],
    leave: hasOthers && !isOwner,
    resetFiles: isHosted && isOwner,
    resetMembers: hasOthers && isOwner,
    remove: isShared && isOwner,
  };
}
