// Routes of the programmes for partners. Guests have no name, so they can neither apply nor send papers.
import { staff } from '../admin/staff-route.ts';
import { type Call, type PersonsCall, type Route, signedIn } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { TooLong } from './whole-text.ts';

/** For everybody with an account of their own. No browser keeps the answer. */
export function partner<Answer>(
  answer: (call: PersonsCall) => Answer,
): Route<Answer | Response | Promise<Response>> {
  const unkeptAnswer = unkept(answer);
  return signedIn((call): Answer | Response | Promise<Response> =>
    call.person.isGuest ? refusal(403, 'Make an account first', 'GUEST') : unkeptAnswer(call),
  );
}

/** For those whose address is their own: the answer goes there. */
export function applicant<Answer>(answer: (call: PersonsCall) => Answer) {
  return partner((call) =>
    call.person.emailVerified === false
      ? refusal(403, 'Confirm your email address first: the answer goes there.')
      : answer(call),
  );
}

/** For those who run the service; no browser keeps the answer. */
export function ofStaff<Answer>(
  answer: (call: PersonsCall) => Answer,
): Route<Answer | Response | Promise<Response>> {
  return staff('admin', unkept(answer));
}

/** What it answers is about somebody's money or papers: no browser keeps it. */
export function unkept<Asked extends Call, Answer>(
  answer: (call: Asked) => Answer,
): (call: Asked) => Answer | Promise<Response> {
  return async (call): Promise<Response> => {
    const said = await wholeAnswer(() => answer(call));
    if (said instanceof Response) return said;
    const headers = { 'Cache-Control': 'no-store' };
    return said === undefined ? new Response(null, { status: 204, headers }) : Response.json(said, { headers });
  };
}

/** Nothing is kept of what was too long. */
async function wholeAnswer<Answer>(answer: () => Answer): Promise<Awaited<Answer> | Response> {
  try {
    return await answer();
  } catch (failure) {
    if (failure instanceof TooLong) return refusal(400, failure.message);
    throw failure;
  }
}
