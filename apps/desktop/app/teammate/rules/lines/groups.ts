// What the sheet lists, in the order in which it does: first each person with what they get, then each team.
import { toBcp47 } from '../../../core/words/locales.ts';
import type { SwitchedTeam } from '../../summon/folders/sharing/team-switch.ts';
import type { StandingRule } from '../client/types.ts';
import type { RuleContext } from '../reading/rule-draft.ts';

export interface GrantNames {
  /** By user id; undefined for somebody who isn't known here. */
  person(userId: string): string | undefined;
  team(workspaceId: string): string | undefined;
}

export interface GrantGroup {
  /** "p:" and the person's id, or "t:" and the team's. */
  key: string;
  kind: 'person' | 'team';
  id: string;
  name: string;
  /** The newest first. */
  grants: StandingRule[];
}

export function grantNames(
  { people = [] }: Pick<RuleContext, 'people'>,
  teams: readonly Pick<SwitchedTeam, 'id' | 'name'>[],
): GrantNames {
  const persons = new Map(people.map(({ id, name }) => [id, name]));
  const known = new Map(teams.map(({ id, name }) => [id, name]));
  return { person: (id) => persons.get(id), team: (id) => known.get(id) };
}

/** `includeOff`: the ids of those that were stopped a moment ago. */
export function groupGrants(
  rules: readonly StandingRule[],
  names: GrantNames,
  locale: string,
  { includeOff = [] }: { includeOff?: readonly string[] } = {},
): GrantGroup[] {
  const groups = new Map<string, GrantGroup>();
  for (const rule of rules) {
    const { grant, id, on } = rule;
    if (!grant || !(on || includeOff.includes(id))) continue;
    const { to } = grant;
    const group: GrantGroup =
      to.kind === 'person'
        ? {
            key: `p:${to.userId}`,
            kind: 'person',
            id: to.userId,
            name: names.person(to.userId) ?? grant.toName ?? '',
            grants: [],
          }
        : {
            key: `t:${to.workspaceId}`,
            kind: 'team',
            id: to.workspaceId,
            name: names.team(to.workspaceId) ?? '',
            grants: [],
          };
    if (!groups.has(group.key)) groups.set(group.key, group);
    groups.get(group.key)!.grants.push(rule);
  }
  for (const { grants } of groups.values()) grants.sort((a, b) => b.createdAt - a.createdAt);
  const byName = new Intl.Collator(toBcp47(locale));
  return [...groups.values()].sort((a, b) => a.kind.localeCompare(b.kind) || byName.compare(a.name, b.name));
}

/** How many things go without asking. A folder's switch is told of twice, as a rule and by the folder. */
export function withoutAskingCount(rules: readonly StandingRule[], folderSwitches = 0): number {
  const sending = rules.filter(({ on, effect }) => on && effect === 'auto');
  const own = sending.filter(({ grant, origin }) => grant || origin !== 'folder-switch');
  return own.length + Math.max(sending.length - own.length, folderSwitches);
}
