// To whom a found file can be sent: everybody of the person's teams, once each, those of lately first.
import type { Connection } from '#shared/teammate/records/connections.ts';
import type { TeammatePerson, TeammateWorkspaceView } from '#shared/teammate/records/people.ts';
import { toBcp47 } from '../../../core/words/locales.ts';
import { shortName } from '../people/short-name.ts';

export interface PickerPerson {
  userId: string;
  displayName: string;
  /** In running text. */
  called: string;
  avatarUrl: string | null;
  /** They have a device that takes files. */
  canReceive: boolean;
  /** Only in a browser. */
  browserOnly: boolean;
  /** Reached through a firm. */
  connectionId?: string;
  /** Names, in the order of `teamIds`. */
  teams: string[];
  teamIds: string[];
  /** The team through which the file goes. */
  workspaceId: string;
}

export interface PickerData {
  recent: PickerPerson[];
  people: PickerPerson[];
  teams: { id: string; name: string }[];
  /** The firms and clients with whom the person is connected. */
  firms: { firmName: string; person: PickerPerson }[];
}

/** Somebody with whom the person has had to do. */
export interface RecentPerson {
  userId: string;
  at: number;
  /**
   * May be missing; the person then keeps the first team they were found in.
   */
  workspaceId?: string;
}

export interface PickerFacts {
  meId: string | null;
  workspaces: readonly Pick<TeammateWorkspaceView, 'id' | 'name'>[];
  byTeam: Readonly<Record<string, readonly TeammatePerson[]>>;
  recent: readonly RecentPerson[];
  connections?: readonly Connection[];
}

const MOST_RECENT = 6;

/**
 * Gathers the teammates by id, settles each one's team, adds the connected firms, and gives out
 * short names last. The people are new objects, so changing them here leaves the given facts as
 * they were.
 */
export function buildPicker(facts: PickerFacts, locale: string): PickerData {
  const { meId, workspaces, byTeam, recent, connections = [] } = facts;
  const people = new Map<string, PickerPerson>();
  for (const { id, name } of workspaces) {
    for (const { userId, displayName, avatarUrl, isMe, devices } of byTeam[id] ?? []) {
      // Leaves out the person themselves, by the mark on the record or by id; `meId` may be null.
      if (isMe || userId === meId) continue;
      const known = people.get(userId);
      if (known) {
        // Both lists grow together, because `teamOf` reads a name by the index of its id. Name,
        // picture and devices stay those of the first team.
        known.teams.push(name);
        known.teamIds.push(id);
        continue;
      }
      people.set(userId, {
        userId,
        displayName,
        called: displayName,
        avatarUrl,
        ...reachOf(devices),
        teams: [name],
        teamIds: [id],
        workspaceId: id,
      });
    }
  }
  // A sorted copy, so the caller's list keeps its order.
  const newest = recent.toSorted((a, b) => b.at - a.at);
  for (const person of people.values()) {
    // Only the newest entry counts. If it names no team, or one they no longer share, the first
    // shared team stays and older entries aren't looked at.
    const last = newest.find(({ userId }) => userId === person.userId)?.workspaceId;
    if (last && person.teamIds.includes(last)) person.workspaceId = last;
  }
  const byName = new Intl.Collator(toBcp47(locale));
  // Somebody who is already a teammate isn't listed a second time through a firm.
  const firms = connections
    .flatMap((connection) => connectedWith(connection))
    .filter(({ person }) => !people.has(person.userId));
  const all = [...people.values(), ...firms.map(({ person }) => person)];
  const names = all.map(({ displayName: name }) => ({ name }));
  // Has to wait until everybody is gathered, because how short a name can be depends on the
  // others.
  for (const person of all) person.called = shortName(person.displayName, names);
  // The set keeps each person's newest place. Those in no shared team drop out, and those who
  // can't receive are removed before the cut, so they take none of the six places.
  return {
    recent: [...new Set(newest.map(({ userId }) => userId))]
      .flatMap((userId) => people.get(userId) ?? [])
      .filter(({ canReceive }) => canReceive)
      .slice(0, MOST_RECENT),
    people: [...people.values()].sort((a, b) => byName.compare(a.displayName, b.displayName)),
    teams: workspaces.map(({ id, name }) => ({ id, name })),
    firms,
  };
}

/**
 * An empty list makes `flatMap` skip the connection: only active ones with a known person count.
 */
function connectedWith({ id, status, firm, person }: Connection): PickerData['firms'] {
  if (status !== 'ACTIVE' || !person) return [];
  const { userId, displayName, avatarUrl, devices } = person;
  const reach = {
    connectionId: id,
    teams: [firm.name],
    teamIds: [firm.workspaceId],
    workspaceId: firm.workspaceId,
  };
  return [
    {
      firmName: firm.name,
      person: { userId, displayName, called: displayName, avatarUrl, ...reachOf(devices), ...reach },
    },
  ];
}

function reachOf(devices: TeammatePerson['devices']): Pick<PickerPerson, 'canReceive' | 'browserOnly'> {
  // `every` is true for an empty list, so without this check somebody with no device would pass as
  // browser only.
  const canReceive = devices.length > 0;
  return { canReceive, browserOnly: canReceive && devices.every(({ platform }) => platform === 'web') };
}

/** Through the next of the teams that both are in. */
export function throughNextTeam(person: PickerPerson): PickerPerson {
  const { teamIds, workspaceId } = person;
  // Goes round: with teams a and b, b has index 1, and 2 % 2 leads back to a. An unknown team
  // starts at the first, and a single team stays as it is.
  return { ...person, workspaceId: teamIds[(teamIds.indexOf(workspaceId) + 1) % teamIds.length]! };
}

export function teamOf({ teams, teamIds, workspaceId }: PickerPerson): string {
  // An unknown team falls back to the first name, and a person without teams gives an empty text.
  return teams[Math.max(0, teamIds.indexOf(workspaceId))] ?? '';
}
