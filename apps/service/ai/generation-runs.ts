// What people see of a generation from outside: its row among the runs, and the feed by which someone who waits hears what
// the AI thinks and how far it is.
import { randomUUID } from 'node:crypto';
import { afterMove, parentOf } from '#shared/files/drive-path.ts';
import type { AiRequest, GenJobEvent, GenRun } from '#shared/service/generation.ts';
import { keepUnderBothNames } from './both-names.ts';

/** For the one who writes: how much of the reply is out, and how it has ended. */
export interface RunProgress {
  /** What is to be written, once that is known. */
  writes(reply: string): void;
  /** It stands still until the person has said something. */
  waitsFor(what: GenRun['awaiting']): void;
  /** Nobody has chosen a design: it can be taken up again. */
  parked(): void;
  wrote(length: number): void;
  /** `error` says why it has failed. */
  ended(state: string, error?: string): void;
  /** What it was to make is there. Settles when all who want to know of that have heard it. */
  made(): Promise<void>;
}

type HearMade = (filePath: string, owner: string) => Promise<void>;

/** A run as the staff see it. */
export interface KeptRun {
  run: GenRun;
  /** The id of whoever has asked for it. */
  owner: string;
  /** Missing for pictures and films. */
  asked?: AiRequest;
  /** All that is written, also what isn't out yet. */
  reply?: string;
  /** In milliseconds. Missing while it is at work. */
  endedAt?: number;
  /** Why it has failed, where its writer says so. */
  error?: string;
  /** What the AI was asked, and how much was read and written; also of runs whose words aren't kept any more. */
  call?: { callId: string; tokensIn: number; tokensOut: number };
}

export interface Killed {
  /** False when it had ended by itself. */
  killed: boolean;
  /** How it stood before. */
  priorStatus: string;
}

const KEPT = 50;
/** Of older ones the staff see the figures alone. */
const MOST_COUNTED = 5000;
const SIGNS_PER_TOKEN = 4;

const kept = new WeakMap<object, GenerationRuns>();

/** The runs of a service. Each of its areas that makes something adds its own. */
export function runsOf(world: object): GenerationRuns {
  const known = kept.get(world) ?? new GenerationRuns();
  kept.set(world, known);
  return known;
}

export class GenerationRuns {
  /** The newest first. */
  readonly #runs: GenRun[] = [];
  /** Those before them, whose words are gone. */
  readonly #older: GenRun[] = [];
  /** By the run, and by the request for it. */
  readonly #owners = new WeakMap<GenRun | AiRequest, string>();
  readonly #texts = new WeakMap<GenRun, Omit<KeptRun, 'run' | 'owner'>>();
  readonly #stops = new WeakMap<GenRun, () => void>();
  readonly #feeds = new Map<string, Feed>();
  readonly #hearing: HearMade[] = [];

  /** The runs that this person has asked for. */
  list(owner: string, id: string | null = null): GenRun[] {
    return this.#runs.filter((run) => this.#owners.get(run) === owner && (!id || run.id === id));
  }

