// What the service asks before it builds: a line for each question, one after the other, so that people can watch them come.
import type { IntakeEvent } from '#shared/service/intake.ts';
import { type Area, signedIn, type World } from '../../serving/area.ts';
import { questionsFor } from './sample-questions.ts';

export function intakeArea({ options: { intakePace } }: World): Area {
  return {
    routes: {
      'POST /ai/intake': signedIn(async ({ json }) => {
        const events = intakePace ? questionsFor(await json()) : [];
        if (!intakePace || events.length === 0) return { questions: [] };
        return lineStream(events, intakePace);
      }),
    },
  };
}

function lineStream(events: readonly IntakeEvent[], pace: () => Promise<unknown>): Response {
  let isHeard = true;
  const body = new ReadableStream<Uint8Array>({
    async start(stream) {
      for (const event of events) {
        await pace();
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
