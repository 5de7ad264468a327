// To whom an ask goes: to people, to a team, or, with neither, to the person's own computers.
import type { DirectoryPerson, DirectoryTeam } from './directory.ts';

/** Either people or a team. */
export interface AskDestination {
  /** In the order in which they were chosen. */
  people: readonly DirectoryPerson[];
  team: DirectoryTeam | null;
}

export const MYSELF: AskDestination = { people: [], team: null };

export function isMyself({ people, team }: AskDestination): boolean {
  return !team && people.length === 0;
}
