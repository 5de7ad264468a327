import type { TeammatePerson } from '#shared/teammate/records/people.ts';
import { shortName } from '../../people/short-name.ts';

/** As they are called in running text. Whoever isn't known any more is left out. */
export function firstNames(
  userIds: readonly string[],
  people: readonly Pick<TeammatePerson, 'userId' | 'displayName'>[],
): string[] {
  const known = people.map(({ displayName: name }) => ({ name }));
  return userIds.flatMap((id) => {
    const name = people.find(({ userId }) => userId === id)?.displayName;
    return name ? shortName(name, known) : [];
  });
}
