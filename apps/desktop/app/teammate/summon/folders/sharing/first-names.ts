import type { TeammatePerson } from '#shared/teammate/records/people.ts';
import { firstOf } from '../../../thread/people/names.ts';

/** Whoever isn't known any more is left out. */
export function firstNames(
  userIds: readonly string[],
  people: readonly Pick<TeammatePerson, 'userId' | 'displayName'>[],
): string[] {
  return userIds.flatMap((id) => {
    const name = people.find(({ userId }) => userId === id)?.displayName;
    return name ? firstOf(name) : [];
  });
}
