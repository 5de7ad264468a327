// What people use of the product in a range.
import type { ProductUsage, UsedThing } from '#shared/service/admin/analytics/product-usage.ts';
import type { Session } from '../../history/product-events.ts';
import { inRange, median, peopleOf } from '../measures/counted.ts';
import { generationsSince } from '../measures/generations.ts';
import type { Question } from '../measures/question.ts';
import { signUpsSince } from '../measures/sign-ups.ts';
import { WEEK_MS } from '../measures/weeks.ts';

/**
 * Counts the sessions of a range by feature and by surface, and adds three medians of time. The
 * sessions in range feed the counts, and those already ended feed the medians of visit and editing
 * time. The wait for the first page comes from sign-ups and generations instead, which are read
 * from a week before the range.
 */
export function productUsage(question: Question): ProductUsage {
  const { history, until, window } = question;
  const sessions = inRange(question, history.sessions);
  // A session still going at the end of the range has no final length yet. It counts as a visit
  // but stays out of the medians.
  const ended = sessions.filter(({ endedAt }) => endedAt <= until);
  return {
    window,
    people: peopleOf(sessions).size,
    visits: sessions.length,
    features: usedThings(sessions, ({ features }) => features),
    surfaces: usedThings(sessions, ({ surface }) => [surface]),
    medians: {
      visitMs: median(ended.map(({ at, endedAt }) => endedAt - at)),
      editMs: median(ended.flatMap(({ editedMs }) => (editedMs > 0 ? editedMs : []))),
      toFirstPageMs: median(waitsForFirst(question)),
    },
  };
}

function usedThings(
  sessions: readonly Session[],
  thingsOf: (session: Session) => readonly string[],
): UsedThing[] {
  // A session is filed under each thing it names, so the visits of all things together can exceed
  // the number of sessions.
  const used = new Map<string, Session[]>();
  for (const session of sessions)
    for (const thing of thingsOf(session)) {
      const known = used.get(thing);
      if (known) known.push(session);
      else used.set(thing, [session]);
    }
  return [...used]
    .map(([key, those]) => ({ key, people: peopleOf(those).size, visits: those.length }))
    .sort((a, b) => b.people - a.people || b.visits - a.visits);
}

/**
 * From signing up until something was made, for those who have come to that in their first week. Judged are accounts whose week has
 * ended in the range: of younger ones, only the quick would count.
 */
function waitsForFirst(question: Question): number[] {
  // An account whose week ends just as the range begins signed up a week earlier, so both lists
  // start there.
  const { since, until } = question;
  const first = new Map<string, number>();
  for (const { person, status, endedAt } of generationsSince(question, since - WEEK_MS))
    if (status === 'COMPLETED' && endedAt <= until)
      first.set(person, Math.min(endedAt, first.get(person) ?? endedAt));
  return signUpsSince(question, since - WEEK_MS).flatMap(({ person, at }) => {
    const made = first.get(person ?? '');
    // With an account 8 days old, a first page after 90 hours counts; one after 170 hours is past
    // the 168 of the week.
    const isJudged = at + WEEK_MS <= until && made !== undefined && made <= at + WEEK_MS;
    // What was finished before signing up counts as no wait, not as a negative one.
    return isJudged ? Math.max(0, made - at) : [];
  });
}
