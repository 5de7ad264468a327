// What the teammate is doing, by what has happened.
import {
  COMPANION_LOOK_GIVE_UP_MS,
  COMPANION_SEND_GIVE_UP_MS,
  type CompanionState,
  type CompanionTitle,
} from './view.ts';

/** An ask that waits on the person. */
export interface OpenNeed {
  targetId: string;
  askId: string;
  /** Who asks, as they are called. */
  who: string | null;
  /** Nobody tells when it has passed. */
  until: number;
  askedAt: number;
  /** A computer may still look for it. */
  isPending: boolean;
}

export type CompanionEvent = { at: number } & (
  | { type: 'status'; signedIn: boolean; paused: boolean }
  | { type: 'ask-arrived'; targetId: string }
  | { type: 'my-ask'; askId: string }
  | { type: 'ask-searched'; targetId: string; outcome: 'offered' | 'skipped' }
  | { type: 'decided'; targetId: string; decision: string }
  | { type: 'arrived'; askId: string | null; who: string | null }
  /** All that wait now. */
  | { type: 'needs'; needs: readonly OpenNeed[] }
  /** What the person has asked for was answered, with a file or without. */
  | { type: 'answered'; askId: string }
  | { type: 'progress'; targetId: string; pct: number | null }
  | { type: 'sent'; targetId: string }
  /** A file has gone, or won't go. Whatever else is on its way says so with its next part. */
  | { type: 'way-over' }
);

/** With what the view doesn't need, but the next event does. */
export interface CompanionMemory extends CompanionState {
  needs: Readonly<Record<string, true>>;
  /** By target, also of those that were answered meanwhile. */
  names: Readonly<Record<string, string | null>>;
  looking: { since: number; for: readonly string[] } | null;
  sending: { since: number; pct: number | null; targetId: string } | null;
}

const MOMENT_MS = 5000;
const FOUND_MS = 2500;

export const companionInitial: CompanionMemory = {
  signedIn: false,
  paused: false,
  needs: {},
  names: {},
  looking: null,
  sending: null,
  moment: null,
  foundUntil: null,
  fillAt: null,
  reducedMotion: false,
};

/** The same state when nothing has changed. */
export function companionReduce(state: CompanionMemory, event: CompanionEvent): CompanionMemory {
  const { at } = event;
  const momentOf = (title: CompanionTitle) => ({ moment: { until: at + MOMENT_MS, title } });
  switch (event.type) {
    case 'status': {
      const { signedIn, paused } = event;
      if (state.signedIn === signedIn && state.paused === paused) return state;
      const kept = signedIn ? state : { ...companionInitial, reducedMotion: state.reducedMotion };
      return { ...kept, signedIn, paused };
    }
    case 'ask-arrived':
      return {
        ...lookingFor(state, event.targetId, at),
        needs: { ...state.needs, [event.targetId]: true },
      };
    case 'my-ask':
      return lookingFor(state, event.askId, at);
    case 'ask-searched': {
      const { targetId, outcome } = event;
      const looked = notSending(without(state, targetId), targetId);
      // Answered meanwhile.
      if (!state.needs[targetId]) return looked;
      const count = Object.keys(state.needs).length;
      const who = state.names[targetId] ?? null;
      return {
        ...looked,
        ...momentOf(count > 1 ? { kind: 'asking-many', count } : { kind: 'asking', who }),
        ...(outcome === 'offered' && { foundUntil: at + FOUND_MS }),
      };
    }
    case 'decided': {
      const looked = notSending(without(state, event.targetId), event.targetId);
      if (!state.needs[event.targetId]) return looked;
      const { [event.targetId]: _, ...needs } = state.needs;
      const isAsking = state.moment?.title.kind.startsWith('asking');
      return { ...looked, needs, ...(isAsking && { moment: null }) };
    }
    case 'answered':
      return without(state, event.askId);
    case 'arrived':
      return {
        ...(event.askId ? without(state, event.askId) : state),
        ...momentOf({ kind: 'from', who: event.who }),
        foundUntil: at + FOUND_MS,
      };
    case 'needs': {
      const names = Object.fromEntries(event.needs.map(({ targetId, who }) => [targetId, who]));
      const needs = Object.fromEntries(event.needs.map(({ targetId }) => [targetId, true as const]));
      const { moment } = state;
      const [only, ...more] = event.needs;
      // Who it is becomes known a moment after the ask.
      const isNamed = moment?.title.kind === 'asking' && only && !more.length;
      return {
        ...state,
        needs,
        names: { ...state.names, ...names },
        ...(isNamed && { moment: { ...moment, title: { kind: 'asking', who: only.who } } }),
      };
    }
    case 'progress': {
      // The last part may be told after the file has gone.
      if (!state.sending && event.pct !== null && event.pct >= 100) return state;
      const { since } = notLongAgo(state.sending, at, COMPANION_SEND_GIVE_UP_MS) ?? { since: at };
      return { ...state, sending: { since, pct: event.pct, targetId: event.targetId } };
    }
    case 'way-over':
      return state.sending ? { ...state, sending: null } : state;
    case 'sent':
      return {
        ...state,
        sending: null,
        ...momentOf({ kind: 'sent', who: state.names[event.targetId] ?? null }),
      };
  }
}

function lookingFor(state: CompanionMemory, id: string, at: number): CompanionMemory {
  const before = notLongAgo(state.looking, at, COMPANION_LOOK_GIVE_UP_MS);
  const { since = at, for: others = [] } = before ?? {};
  return {
    ...state,
    looking: { since, for: [...others.filter((other) => other !== id), id] },
    fillAt: before ? state.fillAt : at,
  };
}

/** What isn't shown any more begins anew. */
function notLongAgo<T extends { since: number }>(begun: T | null, at: number, givesUpMs: number): T | null {
  return begun && at - begun.since < givesUpMs ? begun : null;
}

/** It isn't looked for any more. */
function without(state: CompanionMemory, id: string): CompanionMemory {
  const { looking } = state;
  if (!looking?.for.includes(id)) return state;
  const left = looking.for.filter((other) => other !== id);
  return left.length
    ? { ...state, looking: { ...looking, for: left } }
    : { ...state, looking: null, fillAt: null };
}

/** Its file couldn't go, or isn't wanted any more. */
function notSending(state: CompanionMemory, targetId: string): CompanionMemory {
  return state.sending?.targetId === targetId ? { ...state, sending: null } : state;
}
