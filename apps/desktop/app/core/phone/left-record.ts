// Where the person was when they left the phone program, so that it can go on there.

export interface LeftRecord {
  /** In milliseconds since the epoch. */
  at: number;
  /** The workspace's id. */
  ws: string | null;
  /** The chat thread's id. */
  thread: string | null;
}

export const LEFT_KEY = 'lx_left';

export function recordLeft({ at, ws, thread }: LeftRecord): void {
  try {
    localStorage.setItem(LEFT_KEY, JSON.stringify({ at, ws, thread }));
  } catch {
    // The next start begins at the front door.
  }
}

export function readLeft(): LeftRecord | null {
  try {
    const { at, ws, thread } = JSON.parse(localStorage.getItem(LEFT_KEY) ?? 'null') ?? {};
    if (typeof at !== 'number') return null;
    return {
      at,
      ws: typeof ws === 'string' ? ws : null,
      thread: typeof thread === 'string' ? thread : null,
    };
  } catch {
    return null;
  }
}

/** Whoever comes back soon goes on where they were; after a longer while they begin afresh. */
export function resumeKind(left: LeftRecord | null, now: number): 'resume' | 'fresh' {
  return left && now >= left.at && now - left.at < FRESH_AFTER_MS ? 'resume' : 'fresh';
}

const FRESH_AFTER_MS = 30 * 60_000;
