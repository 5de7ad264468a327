// Who visits the program, with what, and by which version of it.
import type { VisitorStats } from '#shared/service/admin/analytics/visitors.ts';
import { SERVICE_VERSION } from '../../../platform/service-version.ts';
import type { Session } from '../../history/product-events.ts';
import { actionRows } from '../measures/actions.ts';
import { byDay, inRange, tally } from '../measures/counted.ts';
import type { Question } from '../measures/question.ts';

/**
 * The visitors' sessions are picked once, and the days, versions and breakdowns are all counted
 * from that one list. The actions are counted separately, by `actionRows` from the question
 * itself.
 */
export function visitorStats(question: Question): VisitorStats {
  const { history, window } = question;
  const sessions = inRange(question, history.sessions, question.isVisitor);
  // A version without a release in the history is shown by its bare number. Since the name is what
  // `tally` counts by, versions that share a name share a row.
  const names = new Map(history.releases.map(({ version, name }) => [version, name]));
  const by = (keyOf: (session: Session) => string): { label: string; count: number }[] =>
    tally(sessions, keyOf).map(([label, count]) => ({ label, count }));
  return {
    window,
    sessions: byDay(question, sessions).flatMap(({ day, events }) => {
      const guests = events.filter(({ by }) => by === 'guest').length;
      // Each day gives two rows, even where one is 0. Whoever isn't a guest counts as registered:
      // 10 sessions with 4 guests give 4 and 6.
      return [
        { day, userType: 'guest', count: guests },
        { day, userType: 'registered', count: events.length - guests },
      ];
    }),
    actions: actionRows(question),
    versions: by(({ version }) => names.get(version) ?? version).map(({ label, count }) => ({
      version: label,
      sessions: count,
    })),
    deployedVersion: SERVICE_VERSION,
    breakdowns: {
      browser: by(({ browser }) => browser),
      os: by(({ os }) => os),
      device: by(({ device }) => device),
      language: by(({ language }) => language),
      referrer: by(({ referrer }) => referrer),
    },
  };
}
