// Of those who have signed up, how many are there again so many days later.
import type { RetentionCurves } from '#shared/service/admin/analytics/retention.ts';
import { DAY_MS } from '../../history/event-days.ts';
import type { Question } from '../measures/question.ts';
import { cameBack, daysThere } from '../measures/returns.ts';
import { newcomersSince } from '../measures/sign-ups.ts';

/**
 * Works out, for each of `DAYS`, the share of newcomers who were there on exactly that day after
 * signing up. The last entry must stay the largest, because it decides how far back newcomers and
 * their days are read.
 */
const DAYS = [0, 1, 2, 3, 7, 14, 21, 30];

export function retentionCurves(question: Question): RetentionCurves {
  const first = question.since - (DAYS.at(-1)! + 1) * DAY_MS;
  const newcomers = newcomersSince(question, first);
  const there = daysThere(question, first);
  const overall = DAYS.map((day) => {
    // The span starts and ends on the same day, so coming back earlier or later doesn't count.
    // With nobody eligible the share is null.
    const { eligible, returned } = cameBack(question, newcomers, there, [day, day]);
    const retentionPct = eligible > 0 ? (returned / eligible) * 100 : null;
    return { day, retentionPct, retained: returned, eligible };
  });
  return { window: question.window, overall };
}
