// Changes a folder's rule as every host does. What may go without asking never outlives the sharing that it belongs to:
// a folder that is shared again begins with "ask me first".
import type { FolderPatch, FolderRule } from '../records/folder-rule.ts';
import { contains, isWindowsPath, normalizeRulePath } from './rule-path.ts';

export function applyRulePatch(rule: FolderRule, patch: FolderPatch): FolderRule {
  const next = { ...rule, ...patch };
  const { mode, workspaceIds, autoTeams } = next;
  if (!autoTeams) return next;
  const kept =
    mode === 'never' || !Array.isArray(workspaceIds) ? [] : autoTeams.filter((id) => workspaceIds.includes(id));
  return { ...next, autoTeams: kept };
}

/**
 * The rules after a folder isn't shared any more. One that lies in another shared folder is kept out from then on: without
 * a rule of its own it would have that one's, which is often wider.
 */
export function withoutSharing(rules: readonly FolderRule[], path: string): FolderRule[] {
  const stopped = formOf(path);
  const isInAnother = rules.some((rule) => {
    const folder = formOf(rule.path);
    return folder !== stopped && contains(folder, stopped);
  });
  if (!isInAnother) return rules.filter((rule) => formOf(rule.path) !== stopped);
  return rules.map((rule) =>
    formOf(rule.path) === stopped
      ? applyRulePatch(rule, { mode: 'never', workspaceIds: [], connectionIds: [] })
      : rule,
  );
}

function formOf(path: string): string {
  const normal = normalizeRulePath(path);
  return isWindowsPath(path) ? normal.toLowerCase() : normal;
}
