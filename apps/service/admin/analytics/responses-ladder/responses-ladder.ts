// How far the answers come that published pages collect: they are looked at, summed up, and something is done about them.
import type { ResponsesLadder } from '#shared/service/admin/analytics/responses-ladder.ts';
import type { CollectedAnswer } from '../../history/product-events.ts';
import { peopleOf } from '../measures/counted.ts';
import { answersSince, seenIn } from '../measures/published.ts';
import type { Question } from '../measures/question.ts';

/** Each signal is kept since it was first told. */
const COLLECTED = '2026-01-05T09:12:00.000Z';
const SEEN = '2026-02-02T10:40:00.000Z';
const ACTED = '2026-03-16T08:05:00.000Z';

export function responsesLadder(question: Question): ResponsesLadder {
  const all = answersSince(question, 0);
  const real = all.filter(({ isTest }) => !isTest);
  const inRange = (answers: readonly CollectedAnswer[]) => answers.filter(({ at }) => at >= question.since);
  const sent = inRange(real);
  const rung = (key: string, events: readonly { person: string | null }[], collectedSince: string | null) => ({
    key,
    count: events.length,
    distinctUsers: peopleOf(events).size,
    collectedSince,
  });
  return {
    window: question.window,
    rungs: [
      // Who answers needn't say who they are.
      { ...rung('submitted', sent, COLLECTED), distinctUsers: null },
      rung('responses_viewed', seenIn(question, real, 'viewedAt'), SEEN),
      rung('aggregates_read', seenIn(question, real, 'readAt'), SEEN),
      rung('acted', seenIn(question, real, 'actedAt'), ACTED),
      rung('replied', [], null),
    ],
    events: [
      { key: 'pages', count: new Set(sent.map(({ page }) => page)).size },
      { key: 'tests', count: inRange(all).length - sent.length, since: COLLECTED },
      { key: 'signed_in', count: sent.filter(({ by }) => by !== 'guest').length, since: SEEN },
      { key: 'taken_along', count: 0, since: null },
    ],
  };
}
