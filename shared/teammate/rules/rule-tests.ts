// What a folder's rule says, one question each. A missing list of teams stands for all of them, an empty one for none.
import type { FolderRule } from '../records/folder-rule.ts';

type Teams = Pick<FolderRule, 'workspaceIds'>;

/** It says something: anything else than these two keeps the folder out. */
export function isShared({ mode }: Pick<FolderRule, 'mode'>): boolean {
  return mode === 'ask' || mode === 'auto';
}

/** Of the older form: it names no teams, or sends by its mode. It lets nothing go without asking. */
export function isLegacyRule({ mode, workspaceIds }: Pick<FolderRule, 'mode' | 'workspaceIds'>): boolean {
  return mode === 'auto' || !Array.isArray(workspaceIds);
}

export function inRuleWorkspaces({ workspaceIds }: Teams, workspaceId: string | undefined): boolean {
  if (!Array.isArray(workspaceIds)) return true;
  return workspaceId !== undefined && workspaceIds.includes(workspaceId);
}

/** Somebody of the team may ask. */
export function admitsTeam(rule: FolderRule, teamId: string): boolean {
  return isShared(rule) && inRuleWorkspaces(rule, teamId);
}

/** The teams to which files may go without asking. */
export function grantedTeams({
  mode,
  workspaceIds,
  autoTeams,
}: Pick<FolderRule, 'mode' | 'workspaceIds' | 'autoTeams'>): string[] {
  if (mode !== 'ask' || !Array.isArray(workspaceIds) || !Array.isArray(autoTeams)) return [];
  return autoTeams.filter((id) => workspaceIds.includes(id));
}

export function autoGrant(rule: FolderRule, workspaceId: string | undefined): boolean {
  return workspaceId !== undefined && grantedTeams(rule).includes(workspaceId);
}

/** My own devices may ask for whatever others may ask for. */
export function selfAskAllows(rule: FolderRule): boolean {
  return isShared(rule);
}

export function connectionAllows(rule: FolderRule, connectionId: string): boolean {
  return isShared(rule) && Array.isArray(rule.connectionIds) && rule.connectionIds.includes(connectionId);
}

export function othersCanAsk(rule: FolderRule): boolean {
  if (!isShared(rule)) return false;
  const { workspaceIds, connectionIds, audience } = rule;
  const hasTeams = !Array.isArray(workspaceIds) || workspaceIds.length > 0;
  const hasPeople = audience === 'team' || Boolean(Object(audience).people?.length);
  return (hasTeams && hasPeople) || Boolean(connectionIds?.length);
}

/** Of two rules for one folder, the higher one holds. */
export function strictness(rule: FolderRule): number {
  if (!isShared(rule)) return 2;
  return grantedTeams(rule).length > 0 ? 0 : 1;
}
