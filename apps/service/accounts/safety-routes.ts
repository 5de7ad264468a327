// Whom each reader has blocked, and whether they have said that they are an adult. It is forgotten when the service ends.
import type { ReaderSafety, SafetyRoutes } from '#shared/service/account.ts';
import { type RoutesFor, signedIn, type World } from '../serving/area.ts';
import { oneForEach } from '../serving/one-for-each.ts';
import { refusal } from '../serving/refusal.ts';

const ID_MAX = 100;

/** By the reader's id, the ids of those whom they have blocked. */
export const blockedOf = oneForEach((_world: World) => new Map<string, ReadonlySet<string>>());

export function safetyRoutes(world: World): RoutesFor<SafetyRoutes> {
  const blocked = blockedOf(world);
  const adults = new Set<string>();
  const stateOf = (id: string): ReaderSafety => ({
    blockedUserIds: [...(blocked.get(id) ?? [])],
    matureConfirmed: adults.has(id),
  });

  return {
    'GET /safety/me': signedIn(({ person }) => stateOf(person.id)),
    'POST /safety/age-confirm': signedIn(({ person }) => {
      adults.add(person.id);
      return stateOf(person.id);
    }),
    'POST /safety/block': signedIn(async ({ person: { id }, json }) => {
      const { userId } = await json();
      if (typeof userId !== 'string' || userId.length > ID_MAX || userId === id)
        return refusal(400, 'Name somebody else to block');
      blocked.set(id, new Set(blocked.get(id)).add(userId));
      return stateOf(id);
    }),
  };
}
