// Routes of the programmes for partners. Guests have no name, so they can neither apply nor send papers.
import { type PersonsCall, type Route, signedIn } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { unkept } from '../serving/unkept.ts';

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
