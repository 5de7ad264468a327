// The create runs that the program really tells of. They stay in memory, as many as their limits say: anybody can send them.
import {
  CREATE_FLOW_LOG_LIMITS,
  type CreateFlowEvent,
  type CreateFlowSession,
  flowEventIn,
} from '#shared/service/create-runs.ts';
import { idOr, labelOr } from '#shared/telemetry/labels.ts';
import { versionAt } from '../history/product/releases.ts';
import type { CreateRun, Doer } from '../history/product-events.ts';

interface ReceivedRun {
  id: string;
  cs: string | null;
  flow: string;
  surface: string;
  /** The conversation that it was asked for in. */
  thread: string | null;
  startedAt: number;
  sender: Doer;
  /** By their numbers: a batch may come twice, and out of order. */
  events: Map<number, CreateFlowEvent>;
}

export class ReceivedRuns {
  /** By id, the newest last. */
  readonly #runs = new Map<string, ReceivedRun>();

  /** What it tells of the run may have been put right since the last batch. */
  take(session: unknown, events: unknown, sender: Doer): void {
    const { id, flow, startedAt, client, createSessionId } = Object(session) as Partial<CreateFlowSession>;
    const known = idOr(id, null);
    if (!known || !Array.isArray(events)) return;
    const now = Date.now();
    const run: ReceivedRun = {
      id: known,
      cs: idOr(createSessionId, null),
      flow: labelOr(flow, 'unknown'),
      surface: labelOr(Object(client).surface, 'app'),
      thread: idOr(Object(client).chatThread, null),
      startedAt: Number.isFinite(startedAt) ? Math.min(now, startedAt!) : now,
      sender,
      events: this.#runs.get(known)?.events ?? new Map(),
    };
    for (const value of events.slice(0, CREATE_FLOW_LOG_LIMITS.batch)) {
      const event = flowEventIn(value);
      const isRoom = run.events.size < CREATE_FLOW_LOG_LIMITS.events;
      if (event && isRoom && !run.events.has(event.seq)) run.events.set(event.seq, event);
    }
    this.#runs.set(known, run);
    const [oldest] = this.#runs.keys();
    if (this.#runs.size > CREATE_FLOW_LOG_LIMITS.runs) this.#runs.delete(oldest!);
  }

  /** In order. Null when there is no such run. */
  eventsOf(id: string): CreateFlowEvent[] | null {
    const run = this.#runs.get(id);
    return run ? inOrderOfSending(run) : null;
  }

  /** `made` answers what the AI was given to make in a create session. */
  all(made: (cs: string) => string | undefined): CreateRun[] {
    return [...this.#runs.values()].map((run) => runOf(run, (run.cs && made(run.cs)) ?? null));
  }

  /** Those that were asked for in a conversation, by its id. */
  inChat(): { thread: string; at: number }[] {
    return [...this.#runs.values()].flatMap(({ surface, thread, startedAt }) =>
      surface === 'chat' && thread ? { thread, at: startedAt } : [],
    );
  }

  /** Where each create session was begun: "chat", "feed", "drive". */
  surfaces(): Map<string | null, string> {
    return new Map([...this.#runs.values()].flatMap(({ cs, surface }) => (cs ? [[cs, surface]] : [])));
  }
}

function runOf(run: ReceivedRun, generation: string | null): CreateRun {
  const { id, cs, flow, surface, startedAt, sender } = run;
  const events = inOrderOfSending(run);
  const end = events.find(({ type }) => type === 'end');
  const step = events.findLast(({ type, payload }) => type === 'card' && payload.op === 'open')?.kind ?? null;
  const hasAnswered = generation !== null || events.some(({ kind }) => kind === 'intake_answers');
  const outcome = (end?.kind ?? null) as CreateRun['outcome'];
  const entry = surface === 'chat' || surface === 'feed' ? surface : 'menu';
  return {
    id,
    at: startedAt,
    ...sender,
    endedAt: end?.at ?? null,
    cs,
    flow,
    entry,
    kind: KINDS.get(flow) ?? 'page',
    mode: null,
    version: versionAt(startedAt),
    outcome,
    step,
    hasAnswered,
    isHandedOver: generation !== null,
    generation,
    leftAt: !outcome || outcome === 'completed' ? null : leftAt({ entry, hasAnswered, generation, outcome }),
    after: events.filter(({ payload }) => payload.after === true).map(({ kind }) => kind),
  };
}

function leftAt(run: Pick<CreateRun, 'entry' | 'hasAnswered' | 'generation' | 'outcome'>): string {
  if (!run.hasAnswered) return run.entry === 'chat' ? 'chat_questions' : 'questions';
  if (run.outcome === 'failed') return 'building:failed';
  return run.generation ? 'building:write' : 'building:start';
}

function inOrderOfSending({ events }: ReceivedRun): CreateFlowEvent[] {
  return [...events.values()].sort((a, b) => a.seq - b.seq);
}

const KINDS = new Map([
  ['deck-ai', 'deck'],
  ['deck-template', 'deck'],
  ['doc-ai', 'doc'],
  ['doc-template', 'doc'],
  ['sheet-ai', 'sheet'],
  ['webpage-ai', 'page'],
  ['form-ai', 'form'],
  ['image-ai', 'image'],
  ['infographic-ai', 'infographic'],
  ['video-ai', 'explainer'],
  ['ai-folder-edit', 'edit'],
  ['ai-edit-page', 'edit'],
  ['ai-customize', 'edit'],
]);
