// The teammate product's events on the sync socket. Each has a number in an epoch of the service, so a window knows
// when it has missed some and asks for everything again.

/** As the teammate screens get them. */
export type TeammateSocketEvent =
  | { type: 'connection'; connected: boolean }
  | { type: 'resync'; reason: 'gap' | 'ready' | 'reconnect' }
  | { type: 'ask' | 'update' | 'choice' | 'team-changed' | 'team-joined'; data: Record<string, unknown> };

export const READY_WINDOW_MS = 5000;

export class SeqTracker {
  /** The last number seen in each epoch. */
  readonly #last = new Map<string, number>();

  /** A ready event names the next number to come. */
  baseline(epoch: unknown, seq: unknown): void {
    if (isStamp(epoch, seq)) this.#last.set(epoch as string, (seq as number) - 1);
  }

  note(epoch: unknown, seq: unknown): 'first' | 'old' | 'next' | 'gap' {
    if (!isStamp(epoch, seq)) return 'first';
    const [key, number] = [epoch as string, seq as number];
    const last = this.#last.get(key);
    if (last !== undefined && number <= last) return 'old';
    this.#last.set(key, number);
    if (last === undefined) return 'first';
    return number === last + 1 ? 'next' : 'gap';
  }

  reset(): void {
    this.#last.clear();
  }
}

function isStamp(epoch: unknown, seq: unknown): boolean {
  return typeof epoch === 'string' && epoch !== '' && typeof seq === 'number' && Number.isFinite(seq);
}

export interface ReadyWatchOptions<Timer> {
  now(): number;
  setTimer(run: () => void, ms: number): Timer;
  clearTimer(timer: Timer): void;
  /** No ready event came within the window. */
  onMissed(): void;
  windowMs?: number;
}

export interface ReadyWatch {
  connected(): void;
  /** Answers the milliseconds since the connection. */
  ready(): number;
  disconnected(): void;
}

export function readyWatch<Timer>(options: ReadyWatchOptions<Timer>): ReadyWatch {
  const { now, setTimer, clearTimer, onMissed, windowMs = READY_WINDOW_MS } = options;
  let connectedAt = now();
  let timer: Timer | undefined;
  const cancel = () => {
    if (timer !== undefined) clearTimer(timer);
    timer = undefined;
  };
  return {
    connected() {
      cancel();
      connectedAt = now();
      timer = setTimer(onMissed, windowMs);
    },
    ready() {
      cancel();
      return Math.max(0, now() - connectedAt);
    },
    disconnected: cancel,
  };
}
