// What a person has allowed once and for all: files of this folder, to this person or team, without asking again.
import { isId } from '../patterns.ts';
import type { AskScope } from '../records/asks.ts';
import type { FolderRule } from '../records/folder-rule.ts';
import { admitsAsker, ruleForPath } from './decide.ts';
import { normalizeRulePath } from './rule-path.ts';

export interface Grant {
  /** The computer on which it was given. */
  deviceId: string;
  folder: string;
  to: { kind: 'person'; userId: string; workspaceId?: string } | { kind: 'team'; workspaceId: string };
  /** Only for this kind of paper. */
  family?: string;
}

export interface GrantSituation {
  scope: AskScope;
  deviceId: string;
  folders: readonly FolderRule[];
  /** Of the file. */
  path: string;
  requesterId: string;
  workspaceId: string;
  family?: string | null;
}

export function grantCovers(
  grant: Grant | null | undefined,
  situation: GrantSituation | null | undefined,
): boolean {
  if (!grant || !situation) return false;
  const { scope, deviceId, folders, path, requesterId, workspaceId } = situation;
  if (scope === 'self' || !isId(deviceId) || deviceId !== grant.deviceId) return false;
  const rule = ruleForPath(folders, path);
  // A rule of a folder further in speaks for itself.
  if (!rule || normalizeRulePath(rule.path) !== normalizeRulePath(grant.folder)) return false;
  if (!admitsAsker(rule, { requesterId, workspaceId })) return false;
  if (grant.family && grant.family !== situation.family) return false;
  const { to } = grant;
  if (to?.kind === 'person') {
    return to.userId === requesterId && (!to.workspaceId || to.workspaceId === workspaceId);
  }
  return to?.kind === 'team' && scope === 'team' && to.workspaceId === workspaceId;
}
