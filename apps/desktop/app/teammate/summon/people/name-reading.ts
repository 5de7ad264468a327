// Names that are typed after "@", and whom they mean. A name that several people bear means nobody: anybody can call
// themselves Ben.
import { fold } from '#shared/text/fold.ts';
import { firstOf } from '../../thread/people/names.ts';
import type { AskDestination } from './destination.ts';
import type { DirectoryPerson, DirectoryTeam, PeopleDirectory } from './directory.ts';

export type ResolvedName = { person: DirectoryPerson } | { team: DirectoryTeam };

const EVERYONE: ReadonlySet<string> = new Set(
  'everyone everybody all team theteam wholeteam thewholeteam moinguoi tatca canhom cateam ca'.split(' '),
);
/** What brings up the whole team first. */
const EVERYONE_OFFERED = ['everyone', 'team', 'all'];
const NAME_WORDS = 3;

/** The team that is meant when everybody is: most of the chosen people are in it. Without any, the current one or the first. */
export function defaultTeam(directory: PeopleDirectory, { people }: AskDestination): DirectoryTeam | null {
  const { teams, current } = directory;
  const countIn = ({ workspaceId }: DirectoryTeam) =>
    people.filter(({ workspaceIds }) => workspaceIds.includes(workspaceId)).length;
  const most = Math.max(0, ...teams.map(countIn));
  if (most > 0) return teams.find((team) => countIn(team) === most)!;
  return teams.find(({ workspaceId }) => workspaceId === current) ?? teams[0] ?? null;
}

/** Null where the name is nobody's, or more than one person's. */
export function resolveToken(
  token: string,
  directory: PeopleDirectory,
  destination: AskDestination,
): ResolvedName | null {
  const key = keyOf(token);
  if (!key) return null;
  if (EVERYONE.has(key)) {
    const team = defaultTeam(directory, destination);
    return team && { team };
  }
  const { people, teams } = directory;
  const alone = <One>(found: readonly One[]): One | null => (found.length === 1 ? found[0]! : null);
  const person =
    alone(people.filter(({ name }) => keyOf(name) === key)) ??
    alone(people.filter(({ name }) => keyOf(firstOf(name)) === key));
  if (person) return { person };
  const team = alone(teams.filter(({ name }) => keyOf(name) === key));
  return team && { team };
}

/** What can be meant by the beginning of a name. */
export function suggest(
  partial: string,
  directory: PeopleDirectory,
  destination: AskDestination,
  limit = 5,
): ResolvedName[] {
  const typed = folded(partial);
  const begins = ({ name }: { name: string }) => ` ${folded(name)}`.includes(` ${typed}`);
  const whole = defaultTeam(directory, destination);
  const isWhole = EVERYONE_OFFERED.some((word) => word.startsWith(typed));
  const chosen = new Set(destination.people.map(({ userId }) => userId));
  return [
    ...(whole && isWhole ? [{ team: whole }] : []),
    ...directory.people.filter((one) => !chosen.has(one.userId) && begins(one)).map((person) => ({ person })),
    ...directory.teams.filter((one) => typed && one !== whole && begins(one)).map((team) => ({ team })),
  ].slice(0, limit);
}

/** Those who aren't chosen yet of several people with this first name. */
export function namesakes(
  first: string,
  { people }: PeopleDirectory,
  destination: AskDestination,
): ResolvedName[] {
  const same = people.filter(({ name }) => keyOf(firstOf(name)) === keyOf(first));
  const chosen = new Set(destination.people.map(({ userId }) => userId));
  return same.length > 1 ? same.filter(({ userId }) => !chosen.has(userId)).map((person) => ({ person })) : [];
}

/** The name with which the text after an "@" begins. One that may still go on counts only once typing is done. */
export function longestName(
  after: string,
  directory: PeopleDirectory,
  destination: AskDestination,
  isDone: boolean,
): { name: ResolvedName; length: number } | null {
  const words = [...after.matchAll(/\s*\S+/g)].slice(0, NAME_WORDS);
  for (let count = words.length; count > 0; count--) {
    const last = words[count - 1]!;
    const typed = after.slice(0, last.index + last[0].length).replace(/[,.:;!?]+$/, '');
    const rest = after.slice(typed.length);
    if (rest ? !/^[\s,]/.test(rest) : !isDone) continue;
    const name = resolveToken(typed, directory, destination);
    if (!name) continue;
    if ('person' in name || count > 1 || !EVERYONE.has(keyOf(typed))) return { name, length: typed.length };
  }
  return null;
}

/** Takes every name that is meant out of the text, and into the destination. */
export function absorb(
  text: string,
  destination: AskDestination,
  directory: PeopleDirectory,
  isDone: boolean,
): { text: string; dest: AskDestination } {
  let left = text;
  let dest = destination;
  for (let at = nameAt(left, 0); at >= 0; ) {
    const found = longestName(left.slice(at + 1), directory, dest, isDone);
    if (!found) {
      at = nameAt(left, at + 1);
      continue;
    }
    dest = withName(dest, found.name);
    const before = left.slice(0, at);
    const after = left.slice(at + 1 + found.length).replace(/^,?\s*/, '');
    left = before + after;
    at = nameAt(left, before.length);
  }
  return { text: left, dest };
}

/** People join those who are there; a team stands alone. */
export function withName(destination: AskDestination, name: ResolvedName): AskDestination {
  if ('team' in name) return { people: [], team: name.team };
  const { person } = name;
  const others = destination.team ? [] : destination.people.filter(({ userId }) => userId !== person.userId);
  return { people: [...others, person], team: null };
}

/** The "@" with which the next name begins, or -1. */
function nameAt(text: string, from: number): number {
  const sign = /(?<!\S)@(?=\S)/g;
  sign.lastIndex = from;
  return sign.exec(text)?.index ?? -1;
}

const folded = (text: string) => fold(text.normalize('NFC')).trim();
const keyOf = (name: string) => folded(name).replace(/[\s_.-]+/g, '');
