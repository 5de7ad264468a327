// Workflows, as a stand-in: whoever owns the sample studio has one run, with its events on a socket. What kind of business a
// request is about is told by its words.
import { WORKFLOWS_NAMESPACE } from '#shared/service/workflows.ts';
import type { Person } from '../accounts/people.ts';
import { type Area, signedIn, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { WorkflowRuns } from './workflow-runs.ts';

const BOOKED = '(?:bookings?|appointments?|reservations?)';
const WHO =
  '(?:people|clients?|customers?|guests?|visitors?|students?|pupils?|parents?|patients?|members?|anyone|everyone|everybody|they)';
/** People are to book something there. Whoever writes a letter about an appointment wants a letter. */
const SURE = new RegExp(
  [
    `\\b(?:tak|accept|receiv|collect|manag)(?:e|es|ing|s)? (?:[\\w’'-]+ ){0,3}${BOOKED}\\b`,
    `\\b${BOOKED} (?:page|site|website|form|calendar|system|tool|app|link)\\b`,
    `\\bbook (?:[\\w’'-]+ ){0,5}(?:with|from) (?:me|us)\\b`,
    `\\b${WHO} (?:can |could |may |to |should )?book\\b`,
    '\\bbookable\\b',
  ].join('|'),
  'i',
);
/** "A letter that asks patients to book a check-up" is a letter. */
const TEXT =
  /^(?:please )?(?:(?:write|draft|reply|answer|translate|summari[sz]e|proofread)\b|(?:make |create )?(?:an? |the )?(?:letter|e-?mail|message|poster|flyer|reply|speech)\b)/i;
/**
 * Words that go with bookings but do not say so, as in "A page for a hairdresser". They only lead
 * to a question back.
 */
const MAYBE = /\b(?:haircuts?|hairdresser|consultations?|time slots?|opening hours|tutoring)\b/i;

/**
 * HTTP requests move a run on, and its events go out to the socket room that has the run's id as
 * its name. Joining a room goes through the same check as reading a run, so both have the same
 * audience.
 */
export function workflowsArea({ workspaces, sessions, namespace }: World): Area {
  const sockets = namespace(WORKFLOWS_NAMESPACE);
  const runs = new WorkflowRuns((runId, event) => sockets.to(runId).emit('workflow:event', event));
  const isOwner = ({ id }: Person) =>
    workspaces.some(({ kind, roles }) => kind === 'STANDARD' && roles[id] === 'OWNER');
  // Ownership comes first because `runs.of` would begin a run for whoever asks. Somebody else's
  // run id gives null just like one that does not exist, so the answer does not tell them apart.
  const runOf = (person: Person, runId: string) => {
    const read = isOwner(person) ? runs.of(person.id) : null;
    return read?.run.id === runId ? read : null;
  };

  // The session is looked up as for a request. A token from the handshake takes the place of the
  // authorization header; without one, that header reads as null and the other headers, such as
  // cookies, have to do.
  sockets.use((socket, next) => {
    const { auth, headers } = socket.handshake;
    const authorization = typeof auth.token === 'string' ? `Bearer ${auth.token}` : null;
    const get = (name: string) => (name === 'authorization' ? authorization : String(headers[name] ?? ''));
    const session = sessions.sessionOf({ get });
    // Later handlers depend on both: joining needs the person, and the end of a session finds its
    // sockets by the session's id.
    Object.assign(socket.data, { person: session?.person, session: session?.id });
    next(socket.data.person ? undefined : new Error('Not signed in'));
  });
  sessions.onEnd((id) => {
    for (const socket of sockets.sockets.values()) if (socket.data.session === id) socket.disconnect(true);
  });
  sockets.on('connection', (socket) => {
    socket.on('workflow:join', (about?: { runId?: unknown }) => {
      // The client can send anything here, so the id is checked to be a string. A join that is not
      // allowed is passed over without an answer.
      const runId = about?.runId;
      if (typeof runId === 'string' && runOf(socket.data.person, runId)) void socket.join(runId);
    });
  });

  return {
    routes: {
      'GET /workflows/runs': signedIn(({ person, query }) => {
        // Several can be named, as in `status=PENDING,RUNNING`. Without the parameter every status
        // is wanted.
        const wanted = query.get('status')?.split(',');
        const all = isOwner(person) ? [runs.of(person.id).run] : [];
        return all
          .filter(({ status }) => !wanted || wanted.includes(status))
          .slice(0, Number(query.get('limit') ?? 20));
      }),
      'GET /workflows/runs/:run': signedIn(
        ({ person, param }) => runOf(person, param('run')) ?? refusal(404, 'There is no such workflow'),
      ),
      'POST /workflows/runs/:run/respond': signedIn(async ({ person, param, json }) => {
        if (!runOf(person, param('run'))) return refusal(404, 'There is no such workflow');
        const { stepId, response } = await json();
        return runs.answer(person.id, String(stepId), response)
          ? { ok: true }
          : refusal(409, 'This question has been answered already');
      }),
      'POST /workflows/intent-detect': signedIn(async ({ json }) => {
        const prompt = String((await json()).prompt ?? '');
        // This has to come before `SURE`: "An email that asks guests to book early" fits both, and
        // is an email. The pattern is tied to the start of the text, hence the trimming.
        if (TEXT.test(prompt.trim())) return detected('other', 0.2, 'continue-as-generic');
        if (SURE.test(prompt)) return detected('booking', 0.9, 'start-workflow');
        if (MAYBE.test(prompt)) return detected('booking', 0.6, 'ask-user');
        return detected('other', 0.2, 'continue-as-generic');
      }),
    },
  };
}

function detected(vertical: string, confidence: number, suggestedAction: string) {
  return { vertical, confidence, suggestedAction, reason: 'its words' };
}
