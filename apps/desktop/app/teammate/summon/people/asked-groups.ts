// Who is asked together, and whose faces stand first.
import type { AskedGroup } from '../session/asked-store.ts';
import type { DirectoryPerson, PeopleDirectory } from './directory.ts';

const GROUPS_MAX = 20;

/** One person alone is no group. The group that was asked last comes first. */
export function noteAsked(groups: readonly AskedGroup[], asked: readonly string[], now: number): AskedGroup[] {
  const ids = [...new Set(asked)].sort();
  if (ids.length < 2) return [...groups];
  const isThis = (group: AskedGroup) => group.ids.join() === ids.join();
  const before = groups.find(isThis)?.count ?? 0;
  return [{ ids, count: before + 1, last: now }, ...groups.filter((group) => !isThis(group))]
    .sort((a, b) => b.last - a.last)
    .slice(0, GROUPS_MAX);
}

/** Those who were asked lately, then those who are there, then the others by name. */
export function recentFaces(
  directory: PeopleDirectory,
  recent: readonly string[],
  limit = 6,
): DirectoryPerson[] {
  const asked = [...new Set(recent)].flatMap(
    (id) => directory.people.find(({ userId }) => userId === id) ?? [],
  );
  const others = directory.people
    .filter((person) => !asked.includes(person))
    .sort((a, b) => Number(b.online) - Number(a.online) || a.name.localeCompare(b.name));
  return [...asked, ...others].slice(0, limit);
}
