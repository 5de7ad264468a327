// Which versions of the teammate's program are in use, and whether computers bring themselves up to date.
import type { TeammateUsage } from '#shared/service/admin/analytics/teammate-usage.ts';
import { DAY_MS } from '../../history/event-days.ts';
import type { TeammateStart } from '../../history/teammate-events.ts';
import type { Question } from '../measures/question.ts';
import { WEEK_MS } from '../measures/weeks.ts';
import { hasReached } from './newcomers.ts';
import { isSeen } from './site-visits.ts';

type Health = TeammateUsage['health'];

/** People who begin come back for some weeks at most. */
const BEGAN_MS = 90 * DAY_MS;

export function healthOf(question: Question): Health {
  const { history, until } = question;
  const lastUse = new Map(history.teammateDays(until - BEGAN_MS).map(({ person, at }) => [person, at]));
  const installs = history
    .teammateStarts(until - BEGAN_MS)
    .filter((start) => isSeen(question, start) && hasReached(start, 'installed', until));
  // One that brings itself up to date has the version of the day on which it last ran.
  const versionOf = ({ updates, version, person }: TeammateStart): string => {
    const seenAt = lastUse.get(person);
    const newer = updates && seenAt && history.releases.findLast(({ at }) => at <= seenAt);
    const known = newer || history.releases.find((release) => release.version === version);
    return known ? known.name : version;
  };
  const kinds = Map.groupBy(installs, (start) => `${versionOf(start)} ${start.platform} ${start.arch}`);
  const online = installs.filter(({ person }) => (lastUse.get(person) ?? 0) >= until - WEEK_MS);
  return {
    versions: [...kinds.values()]
      .map((those) => {
        const { platform, arch } = those[0]!;
        return { version: versionOf(those[0]!), platform, arch, installs: those.length };
      })
      .sort((a, b) => b.installs - a.installs),
    latestVersion: history.releases.at(-1)?.name ?? '',
    updates: {
      seen: online.length,
      cannot: online.filter(({ updates }) => updates === false).length,
      unknown: online.filter(({ updates }) => updates === null).length,
    },
  };
}
