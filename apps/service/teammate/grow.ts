// Finding out which of one's contacts are here. Numbers come as digests, and only those are found who want to be.
import parsePhoneNumber from 'libphonenumber-js/min';
import { GROW_BATCH, type GrowSettings } from '#shared/teammate/records/invites.ts';
import type { GrowRoutes } from '#shared/teammate/routes.ts';
import type { Person } from '../accounts/people.ts';
import { type RoutesFor, signedIn } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { digestOf } from './digest-of.ts';
import type { TeammateWorld } from './teammate-area.ts';

/** Nobody has more contacts, but somebody may want to try out all numbers. */
const BATCHES_EACH_HOUR = 40;
const HOUR_MS = 3600_000;

/**
 * The handlers share two pieces of state. `findable` goes through the store, while `asked` lives
 * only in this closure, so the hourly counts start from nothing whenever the routes are built
 * again.
 */
export function growRoutes({ store, people }: TeammateWorld): RoutesFor<GrowRoutes> {
  const findable = store.list<Partial<Record<string, boolean>>>('findable', {
    ben: true,
    chiara: true,
    dana: true,
  });
  const asked = new Map<string, number[]>();

  // The number itself stays out of the answer: '+447700900102' gives only the hint '•• 02' and the
  // cc '44'. Somebody without an entry in `findable` counts as not findable, since only a plain
  // `true` will do.
  const settingsOf = ({ id, phoneNumber }: Person): GrowSettings => ({
    findable: findable.value[id] === true,
    hasNumber: phoneNumber !== undefined,
    numberHint: phoneNumber ? `•• ${phoneNumber.slice(-2)}` : null,
    cc: phoneNumber ? (parsePhoneNumber(phoneNumber)?.countryCallingCode ?? null) : null,
  });

  // Asking is also counting: each call notes its own time, even one that is refused, and drops
  // those older than an hour. With 40 earlier calls in the last hour the next is refused.
  function isTooOften({ id }: Person): boolean {
    const lately = (asked.get(id) ?? []).filter((at) => at > Date.now() - HOUR_MS);
    asked.set(id, [...lately, Date.now()]);
    return lately.length >= BATCHES_EACH_HOUR;
  }

  return {
    'GET /teammate/grow/find': signedIn(({ person }) => settingsOf(person)),
    'PUT /teammate/grow/find': signedIn(async ({ person, json }) => {
      // Anything but a plain `true`, such as 1 or 'true' or a missing field, switches finding off.
      findable.value[person.id] = (await json()).findable === true;
      findable.keep();
      return settingsOf(person);
    }),
    'POST /teammate/grow/match': signedIn(async ({ person, json }) => {
      // Anybody can be as many guests as they like, and try out all numbers.
      if (person.isGuest) return refusal(403, 'Make an account first', 'NotAllowed');
      const { hashes } = await json();
      // This comes before the count, so a batch of the wrong shape uses up no turn. The size has
      // to be capped because the hourly limit counts batches and not numbers.
      if (!Array.isArray(hashes) || hashes.length > GROW_BATCH) return refusal(400, 'Too many at once');
      if (isTooOften(person)) return refusal(429, 'Try again in an hour', 'RateLimited');
      const wanted = new Set(hashes);
      // The search runs over the people here and not over the digests, so a match gives back a
      // digest that the caller already sent, with a name. The caller is left out of their own
      // matches.
      const matches = people.all.flatMap(({ id, displayName, phoneNumber }) => {
        if (!phoneNumber || findable.value[id] !== true || id === person.id) return [];
        const h = digestOf(phoneNumber);
        return wanted.has(h) ? [{ h, name: displayName }] : [];
      });
      return { matches };
    }),
    'GET /teammate/grow/joined': signedIn(({ person }) => ({
      joined: store.invites.value
        .filter(({ by }) => by === person.id)
        .flatMap(({ workspaceId, usedBy }) =>
          usedBy.flatMap(({ id, at }) => {
            // Uses by people who can no longer be found are left out.
            const friend = people.find('id', id);
            return friend ? [{ userId: id, displayName: friend.displayName, workspaceId, joinedAt: at }] : [];
          }),
        ),
    })),
  };
}
