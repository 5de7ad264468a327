// What the service asks before it builds: a line for each question, one after the other, so that people can watch them come.
import type { IntakeEvent } from '#shared/service/intake.ts';
import type { Person } from '../../accounts/people.ts';
import type { ServiceOptions } from '../../service.ts';
import { type Routes, signedIn } from '../../serving/area.ts';
import { refusal } from '../../serving/refusal.ts';
import type { GenerationRuns } from '../generation-runs.ts';
import { questionsFor } from './sample-questions.ts';

/** How many requests are remembered. */
const KEPT = 500;

/**
 * The map lives as long as these routes do: the POST fills it, and the GET reads it when no run
 * has the session.
 */
export function intakeRoutes({ intakePace }: ServiceOptions, runs: GenerationRuns): Routes {
  /** What each person has asked for, by the create session. */
  const requests = new Map<string, string>();
  // The person's id is part of the key, so the same session id sent by somebody else finds
  // nothing.
  const keyOf = (person: Person, session: unknown) => `${person.id}/${session}`;
  return {
    'POST /ai/intake': signedIn(async ({ person, json }) => {
      const asked = await json();
      if (asked.createSessionId && typeof asked.prompt === 'string') {
        requests.set(keyOf(person, asked.createSessionId), asked.prompt);
        // A Map keeps the order of insertion, so the first key is the oldest: the 501st session
        // pushes out the first. A session that is set again keeps its old place.
        if (requests.size > KEPT) requests.delete(requests.keys().next().value!);
      }
      // A video without a prompt gets its questions even where no pace is set; for other requests,
      // no pace means no questions.
      const mustAsk = asked.contentIntent === 'video' && !asked.prompt;
      const events = intakePace || mustAsk ? questionsFor(asked) : [];
      if (events.length === 0) return { questions: [] };
      return lineStream(events, intakePace ?? (async () => {}));
    }),
    'GET /create-flows/mine/:session': signedIn(({ person, param }) => {
      const run = runs.list(person.id).find(({ createSessionId }) => createSessionId === param('session'));
      // What the run has recorded goes before what was remembered at the intake.
      const request = run?.originalPrompt ?? requests.get(keyOf(person, param('session')));
      if (!request) return refusal(404, 'No such session');
      // The state "error" becomes "FAILED" and "running" becomes "RUNNING". Without a run there is
      // no status, and the answer has no job.
      const status = run?.state === 'error' ? 'FAILED' : run?.state?.toUpperCase();
      return { request, ...(status && { job: { status } }) };
    }),
  };
}

function lineStream(events: readonly IntakeEvent[], pace: () => Promise<unknown>): Response {
  let isHeard = true;
  const body = new ReadableStream<Uint8Array>({
    async start(stream) {
      for (const event of events) {
        await pace();
        // The reader may leave during the wait, and enqueue on a cancelled stream throws, so the
        // flag is looked at after the pace.
        if (!isHeard) return;
        stream.enqueue(Buffer.from(`${JSON.stringify(event)}\n`));
      }
      stream.close();
    },
    cancel() {
      isHeard = false;
    },
  });
  return new Response(body, {
    headers: { 'Content-Type': 'application/x-ndjson', 'Cache-Control': 'no-store' },
  });
}
