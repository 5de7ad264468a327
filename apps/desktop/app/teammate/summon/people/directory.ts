// Everybody whom the person can ask, over all of their teams.
import type { TeammatePerson, TeammateWorkspaceView } from '#shared/teammate/records/people.ts';
import { shortName } from './short-name.ts';

export interface DirectoryPerson {
  userId: string;
  name: string;
  /** In running text. */
  called: string;
  avatarUrl: string | null;
  /** Of the teams that the person shares with me, in the order in which they were read. */
  workspaceIds: string[];
  /** In any of these teams. */
  online: boolean;
}

export interface DirectoryTeam {
  workspaceId: string;
  name: string;
  /** How many people are in it beside me. */
  others: number;
}

export interface PeopleDirectory {
  people: DirectoryPerson[];
  teams: DirectoryTeam[];
  /** The workspace in which the person is at the moment. */
  current?: string;
  /** As their teams know them, with their devices. */
  members?: readonly TeammatePerson[];
}

export const NOBODY: PeopleDirectory = { people: [], teams: [] };

export type TeamRecord = Pick<TeammateWorkspaceView, 'id' | 'name' | 'kind'> & {
  people: readonly Pick<TeammatePerson, 'userId' | 'displayName' | 'avatarUrl' | 'online' | 'isMe'>[];
};

/** Personal spaces and teams in which I am alone aren't listed. */
export function buildDirectory(teams: readonly TeamRecord[]): PeopleDirectory {
  const people = new Map<string, DirectoryPerson>();
  const listed: DirectoryTeam[] = [];
  for (const { id: workspaceId, name, kind, people: members } of teams) {
    const others = members.filter(({ isMe }) => !isMe);
    if (kind === 'PERSONAL' || others.length === 0) continue;
    listed.push({ workspaceId, name, others: others.length });
    for (const { userId, displayName, avatarUrl, online } of others) {
      const known = people.get(userId);
      if (known) {
        known.workspaceIds.push(workspaceId);
        known.online ||= online;
      } else {
        const facts = { userId, name: displayName, avatarUrl, online };
        people.set(userId, { ...facts, called: displayName, workspaceIds: [workspaceId] });
      }
    }
  }
  const all = [...people.values()];
  for (const person of all) person.called = shortName(person.name, all);
  return { people: all, teams: listed };
}
