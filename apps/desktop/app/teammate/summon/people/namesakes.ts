// Two people of one name must be told apart wherever the person is asked who is meant.
import type { TeammatePerson } from '#shared/teammate/records/people.ts';
import { fold } from '#shared/text/fold.ts';

/** By their ids, those who share their whole name with others: a computer that none of the others has. */
export function computersOfNamesakes(
  people: readonly Pick<TeammatePerson, 'userId' | 'displayName' | 'devices'>[],
): ReadonlyMap<string, string> {
  const found = new Map<string, string>();
  for (const alike of Map.groupBy(people, ({ displayName }) => fold(displayName.trim())).values()) {
    for (const { userId, devices } of alike) {
      // Whoever is in several teams may be listed for each.
      const others = alike.filter((one) => one.userId !== userId);
      const taken = new Set(others.flatMap((one) => one.devices.map(({ name }) => name)));
      const own = others.length > 0 && devices.find(({ name }) => !taken.has(name));
      if (own) found.set(userId, own.name);
    }
  }
  return found;
}
