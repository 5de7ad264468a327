// A route that answers a sheet of figures: to admins, for the days and people that the query names.
import type { Route, World } from '../../serving/area.ts';
import { workAhead } from '../history/history.ts';
import { staff } from '../staff-route.ts';
import { askedIn, type Question, questionOf } from './measures/question.ts';

/** `answer` may read more of the query, such as a flow, or need the service's own address. */
export function figures<Answer>(
  world: World,
  answer: (question: Question, query: URLSearchParams, request: Request) => Answer | Promise<Answer>,
): Route<Promise<Answer> | Response> {
  return staff('admin', async ({ query, request }) => {
    await workAhead(Date.now());
    return answer(questionOf(world, askedIn(query)), query, request);
  });
}
