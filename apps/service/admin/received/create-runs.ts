// The create runs that the program really tells of. They stay in memory, as many as their limits say: anybody can send them.
import {
  CREATE_FLOW_LOG_LIMITS,
  type CreateFlowEvent,
  type CreateFlowSession,
  type FlowOutcome,
  flowEventIn,
} from '#shared/service/create-runs.ts';
import { idOr, labelOr } from '#shared/telemetry/labels.ts';
import { versionAt } from '../history/product/releases.ts';
import type { CreateRun, Doer } from '../history/product-events.ts';

/** Characters that the events of a run may have, and those of all runs. */
const MOST_CHARS = 400_000;
const MOST_IN_ALL = 20_000_000;
/** What the AI has made of somebody's request says what they want: questions, answers, and the ids that are made of them. */
const WORDS = ['qid', 'question', 'option', 'label', 'id'];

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
  /** Characters of all its events. */
  size: number;
}

/** What the AI was given to make in a create session. */
interface MadeInSession {
  id: string;
  cs: string;
  at: number;
  /** Null while the AI is at work. */
  end: { outcome: FlowOutcome; at: number } | null;
}

export class ReceivedRuns {
  /** By id, the newest last. */
  readonly #runs = new Map<string, ReceivedRun>();
  #size = 0;

  /** What it tells of the run may have been put right since the last batch. */
  take(session: unknown, events: unknown, sender: Doer): void {
    const { id, flow, startedAt, client, createSessionId } = Object(session) as Partial<CreateFlowSession>;
    const known = idOr(id, null);
    if (!known || !Array.isArray(events)) return;
    const now = Date.now();
    const before = this.#runs.get(known);
    const told = Number.isFinite(startedAt) ? Math.max(0, startedAt!) : now;
    const run: ReceivedRun = {
      id: known,
      cs: idOr(createSessionId, null),
      flow: labelOr(flow, 'unknown'),
      surface: labelOr(Object(client).surface, 'app'),
      thread: idOr(Object(client).chatThread, null),
      startedAt: Math.min(told, before?.startedAt ?? now),
      sender,
      events: before?.events ?? new Map(),
      size: before?.size ?? 0,
    };
    for (const value of events.slice(0, CREATE_FLOW_LOG_LIMITS.batch)) {
      const event = flowEventIn(value);
      if (!event || run.events.has(event.seq)) continue;
      // Whatever clock the sender has, nothing was before the run began, or is still to come.
      const at = Math.min(now, Math.max(run.startedAt, event.at));
      const payload = Object.fromEntries(
        Object.entries(event.payload).filter(([name]) => !WORDS.includes(name)),
      );
      const text = JSON.stringify({ ...event, at, payload });
      const isRoom = run.events.size < CREATE_FLOW_LOG_LIMITS.events && run.size + text.length <= MOST_CHARS;
      if (!isRoom) continue;
      run.size += text.length;
      this.#size += text.length;
      // A text that was cut keeps all that it was cut from in memory; its copy doesn't.
      run.events.set(event.seq, JSON.parse(text));
    }
    this.#runs.set(known, run);
    while (this.#runs.size > CREATE_FLOW_LOG_LIMITS.runs || this.#size > MOST_IN_ALL) this.#forgetOne();
  }

  /** Guests count on no sheet, and anybody can send theirs: they push out nobody else's. */
  #forgetOne(): void {
    const all = [...this.#runs.values()];
    const { id, size } = all.find(({ sender }) => sender.by === 'guest') ?? all[0]!;
    this.#runs.delete(id);
    this.#size -= size;
  }

  /** In order. Null when there is no such run. */
  eventsOf(id: string): CreateFlowEvent[] | null {
    const run = this.#runs.get(id);
    return run ? inOrderOfSending(run) : null;
  }

  /** A session may have several runs: what was made belongs to the one that was the newest then. `made` has the oldest first. */
  all(made: readonly MadeInSession[]): CreateRun[] {
    const all = [...this.#runs.values()];
    const sessions = Map.groupBy(
      all.toSorted((a, b) => a.startedAt - b.startedAt),
      ({ cs }) => cs,
    );
    const generations = new Map<ReceivedRun, MadeInSession>();
    for (const one of made) {
      const own = sessions.get(one.cs) ?? [];
      const run = own.findLast(({ startedAt }) => startedAt <= one.at) ?? own[0];
      if (run) generations.set(run, one);
    }
    return all.map((run) => runOf(run, generations.get(run) ?? null));
  }

  /** Those that were asked for in a conversation, by its id. */
  inChat(): { id: string; thread: string; at: number }[] {
    return [...this.#runs.values()].flatMap(({ id, surface, thread, startedAt }) =>
      surface === 'chat' && thread ? { id, thread, at: startedAt } : [],
    );
  }

  /** The create sessions of browsers that are marked as our team's. */
  ofTeam(): Set<string | null> {
    return new Set([...this.#runs.values()].flatMap(({ cs, sender }) => (sender.by === 'dogfood' ? cs : [])));
  }

  /** Where each create session was begun: "chat", "feed", "drive". */
  surfaces(): Map<string | null, string> {
    return new Map([...this.#runs.values()].flatMap(({ cs, surface }) => (cs ? [[cs, surface]] : [])));
  }
}

function runOf(run: ReceivedRun, made: MadeInSession | null): CreateRun {
  const { id, cs, flow, surface, startedAt, sender } = run;
  const events = inOrderOfSending(run);
  const generation = made?.id ?? null;
  const end = endOf(events, made);
  const step = events.findLast(({ type, payload }) => type === 'card' && payload.op === 'open')?.kind ?? null;
  const hasAnswered = generation !== null || events.some(({ kind }) => kind === 'intake_answers');
  const outcome = end?.outcome ?? null;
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
    leftAt:
      !outcome || outcome === 'completed' ? null : leftAt({ flow, entry, hasAnswered, generation, outcome }),
    after: events.filter(({ payload }) => payload.after === true).map(({ kind }) => kind),
  };
}

/** Who leaves the page while the AI is at work gets the thing all the same. */
function endOf(events: readonly CreateFlowEvent[], made: MadeInSession | null): MadeInSession['end'] {
  const end = events.find(({ type }) => type === 'end');
  if (!end) return null;
  const isLeft = end.kind === 'abandoned' && end.payload.reason === 'pagehide';
  return made && isLeft ? made.end : { outcome: end.kind as FlowOutcome, at: end.at };
}

function leftAt(run: Pick<CreateRun, 'flow' | 'entry' | 'hasAnswered' | 'generation' | 'outcome'>): string {
  if (run.flow.endsWith('-template')) return 'gallery';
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
  ['audio-ai', 'audio'],
  ['ai-folder-edit', 'edit'],
  ['ai-edit-page', 'edit'],
  ['ai-customize', 'edit'],
]);
