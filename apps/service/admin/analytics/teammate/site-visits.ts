// Who has looked at the teammate's pages, and which of these visits are our own, a test's or a program's.
import type { TeammateUsage } from '#shared/service/admin/analytics/teammate-usage.ts';
import type { Landing } from '../../history/product-events.ts';
import type { TeammateStart } from '../../history/teammate-events.ts';
import { countryOf, type Question, type Who } from '../measures/question.ts';
import { hasReached } from './newcomers.ts';

/** Before, nobody knew which visits were our own. */
const SORTED_SINCE = Date.UTC(2026, 9, 12);

type Visit = Who & Pick<Landing, 'at' | 'isBot' | 'sharesAddress'>;
type Hidden = 'team' | 'test' | 'bot';

/** With our team, this sheet also shows tests and programs: one sees what is left out otherwise. */
export function isSeen({ people, country, isVisitor }: Question, who: Who): boolean {
  return people === 'real' ? isVisitor(who) : country === null || countryOf(who) === country;
}

/** All of them, also those that don't count. Who has signed up on the page without an ad has been there, too. */
function allVisits({ history, since, until, country }: Question): Visit[] {
  const visits: Visit[] = [
    ...history.landings(since).filter(({ page }) => page === 'teammate'),
    ...history.teammateStarts(since).filter(({ campaign, surface }) => !campaign && surface !== 'app'),
  ];
  return visits.filter((visit) => visit.at < until && (country === null || countryOf(visit) === country));
}

function hiddenAs({ at, by, isBot }: Visit): Hidden | null {
  if (at < SORTED_SINCE) return null;
  if (isBot) return 'bot';
  return by === 'test' ? 'test' : by === 'admin' || by === 'dogfood' ? 'team' : null;
}

export function visitsIn(question: Question): Visit[] {
  const visits = allVisits(question);
  return question.people === 'real' ? visits.filter((visit) => hiddenAs(visit) === null) : visits;
}

/** Who has clicked a download button on the page. */
export function clicksIn(question: Question): TeammateStart[] {
  return allClicks(question).filter((start) => isSeen(question, start));
}

function allClicks({ history, since, until }: Question): TeammateStart[] {
  return history
    .teammateStarts(since)
    .filter((start) => start.surface !== 'app' && hasReached(start, 'downloaded', until));
}

/** What `real` leaves out and `everyone` shows. */
export function hiddenIn(question: Question): Omit<TeammateUsage['hidden'], 'markLink'> {
  const { history, since, country } = question;
  const visits = allVisits(question);
  const of = (reason: Hidden): number => visits.filter((visit) => hiddenAs(visit) === reason).length;
  const [team, test, bot] = [of('team'), of('test'), of('bot')];
  const shared = visits.filter(({ at, sharesAddress }) => sharesAddress && at >= SORTED_SINCE);
  const unsorted = visits.filter(({ at }) => at < SORTED_SINCE).length;
  const isHidden = (who: Who): boolean =>
    who.by !== 'user' && who.by !== 'guest' && (country === null || countryOf(who) === country);
  return {
    visits: {
      total: team + test + bot,
      team,
      test,
      bot,
      byAddress: shared.filter((visit) => hiddenAs(visit) === 'team').length,
    },
    accounts: { total: history.teammateStarts(since).filter(isHidden).length },
    downloads: { total: allClicks(question).filter(isHidden).length },
    // Each program asks once on a day on which it runs.
    updateChecks: { total: history.teammateDays(since).filter(isHidden).length },
    sharedKept: shared.filter((visit) => hiddenAs(visit) === null).length,
    unsorted,
    sortedSince: unsorted > 0 ? new Date(SORTED_SINCE).toISOString() : '',
  };
}
