// One answer that the engine is asked for. It ends once, and its caller always hears of it.
import { randomUUID } from 'node:crypto';
import type { CompletionEnd } from '../engine/connection/engine-client.ts';
import type { GenerateOptions, JobDone, JobEvents, SessionPriority, ToolResult } from './session-types.ts';

export interface PendingCall {
  callId: string;
  /**
   * Gets undefined when the job ends before the tool has answered.
   */
  deliver: (result: ToolResult | undefined) => void;
}

export class EngineJob {
  readonly id: string = randomUUID();
  readonly priority: SessionPriority;
  readonly options: GenerateOptions;
  readonly events: JobEvents;
  state: 'queued' | 'reading' | 'writing' | 'awaiting_tool' = 'queued';
  ended = false;
  /** Tool calls so far. */
  calls = 0;
  pending?: PendingCall;
  /**
   * Set when the answer builds on an older document than the one asked for; done passes it on.
   */
  staleStable = false;
  readonly usage: JobDone['usage'] = { readTokens: 0, cachedTokens: 0, writeTokens: 0, totalMs: 0 };
  readonly #abort = new AbortController();
  readonly #createdAt: number;
  readonly #now: () => number;
  readonly #onEnd: (done: JobDone) => void;

  constructor(
    priority: SessionPriority,
    options: GenerateOptions,
    events: JobEvents,
    { now, onEnd }: { now: () => number; onEnd: (done: JobDone) => void },
  ) {
    this.priority = priority;
    this.options = options;
    this.events = events;
    this.#now = now;
    this.#createdAt = now();
    this.#onEnd = onEnd;
  }

  /** Ends the engine's requests with the job. */
  get signal(): AbortSignal {
    return this.#abort.signal;
  }

  /**
   * Text that arrives after the end is dropped. Empty text doesn't count as the first release, so
   * firstReleaseMs is the time to the first visible piece.
   */
  release(text: string): void {
    if (this.ended || text === '') return;
    this.usage.firstReleaseMs ??= this.#now() - this.#createdAt;
    this.events.token(text);
  }

  /**
   * Adds up, because one answer can take several requests to the engine.
   */
  count({ readTokens, writeTokens }: Pick<CompletionEnd, 'readTokens' | 'writeTokens'>): void {
    this.usage.readTokens += readTokens;
    this.usage.writeTokens += writeTokens;
  }

  /** Only the first ending counts. */
  end(status: JobDone['status'], { error, cut }: Pick<JobDone, 'error' | 'cut'> = {}): void {
    if (this.ended) return;
    // Set before anything else is told: aborting and delivering can run code that calls end again,
    // and that call must return at once.
    this.ended = true;
    this.#abort.abort();
    // Without this, whoever waits for the tool's result would go on waiting after the job is over.
    this.pending?.deliver(undefined);
    this.usage.totalMs = this.#now() - this.#createdAt;
    const done: JobDone = {
      status,
      ...(error && { error }),
      usage: this.usage,
      staleStable: this.staleStable,
      ...(cut && { cut }),
    };
    // The owner hears of it before the caller, and both get the same object.
    this.#onEnd(done);
    this.events.done(done);
  }
}
