// Which of the person's shared folders reach a team, a person or an ask. A folder's rule may say nothing of it: another one,
// for the same folder, then governs it.
import type { Audience, FolderRule } from '#shared/teammate/records/folder-rule.ts';
import type { TeammatePerson } from '#shared/teammate/records/people.ts';
import { admitsAsker, ruleForPath } from '#shared/teammate/rules/decide.ts';
import {
  admitsTeam,
  connectionAllows,
  isLegacyRule,
  isShared,
  selfAskAllows,
} from '#shared/teammate/rules/rule-tests.ts';

export type Who = 'everyone' | { people: string[] };

export interface ReachRow {
  folder: FolderRule;
  /** Who of the team may ask. */
  who: Who;
  mode: FolderRule['mode'];
}

export interface TeamReach {
  shared: ReachRow[];
  /** Of the older form, which names no teams: every team may ask. */
  legacy: ReachRow[];
  /** The rules that don't reach the team. */
  other: FolderRule[];
}

type Rules = readonly FolderRule[];

export function teamReach(rules: Rules, teamId: string | null): TeamReach {
  const reach: TeamReach = { shared: [], legacy: [], other: [] };
  for (const folder of governing(rules)) {
    if (!teamId || !admitsTeam(folder, teamId)) {
      reach.other.push(folder);
      continue;
    }
    const row = { folder, who: whoOf(folder), mode: folder.mode };
    (isLegacyRule(folder) ? reach.legacy : reach.shared).push(row);
  }
  return reach;
}

/** The rows that the team can ask. */
export function reachable({ shared, legacy }: TeamReach): ReachRow[] {
  return [...shared, ...legacy];
}

/** How many folders each team can ask. */
export function teamSummary(rules: Rules, teamIds: readonly string[]): Readonly<Record<string, number>> {
  return Object.fromEntries(teamIds.map((id) => [id, reachable(teamReach(rules, id)).length]));
}

/** The folders that other teams can ask, and this one can't. */
export function sharedElsewhere(rules: Rules, teamId: string): FolderRule[] {
  return teamReach(rules, teamId).other.filter((rule) => isShared(rule) && rule.workspaceIds!.length > 0);
}

/** The folders that this person may ask. */
export function canAsk(rules: Rules, asker: { userId: string; workspaceId: string | undefined }): FolderRule[] {
  const { userId: requesterId, workspaceId } = asker;
  return governing(rules).filter((rule) => admitsAsker(rule, { requesterId, workspaceId }));
}

export interface AskReach {
  scope: 'self' | 'person' | 'team';
  /** Of the firm through which it came. */
  connectionId?: string | null;
  requesterId: string;
  workspaceId: string;
}

/** The folders whose files may answer an ask. */
export function foldersForAsk(
  rules: Rules | null | undefined,
  { scope, connectionId, requesterId, workspaceId }: AskReach,
): FolderRule[] {
  if (!Array.isArray(rules)) return [];
  if (scope === 'self') return governing(rules).filter(selfAskAllows);
  if (connectionId) return governing(rules).filter((rule) => connectionAllows(rule, connectionId));
  return canAsk(rules, { userId: requesterId, workspaceId });
}

/** Those whom a rule names, and who have left all of its teams. Nobody, as long as a team's members aren't known. */
export function strandedPeople(
  rule: FolderRule | null | undefined,
  members: Readonly<Record<string, readonly Pick<TeammatePerson, 'userId'>[] | undefined>>,
): string[] {
  if (!rule || !isShared(rule) || rule.audience === 'team') return [];
  const named = peopleOf(rule.audience);
  const teams = rule.workspaceIds ?? Object.keys(members);
  const lists = teams.map((id) => members[id]);
  if (lists.includes(undefined)) return [];
  const there = new Set(lists.flatMap((list) => list!.map(({ userId }) => userId)));
  return named.filter((userId) => !there.has(userId));
}

export function whoOf({ audience }: Pick<FolderRule, 'audience'>): Who {
  return audience === 'team' ? 'everyone' : { people: peopleOf(audience) };
}

function peopleOf(audience: Audience): string[] {
  const { people } = Object(audience) as { people?: string[] };
  return Array.isArray(people) ? [...people] : [];
}

function governing(rules: Rules): FolderRule[] {
  return rules.filter((rule) => ruleForPath(rules, rule.path) === rule);
}
