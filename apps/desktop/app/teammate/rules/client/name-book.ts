// The names that people see, to the ids and paths that rules are kept by, and back.
import type { RuleContext } from '../reading/rule-draft.ts';

export interface NameBook {
  /** Undefined for somebody who isn't known here. */
  person(id: string): string | undefined;
  firm(id: string): string | undefined;
  /** The last part of a path that isn't known. */
  folderName(path: string): string;
  /** The name itself when no folder has it. */
  folderPath(name: string): string;
}

export function nameBook({ people = [], others = [], firms = [], folderPaths = [] }: RuleContext): NameBook {
  const persons = new Map([...others, ...people].map(({ id, name }) => [id, name]));
  const companies = new Map(firms.map(({ id, name }) => [id, name]));
  const names = new Map(folderPaths.map(({ path, name }) => [path, name]));
  // "taxes" may lie beside "Taxes".
  const exact = new Map(folderPaths.map(({ path, name }) => [name, path]));
  const paths = new Map(folderPaths.map(({ path, name }) => [name.toLowerCase(), path]));
  return {
    person: (id) => persons.get(id),
    firm: (id) => companies.get(id),
    folderName: (path) => names.get(path) ?? (path.split(/[\\/]/).findLast(Boolean) || path),
    folderPath: (name) => exact.get(name) ?? paths.get(name.toLowerCase()) ?? name,
  };
}

export interface StarterAudience {
  team: boolean;
  /** Anybody but the person. */
  others: boolean;
}

/** Whom the first rules would be about; null as long as nobody's names are known. */
export function starterAudience({ people, teams, firms, sharedTeams }: RuleContext): StarterAudience | null {
  if (!people && !teams && !firms) return null;
  const isShared = sharedTeams === undefined ? Boolean(teams?.length && people?.length) : sharedTeams > 0;
  return { team: isShared, others: isShared || Boolean(people?.length || firms?.length) };
}
