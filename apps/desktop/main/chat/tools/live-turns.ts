// The replies that this computer's model is writing. Each lives for an hour from its last step, and calls one tool at a time.
import { isUuid } from '#shared/text/uuid.ts';
import { LocalHttpError } from '../../local-api/answers.ts';
import type { ParsedChatTarget } from '../artifacts/targets.ts';

const LIFE_MS = 3600_000;
const READS_MAX_CHARS = 24_000;

/** Why something wasn't made; kept with the reply. */
export interface MakeNote {
  type: string;
  source: string;
  /** What it was asked for by: a chip of the composer, or words. */
  via: 'target' | 'words';
  result: 'refused';
  why: string;
}

export interface DeviceTurnState {
  userId: string;
  threadId: string;
  reads: { name: string; text: string }[];
  filesMade: number;
  handoff?: object;
  target: ParsedChatTarget | null;
  said: string;
  /** They are still to be asked whether it is written together or built for them. */
  cowriteAsk: boolean;
  /** They have been asked, and this message is their answer. */
  choseMode: boolean;
  /** Which of the two they have picked with this message. */
  mode?: 'cowrite' | 'build';
  /** What the model wanted to make and couldn't. */
  refused: MakeNote[];
}

interface LiveTurn {
  state: DeviceTurnState;
  expiresAt: number;
  /** The person has stopped it. What was written until then may still come. */
  onEnd?: () => void;
}

export class LiveTurns {
  readonly #turns = new Map<string, LiveTurn>();
  readonly #locks = new Map<string, Promise<void>>();
  readonly #now: () => number;
  readonly #log: (line: string) => void;

  constructor(log: (line: string) => void, now: () => number = Date.now) {
    this.#log = log;
    this.#now = now;
  }

  save(turnId: string, state: DeviceTurnState): void {
    // One that was stopped meanwhile stays so.
    this.#turns.set(turnId, { ...this.#turns.get(turnId), state, expiresAt: this.#now() + LIFE_MS });
  }

  wasStopped(turnId: string): boolean {
    return this.#turns.get(turnId)?.onEnd !== undefined;
  }

  /** What is missing, over or somebody else's looks the same. One that was stopped is there only to be ended. */
  load(turnId: string, userId: string, isEnding = false): DeviceTurnState {
    const found = isUuid(turnId) ? this.#turns.get(turnId) : undefined;
    const turn = found?.onEnd && !isEnding ? undefined : found;
    if (turn && turn.expiresAt < this.#now()) this.#turns.delete(turnId);
    else if (turn && turn.state.userId !== userId)
      this.#log(`[local-chats] DENY not-the-author turn=${turnId.slice(0, 8)}`);
    else if (turn) return turn.state;
    throw new LocalHttpError(404, 'Not Found');
  }

  isLive(turnId: string): boolean {
    const turn = this.#turns.get(turnId);
    return turn !== undefined && !turn.onEnd && turn.expiresAt >= this.#now();
  }

  /** Of a thread. */
  liveIn(threadId: string): boolean {
    return [...this.#turns].some(([id, { state }]) => state.threadId === threadId && this.isLive(id));
  }

  end(turnId: string): void {
    this.#turns.get(turnId)?.onEnd?.();
    this.#turns.delete(turnId);
  }

  /** Settles when what was written in the thread is kept, or when that takes too long. */
  async stopIn(threadId: string, waitMs: number): Promise<void> {
    const live = [...this.#turns].filter(([id, { state }]) => state.threadId === threadId && this.isLive(id));
    const ends = live.map(
      ([, turn]) => new Promise<void>((resolve) => Object.assign(turn, { onEnd: resolve })),
    );
    let timer: ReturnType<typeof setTimeout> | undefined;
    const late = new Promise<void>((resolve) => {
      timer = setTimeout(resolve, waitMs);
    });
    await Promise.race([Promise.all(ends), late]);
    clearTimeout(timer);
  }

  dropTurns(threadId: string): void {
    for (const [id, { state }] of this.#turns) if (state.threadId === threadId) this.#turns.delete(id);
  }

  /** Null when the calls before take too long; those after aren't held up by that. */
  async lock(turnId: string, waitMs: number): Promise<(() => void) | null> {
    const before = this.#locks.get(turnId) ?? Promise.resolve();
    const own = Promise.withResolvers<void>();
    const end = before.then(() => own.promise);
    this.#locks.set(turnId, end);
    const release = () => {
      own.resolve();
      if (this.#locks.get(turnId) === end) this.#locks.delete(turnId);
    };
    const late = Promise.withResolvers<'late'>();
    const timer = setTimeout(() => late.resolve('late'), waitMs);
    const first = await Promise.race([before, late.promise]);
    clearTimeout(timer);
    if (first !== 'late') return release;
    void before.then(release);
    return null;
  }
}

/** The oldest go when there is too much. */
export function keepRead(state: Pick<DeviceTurnState, 'reads'>, name: string, text: string): void {
  if (!name || state.reads.some((read) => read.name === name)) return;
  state.reads.push({ name, text: text.slice(0, READS_MAX_CHARS) });
  const length = () => state.reads.reduce((sum, read) => sum + read.text.length, 0);
  while (state.reads.length > 1 && length() > READS_MAX_CHARS) state.reads.shift();
}
