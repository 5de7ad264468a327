// Who may ask for a folder, once the person has chosen for one team. The folder's other teams stay as they are.
import type { Audience, FolderRule } from '#shared/teammate/records/folder-rule.ts';

/** "some": the people who are ticked. */
export type WhoChoice = 'everyone' | 'some' | 'nobody';

export interface WhoAtTeam {
  teamId: string;
  /** What "every team" stands for. */
  allTeams: readonly string[];
  /** Their user ids: who isn't among them keeps what they may. */
  members: readonly string[];
  choice: WhoChoice;
  picked: readonly string[];
}

export interface Reached {
  workspaceIds: string[];
  audience: Audience;
}

type Shared = Pick<FolderRule, 'audience' | 'workspaceIds'>;

/** On which team the sheet opens: the one on screen, as long as the folder is shared with it. */
export function whoSheetTeam(
  { workspaceIds }: Pick<FolderRule, 'workspaceIds'>,
  teamIds: readonly string[],
  onScreen: string | null,
): string | null {
  const shown = teamIds.find((id) => id === onScreen) ?? null;
  const first = shown ?? teamIds[0] ?? null;
  if (!workspaceIds || (shown && workspaceIds.includes(shown))) return first;
  return workspaceIds.find((id) => teamIds.includes(id)) ?? first;
}

/** With nobody left who has a name, the audience is the whole team. */
export function whoAtTeam(folder: Shared, { teamId, allTeams, members, choice, picked }: WhoAtTeam): Reached {
  const teams = [...(folder.workspaceIds ?? allTeams)];
  const named = namedIn(folder);
  if (choice === 'nobody') {
    return { workspaceIds: teams.filter((id) => id !== teamId), audience: audienceOf(named) };
  }
  const workspaceIds = teams.includes(teamId) ? teams : [...teams, teamId];
  if (choice === 'everyone') return { workspaceIds, audience: 'team' };
  const others = named.filter((id) => !members.includes(id));
  const chosen = picked.filter((id) => members.includes(id));
  return { workspaceIds, audience: audienceOf([...new Set([...others, ...chosen])]) };
}

/** The people with a name who may ask; none where everybody may. */
export function namedIn({ audience }: Pick<FolderRule, 'audience'>): string[] {
  return audience === 'team' ? [] : [...audience.people];
}

function audienceOf(people: string[]): Audience {
  return people.length > 0 ? { people } : 'team';
}
