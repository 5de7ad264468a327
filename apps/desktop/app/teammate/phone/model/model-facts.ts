// What is known of the model that looks at pictures on the phone, and what follows from it: the next step of its download,
// and the line that the person reads.

/** Reasons for which the person is asked whether it may come all the same. */
export const MODEL_ASKS = ['cellular', 'lowData', 'storage'] as const;
export type ModelAsk = (typeof MODEL_ASKS)[number];

export interface PhoneModelFacts {
  /** This phone can run it. */
  canModel: boolean;
  published: boolean;
  /** Photos are searched here. */
  photosOn: boolean;
  /** "ready", "downloading", "loading" or another state; null before it is known. */
  meaning: string | null;
  /** A start is under way. */
  inFlight: boolean;
  /** Why the phone holds the download. */
  wait: string | null;
  answers: Partial<Record<ModelAsk, 'yes' | 'no'>>;
  fails: number;
  lastFailAt: number | null;
  now: number;
  /** 0 to 1. */
  progress?: number;
}

export type ModelAction =
  | { do: 'none' }
  | { do: 'wait'; recheckMs: number }
  | { do: 'start'; allowCellular?: true; allowLowData?: true; allowLowStorage?: true };

export const MODEL_POLL_MS = 2000;
export const MODEL_HELD_POLL_MS = 30_000;
const FIRST_RETRY_MS = 5000;
const LAST_RETRY_MS = 600_000;

const ALLOWS = {
  cellular: { allowCellular: true },
  lowData: { allowCellular: true, allowLowData: true },
  storage: { allowLowStorage: true },
} as const;

export function nextModelAction(facts: PhoneModelFacts): ModelAction {
  const { meaning, inFlight, wait, answers, fails, lastFailAt, now } = facts;
  if (isSettled(facts)) return { do: 'none' };
  if (inFlight || isComing(meaning)) return { do: 'wait', recheckMs: MODEL_POLL_MS };
  if (wait) {
    const allowed = isAsk(wait) && answers[wait] === 'yes';
    return allowed ? { do: 'start', ...ALLOWS[wait] } : { do: 'wait', recheckMs: MODEL_HELD_POLL_MS };
  }
  const left = fails > 0 && lastFailAt !== null ? lastFailAt + retryDelay(fails) - now : 0;
  return left > 0 ? { do: 'wait', recheckMs: left } : { do: 'start' };
}

export function retryDelay(fails: number): number {
  return Math.min(LAST_RETRY_MS, FIRST_RETRY_MS * 2 ** (fails - 1));
}

export type ModelLine =
  | { kind: 'ask'; why: ModelAsk }
  | {
      kind: 'progress';
      /** 0 to 99. */
      pct: number | null;
      held?: 'wifi' | 'lowData' | 'offline' | 'lowPower' | 'space' | 'notNow';
      /** The question whose "no" can be changed. */
      change?: ModelAsk;
    };

const HELD = {
  cellular: 'wifi',
  lowData: 'lowData',
  offline: 'offline',
  lowPower: 'lowPower',
  storageFull: 'space',
  storage: 'notNow',
} as const;

/** Null when there is nothing to say. */
export function modelLine(facts: PhoneModelFacts): ModelLine | null {
  const { meaning, progress = 0, wait, answers } = facts;
  if (isSettled(facts)) return null;
  const pct = Number.isFinite(progress) && progress > 0 ? Math.min(99, Math.floor(progress * 100)) : null;
  if (meaning === 'loading') return { kind: 'progress', pct: null };
  if (meaning === 'downloading') return { kind: 'progress', pct: pct ?? 0 };
  if (!wait || !Object.hasOwn(HELD, wait)) return { kind: 'progress', pct };
  if (isAsk(wait) && !answers[wait]) return { kind: 'ask', why: wait };
  const isRefused = isAsk(wait) && answers[wait] === 'no';
  return { kind: 'progress', pct, held: HELD[wait as keyof typeof HELD], ...(isRefused && { change: wait }) };
}

/** Below "teammatePhoneMedia.". */
export function modelLineKey(line: ModelLine): string {
  if (line.kind === 'ask') return ASK_KEYS[line.why];
  if (line.held) return HELD_KEYS[line.held];
  return line.pct === null ? 'ready.getting' : 'ready.gettingPct';
}

const ASK_KEYS = {
  cellular: 'ready.askCellular',
  lowData: 'ready.askLowData',
  storage: 'ready.askStorage',
};
const HELD_KEYS = {
  wifi: 'ready.heldWifi',
  offline: 'ready.heldOffline',
  lowData: 'ready.heldLowData',
  lowPower: 'ready.heldLowPower',
  space: 'ready.heldSpace',
  notNow: 'ready.heldNotNow',
};

/** It is here, or never comes. */
function isSettled({ canModel, published, photosOn, meaning }: PhoneModelFacts): boolean {
  return !canModel || !published || !photosOn || meaning === null || meaning === 'ready';
}

const isComing = (meaning: string | null): boolean => meaning === 'downloading' || meaning === 'loading';

function isAsk(wait: string): wait is ModelAsk {
  return (MODEL_ASKS as readonly string[]).includes(wait);
}