  /** Everybody's, the newest first. */
  all(): KeptRun[] {
    return [...this.#runs, ...this.#older].map((run) => this.#kept(run));
  }

  /** Stops a run for whoever runs the service. Null when there is no such one. */
  kill(id: string): Killed | null {
    const run = [...this.#runs, ...this.#older].find((one) => one.id === id);
    if (!run) return null;
    const priorStatus = statusOfRun(run);
    const killed = priorStatus === 'RUNNING';
    if (killed) {
      // Films and pictures look at it before they go on.
      run.state = 'cancelled';
      this.keepEnd(run);
      this.#stops.get(run)?.();
    }
    return { killed, priorStatus };
  }

  askedBy(owner: string, request: AiRequest): void {
    this.#owners.set(request, owner);
  }

  /** `hear` is told of each new page, and who has asked for it, before its window knows that it is finished. */
  onMade(hear: HearMade): void {
    this.#hearing.push(hear);
  }

  add(run: GenRun, owner: string): void {
    this.#owners.set(run, owner);
    this.#runs.unshift(run);
    for (const old of this.#runs.splice(KEPT)) {
      this.#dropWords(old);
      this.#older.unshift(old);
    }
    this.#older.splice(MOST_COUNTED);
  }

  /** An item has another path: what was made there is found where it is now. */
  moved(from: string, to: string): void {
    keepUnderBothNames(this.#feeds, from, to);
    for (const run of [...this.#runs, ...this.#older]) {
      for (const key of ['folderPath', 'filePath', 'openPath'] as const) {
        const path = run[key];
        if (path) run[key] = afterMove(path, from, to);
      }
    }
  }

  /** Their account is deleted: of what they have asked for, the figures stay. */
  forget(owner: string): void {
    for (const run of [...this.#runs, ...this.#older]) {
      if (this.#owners.get(run) !== owner) continue;
      this.#dropWords(run);
      // Pages are called after what they say, and errors name them.
      const { error: _, ...figures } = this.#texts.get(run) ?? {};
      this.#texts.set(run, figures);
      Object.assign(run, { folderPath: null, filePath: null, openPath: null });
    }
  }

  #dropWords(run: GenRun): void {
    const { run: _, owner: __, asked: ___, reply: ____, ...figures } = this.#kept(run);
    this.#texts.set(run, figures);
    Object.assign(run, { title: null, originalPrompt: undefined, result: undefined });
  }

  /** It is over from now on. Whoever writes may notice only later that it was stopped: the first time counts. */
  keepEnd(run: GenRun): void {
    const texts = this.#texts.get(run);
    this.#texts.set(run, { endedAt: Date.now(), ...texts });
  }

  /** `stop` ends the writing. */
  begin(asked: AiRequest, stop: () => void): RunProgress {
    const { callId, context, messages } = asked;
    const { genTarget, originalPrompt, createSessionId } = context;
    const filePath = context.filePath ?? genTarget?.filePath ?? genTarget?.folderPath;
    if (!filePath) return { writes() {}, waitsFor() {}, parked() {}, wrote() {}, ended() {}, async made() {} };
    // It goes on with a build that had stopped.
    const stopped = this.#runs.findIndex((run) => run.filePath === filePath && run.stopPhase);
    if (stopped !== -1) this.#runs.splice(stopped, 1);
    const isFolderRun = !context.filePath && !genTarget?.filePath;
    const run: GenRun = {
      id: randomUUID(),
      title: originalPrompt ?? messages[0]?.content ?? null,
      kind: callId === 'chat.file-create' ? 'CREATE' : 'EDIT',
      folderPath: genTarget?.folderPath ?? parentOf(filePath),
      originalPrompt,
      createSessionId,
      visualFormat: formatIn(asked),
      filePath,
      isFolderRun,
      startedAt: new Date().toISOString(),
      state: 'generating',
      percent: 0,
    };
    this.add(run, this.#owners.get(asked) ?? '');
    this.#texts.set(run, { asked });
    this.#stops.set(run, stop);
    const keepReply = (reply: string) => {
      const texts = this.#texts.get(run);
      // Its words may be gone already.
      if (texts?.asked) this.#texts.set(run, { ...texts, reply });
    };
    const keepEnd = () => this.keepEnd(run);
    const feed = this.#feedOf(filePath);
    let startedAt = Date.now();
    let reply = ' ';
    let files: number[] = [];
    let thought = 0;
    return {
      writes(text) {
        reply = text || ' ';
        keepReply(text);
        files = [...reply.matchAll(/^=== FILE:/gm)].map(({ index }) => index);
      },
      waitsFor(what) {
        run.awaiting = what;
        // What the person took to answer is no time of writing.
        if (!what) startedAt = Date.now();
      },
      parked() {
        Object.assign(run, { stopPhase: 'awaiting_choice', resumable: true });
      },
      wrote(length) {
        const part = length / reply.length;
        run.percent = Math.round(part * 100);
        // It has thought everything through before half of the page is there.
        const words = Math.min(THOUGHTS.length, 6 + Math.ceil(part * 2 * THOUGHTS.length));
        if (words > thought) feed.tell({ type: 'reasoning', text: THOUGHTS.slice(thought, words).join('') });
        thought = words;
        feed.tell({
          type: 'progress',
          tokens: Math.ceil(length / SIGNS_PER_TOKEN),
          predictedTotalTokens: Math.ceil(reply.length / SIGNS_PER_TOKEN),
          filesDone: Math.max(0, files.filter((at) => at < length).length - 1),
          filesTotal: Math.max(1, files.length),
          ...(part > 0 && { etaMs: Math.round(((Date.now() - startedAt) / part) * (1 - part)) }),
        });
      },
      ended: (state, error) => {
        run.state = state;
        keepEnd();
        const texts = this.#texts.get(run);
        if (error && texts?.asked) this.#texts.set(run, { ...texts, error });
        if (state === 'done') Object.assign(run, { percent: 100, openPath: isFolderRun ? null : run.filePath });
        feed.end();
      },
      made: async () => {
        if (run.kind !== 'CREATE' || !run.filePath) return;
        const owner = this.#owners.get(run) ?? '';
        await Promise.allSettled(this.#hearing.map((hear) => hear(run.filePath!, owner)));
      },
    };
  }

  /** Settles with the end of the job that is at work there, or that comes next. */
  follow(path: string, send: (event: GenJobEvent) => void): Promise<void> {
    return this.#feedOf(path).follow(send);
  }

  #kept(run: GenRun): KeptRun {
    const texts = this.#texts.get(run);
    const { asked, reply = '' } = texts ?? {};
    const signs = asked?.messages.reduce((sum, { content }) => sum + content.length, 0) ?? 0;
    const [tokensIn, tokensOut] = [signs, reply.length].map((count) => Math.ceil(count / SIGNS_PER_TOKEN));
    const call = asked && { callId: asked.callId, tokensIn: tokensIn!, tokensOut: tokensOut! };
    return { run, owner: this.#owners.get(run) ?? '', ...texts, ...(call && { call }) };
  }

  #feedOf(path: string): Feed {
    const feed = this.#feeds.get(path) ?? new Feed();
    this.#feeds.set(path, feed);
    return feed;
  }
}

/** "RUNNING", "COMPLETED", "FAILED" or "CANCELLED". */
export function statusOfRun({ state }: GenRun): string {
  return { done: 'COMPLETED', error: 'FAILED', cancelled: 'CANCELLED' }[state ?? ''] ?? 'RUNNING';
}

/** The kind of page that is asked for; empty when the request leaves that open. */
export function formatIn({ messages }: AiRequest): string {
  return /^Format: (\w+)$/m.exec(messages.at(-1)?.content ?? '')?.[1] ?? '';
}

/** Who comes late hears first what was said before. */
class Feed {
  #said: GenJobEvent[] = [];
  readonly #hearers = new Set<(event: GenJobEvent) => void>();

  tell(event: GenJobEvent): void {
    this.#said.push(event);
    for (const hear of this.#hearers) hear(event);
  }

  end(): void {
    this.tell({ type: 'end' });
    this.#said = [];
  }

  follow(send: (event: GenJobEvent) => void): Promise<void> {
    return new Promise((resolve) => {
      const hear = (event: GenJobEvent) => {
        send(event);
        if (event.type !== 'end') return;
        this.#hearers.delete(hear);
        resolve();
      };
      this.#said.forEach(hear);
      this.#hearers.add(hear);
    });
  }
}

const THOUGHTS = `**What is asked for**
Somebody will read this between two other things. So the first lines have to say what it is about, and what they are to do.
**What is there**
- The heading says enough and can stay
- The details are good, but nobody finds them at first sight
- Two points are still open, and should be seen as open
**How I go about it**
1. Begin with what is settled, in *plain* words
2. Put the rest where people will look for it
3. Read it once more as someone who has never heard of it
That keeps every fact that was there, and makes the way to it shorter.`.split(/(?<=\s)/);
