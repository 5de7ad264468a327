// Who is in a team, in which order, and what is new about them since it was read last.
import type { Team, TeamComputer, TeamPerson } from '#shared/teammate/records/teams.ts';

type People = readonly TeamPerson[];

/** Oneself first, then those who are online, then by name. */
export function sortPeople(people: People): TeamPerson[] {
  return [...people].sort(
    (a, b) =>
      Number(b.isMe) - Number(a.isMe) ||
      Number(isOnline(b)) - Number(isOnline(a)) ||
      a.displayName.localeCompare(b.displayName) ||
      a.userId.localeCompare(b.userId),
  );
}

/** Nobody is new in a team that is read for the first time. */
export function arrivals(seen: ReadonlySet<string> | undefined, people: People): string[] {
  return seen ? people.map(({ userId }) => userId).filter((id) => !seen.has(id)) : [];
}

/** The computers that were off, or not there, when the team was read last. */
export function cameOnline(before: ReadonlyMap<string, boolean> | undefined, people: People): TeamComputer[] {
  return before ? computersOf(people).filter(({ id, online }) => online && !before.get(id)) : [];
}

export function onlineMap(people: People): ReadonlyMap<string, boolean> {
  return new Map(computersOf(people).map(({ id, online }) => [id, online]));
}

/** How many people are in a team, and how many of them can answer now. */
export function summary(team: Team | null, people: People | undefined): { people: number; on: number } {
  return {
    people: people?.length ?? team?.memberCount ?? 0,
    on: people?.filter(isOnline).length ?? 0,
  };
}

export function isOnline({ computers }: TeamPerson): boolean {
  return computers.some(({ online }) => online);
}

function computersOf(people: People): TeamComputer[] {
  return people.flatMap(({ computers }) => computers);
}
