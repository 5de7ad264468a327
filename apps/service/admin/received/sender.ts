// Who has sent something that is counted. Of them the service keeps only the kind and the country.
import { randomBytes } from 'node:crypto';
import { join } from 'node:path';
import { type Person, staffRolesOf } from '../../accounts/people.ts';
import { type Call, everybody, type Routes, type World } from '../../serving/area.ts';
import { servicePage } from '../../serving/choice-page.ts';
import { oneForEach } from '../../serving/one-for-each.ts';
import { refusal } from '../../serving/refusal.ts';
import { readKept, writeKept } from '../../workspaces/kept-record.ts';
import type { HistoryPerson } from '../history/events.ts';
import { SAMPLE_COUNTRIES } from '../history/history-people.ts';
import type { Doer } from '../history/product-events.ts';

/** In a browser of our own team: what it sends isn't counted among the others. */
const TEAM_COOKIE = '__Host-lx_team';
const FOR_A_YEAR = 'Path=/; Secure; HttpOnly; SameSite=Lax; Max-Age=31536000';

export function senderOf({ person, request }: Pick<Call, 'person' | 'request'>): Doer {
  const isMarked = (request.headers.get('Cookie') ?? '').split(/; */).includes(`${TEAM_COOKIE}=1`);
  const by = person ? kindOf(person) : 'guest';
  return {
    person: null,
    by: isMarked && by !== 'admin' ? 'dogfood' : by,
    country: person && countryOf(person),
  };
}

/** Null when they haven't said. */
export function countryOf({ id, countryCode }: Person): string | null {
  return SAMPLE_COUNTRIES[id] ?? countryCode ?? null;
}

export function kindOf(person: Person): HistoryPerson['kind'] {
  const { isAdmin, isSupport } = staffRolesOf(person);
  return isAdmin || isSupport ? 'admin' : person.isGuest ? 'guest' : 'user';
}

/** Below the service's origin. Whoever opens it marks their browser as one of the team's. */
export const markPathOf = oneForEach((world: World): string => {
  const path = join(world.options.folder, 'team-mark.json');
  const kept = readKept<{ key: string }>(path) ?? { key: randomBytes(16).toString('hex') };
  writeKept(path, kept, { mode: 0o600 });
  return `/api/v1/mark/${kept.key}`;
});

export function markRoutes(world: World): Routes {
  return {
    'GET /mark/:key': everybody((call) => {
      if (!markPathOf(world).endsWith(`/${call.param('key')}`)) return refusal(404, 'Not Found');
      const page = servicePage(
        'This browser is one of ours',
        '<p>What is done in it counts as the team’s from now on.</p>',
      );
      page.headers.append('Set-Cookie', `${TEAM_COOKIE}=1; ${FOR_A_YEAR}`);
      return page;
    }),
  };
}
