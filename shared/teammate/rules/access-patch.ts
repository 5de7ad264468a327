// One step of a person who changes who may ask, as the smallest change of the folder's rule.
import type { Audience, FolderPatch, FolderRule } from '../records/folder-rule.ts';
import { admitsTeam, grantedTeams } from './rule-tests.ts';

export type AccessChange =
  | { kind: 'stop' }
  | { kind: 'addTeam'; teamId: string }
  /** `allTeams`: what "every team" stands for. */
  | { kind: 'removeTeam'; teamId: string; allTeams: readonly string[] }
  | { kind: 'who'; audience: Audience; workspaceIds?: readonly string[]; connectionIds?: readonly string[] }
  | { kind: 'teams'; workspaceIds: readonly string[] }
  | { kind: 'grant'; teamId: string; on: boolean }
  | { kind: 'firm'; connectionId: string; on: boolean };

/** "remove" takes the rule away, null changes nothing. */
export function accessPatch(rule: FolderRule, change: AccessChange): FolderPatch | 'remove' | null {
  // Null when the rule holds no list of its own.
  const teams = Array.isArray(rule.workspaceIds) ? rule.workspaceIds : null;
  const firms = rule.connectionIds ?? [];
  switch (change.kind) {
    case 'stop':
      return 'remove';
    case 'addTeam': {
      const { teamId } = change;
      if (rule.mode === 'never') {
        // Leaving "never" starts afresh: the new team replaces any earlier list, and firms still
        // listed are cleared, so that the new mode doesn't bring them back along with it.
        return { workspaceIds: [teamId], mode: 'ask', ...(firms.length > 0 && { connectionIds: [] }) };
      }
      return admitsTeam(rule, teamId) ? null : { workspaceIds: [...(teams ?? []), teamId] };
    }
    case 'removeTeam': {
      // A rule without a list is spelled out first: taking b from a, b and c stores a and c.
      // Taking the last team leaves an empty list, not "remove".
      const listed = teams ?? change.allTeams;
      if (!listed.includes(change.teamId)) return null;
      return { workspaceIds: listed.filter((id) => id !== change.teamId) };
    }
    case 'who': {
      const { audience, workspaceIds, connectionIds } = change;
      // A list that isn't given stays out of the patch, while an empty one counts as given and
      // goes in.
      return {
        audience,
        ...(workspaceIds && { workspaceIds: [...workspaceIds] }),
        ...(connectionIds && { connectionIds: [...connectionIds] }),
      };
    }
    case 'teams':
      return { workspaceIds: [...change.workspaceIds] };
    case 'grant': {
      const now = grantedTeams(rule);
      const others = now.filter((id) => id !== change.teamId);
      // A team already granted keeps its place, since the comparison below depends on order.
      const wanted = !change.on ? others : now.includes(change.teamId) ? now : [...now, change.teamId];
      const next = wanted.filter((id) => teams?.includes(id));
      const stored = rule.autoTeams ?? [];
      // Compared with the stored list, not the grants in force, so a leftover id is dropped even
      // when the switch stays as it was.
      return isSameList(next, stored) ? null : { autoTeams: next };
    }
    case 'firm': {
      const { connectionId, on } = change;
      // Already as wanted; this also keeps an id from being added twice.
      if (firms.includes(connectionId) === on) return null;
      return { connectionIds: on ? [...firms, connectionId] : firms.filter((id) => id !== connectionId) };
    }
    default:
      return null;
  }
}

function isSameList(a: readonly string[], b: readonly string[]): boolean {
  return a.length === b.length && a.every((id, at) => id === b[at]);
}
