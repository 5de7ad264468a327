// Which of the person's folders a team, a person of it or a firm can ask, and which could be shared with them, too.
import type { FolderRule, FolderSuggestion } from '#shared/teammate/records/folder-rule.ts';
import { isWindowsPath, normalizeRulePath } from '#shared/teammate/rules/rule-path.ts';
import { autoGrant, connectionAllows, isLegacyRule } from '#shared/teammate/rules/rule-tests.ts';
import { canAsk, reachable, teamReach, type Who, whoOf } from '../../../thread/reach/team-reach.ts';

export interface ShareRow {
  folder: FolderRule;
  who: Who;
  /** Of the older form: every team can ask. */
  legacy: boolean;
  /** "auto": files go to the team without a question. */
  mode: 'auto' | 'ask';
}

export interface OtherFolderRow {
  key: string;
  name: string;
  /** Null for one that is only suggested. */
  folder: FolderRule | null;
  suggestion: FolderSuggestion | null;
  /** The ids of the other teams that can ask it. */
  elsewhere: string[];
}

export interface SharingHome {
  shared: ShareRow[];
  notShared: OtherFolderRow[];
  /** Names of folders that the chosen person or firm can't ask. */
  cantSee: string[];
}

export interface SharingHomeOptions {
  suggestions?: readonly FolderSuggestion[];
  /** Null for the person alone. */
  teamId?: string | null;
  forUserId?: string | null;
  forConnectionId?: string | null;
}

export function sharingHome(
  given: readonly FolderRule[] | null | undefined,
  { suggestions = [], teamId = null, forUserId, forConnectionId }: SharingHomeOptions = {},
): SharingHome {
  const folders = Array.isArray(given) ? (given as readonly FolderRule[]) : [];
  const suggested = suggestions
    .filter(({ path }) => !folders.some((folder) => samePath(folder.path, path)))
    .map(suggestedRow);
  if (forConnectionId) {
    const [open, closed] = split(folders, (folder) => connectionAllows(folder, forConnectionId));
    return { shared: open.map((folder) => row(folder, null)), notShared: [], cantSee: namesOf(closed) };
  }
  if (!teamId) {
    const [open, closed] = split(folders, ({ mode }) => mode !== 'never');
    const others = closed.map((folder) => otherRow(folder, null));
    return {
      shared: open.map((folder) => row(folder, null)),
      notShared: [...others, ...suggested],
      cantSee: [],
    };
  }
  const reach = teamReach(folders, teamId);
  const reached = reachable(reach).map(({ folder }) => folder);
  const allowed = forUserId ? canAsk(folders, { userId: forUserId, workspaceId: teamId }) : null;
  return {
    shared: reached
      .filter((folder) => !allowed || allowed.includes(folder))
      .map((folder) => row(folder, teamId)),
    notShared: [...reach.other.map((folder) => otherRow(folder, teamId)), ...suggested],
    cantSee: allowed ? namesOf(folders.filter((folder) => !allowed.includes(folder))) : [],
  };
}

export function row(folder: FolderRule, teamId: string | null): ShareRow {
  const isAuto = teamId !== null && autoGrant(folder, teamId);
  return { folder, who: whoOf(folder), legacy: isLegacyRule(folder), mode: isAuto ? 'auto' : 'ask' };
}

/** Windows doesn't tell capital letters apart. */
export function samePath(one: string, other: string): boolean {
  const [a, b] = [normalizeRulePath(one), normalizeRulePath(other)];
  return a === b || (isWindowsPath(a) && a.toLowerCase() === b.toLowerCase());
}

function otherRow(folder: FolderRule, teamId: string | null): OtherFolderRow {
  const { path, name, mode, workspaceIds = [] } = folder;
  const elsewhere = mode === 'never' || !teamId ? [] : workspaceIds.filter((id) => id !== teamId);
  return { key: path, name, folder, suggestion: null, elsewhere };
}

function suggestedRow(suggestion: FolderSuggestion): OtherFolderRow {
  const { path, name } = suggestion;
  return { key: path, name, folder: null, suggestion, elsewhere: [] };
}

function split(
  folders: readonly FolderRule[],
  test: (folder: FolderRule) => boolean,
): [FolderRule[], FolderRule[]] {
  return [folders.filter(test), folders.filter((folder) => !test(folder))];
}

const namesOf = (folders: readonly FolderRule[]) => folders.map(({ name }) => name);
