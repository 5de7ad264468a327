// What each kind of advertising brings, from a visit to somebody who has found out what the program is for.
import type { AdAttribution, AdSource } from '#shared/service/admin/analytics/ad-attribution.ts';
import { DAY_MS } from '../../history/event-days.ts';
import type { SignInAttempt } from '../../history/product-events.ts';
import { activationOf } from '../measures/activation.ts';
import { landingsIn } from '../measures/landings.ts';
import type { Question } from '../measures/question.ts';
import { signUpsIn, signUpsSince } from '../measures/sign-ups.ts';
import { WEEK_MS } from '../measures/weeks.ts';

/** Where each ad runs. */
const NETWORKS = new Map<string, AdSource>([
  ['quiz-short', 'tiktok'],
  ['quiz-long', 'meta'],
  ['lesson', 'google'],
  ['find-photo', 'google'],
  ['find-desk', 'meta'],
  ['find-plain', 'microsoft'],
]);
/** Their visits aren't told apart from all others. */
const WITHOUT_VISITS: readonly AdSource[] = ['meta-organic', 'unattributed'];

export function adAttribution(question: Question): AdAttribution {
  const sourceOf = sourcesOfPeople(question);
  const bySource = (some: readonly SignInAttempt[]) => Map.groupBy(some, ({ person }) => sourceOf(person));
  const all = signUpsIn(question);
  // Of the newest nobody can say yet. Whoever has signed up in the week before the range had the end of their first one in it.
  const { judged, activated } = activationOf(question, signUpsSince(question, question.since - WEEK_MS));
  const [signUps, old, active] = [bySource(all), bySource(judged), bySource(activated)];
  const visits = Map.groupBy(landingsIn(question), ({ ad }) => networkOf(ad));
  const sources = [...new Set([...signUps.keys(), ...visits.keys(), ...old.keys()])];
  return {
    window: question.window,
    sources: sources
      .map((source) => {
        const came = visits.get(source) ?? [];
        const isPaid = !WITHOUT_VISITS.includes(source);
        const cents = came.reduce((sum, landing) => sum + landing.cents, 0);
        return {
          source,
          visits: isPaid ? came.length : null,
          signups: signUps.get(source)?.length ?? 0,
          activated: { eligible: old.get(source)?.length ?? 0, returned: active.get(source)?.length ?? 0 },
          costUsd: isPaid ? cents / 100 : null,
        };
      })
      .sort((a, b) => b.signups - a.signups),
  };
}

const networkOf = (ad: string | null): AdSource => NETWORKS.get(ad ?? '') ?? 'other';

/** What has brought an account: the ad by which they landed, or else what they say themselves. */
function sourcesOfPeople({ history, since }: Question): (person: string | null) => AdSource {
  const ads = new Map(history.landings(since - WEEK_MS - DAY_MS).map(({ person, ad }) => [person, ad]));
  const heardOf = new Map(history.people.map(({ id, source }) => [id, source]));
  return (person) => {
    if (person === null) return 'unattributed';
    if (ads.has(person)) return networkOf(ads.get(person)!);
    // Whoever follows what a friend has posted.
    return heardOf.get(person) === 'friend' ? 'meta-organic' : 'unattributed';
  };
}
