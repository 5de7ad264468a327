// What is told of an attempt to create something: which cards were shown, what was pressed, how it ended. Shapes only: kinds,
// steps, counts and lengths, never what somebody typed or attached.

export const CREATE_FLOW_LOG_LIMITS = {
  /** Events in one request. */
  batch: 40,
  /** Characters of a text in an event. */
  text: 120,
  /** Entries of what an event tells. */
  fields: 20,
  /** What whoever receives them keeps: so many runs, and so many events of each. */
  runs: 500,
  events: 2000,
};

export type FlowOutcome = 'completed' | 'abandoned' | 'failed';
export type FlowDetail = Record<string, unknown>;

export interface CreateFlowEvent {
  type: 'card' | 'action' | 'end';
  /** The card's kind, the action's name or the outcome. */
  kind: string;
  payload: FlowDetail;
  /** Its number within the run, from 1. */
  seq: number;
  /** In milliseconds since the epoch. */
  at: number;
}

/** Where a run was asked for. */
export interface RunOrigin {
  surface?: string;
  outputType?: string;
  outputSource?: string;
  chatThread?: string;
}

/** The kind of window that a run takes place in. */
export interface ClientContext extends RunOrigin {
  browser?: string | null;
  os?: string | null;
  device?: string | null;
  /** Such as "1280x720". */
  viewport?: string | null;
  tz?: string | null;
  locale?: string | null;
  appVersion?: string;
  platform?: 'desktop' | 'web';
  source?: string;
  campaign?: string;
}

/** The run that a batch of events belongs to. */
export interface CreateFlowSession {
  id: string;
  flow: string;
  workspaceId: string | null;
  startedAt: number;
  client: ClientContext;
  createSessionId: string | null;
}

/** Numbers, yes or no and null stay as they are; everything else is a short text. */
export function clip(value: unknown): unknown {
  if (value === null || value === undefined || typeof value === 'number' || typeof value === 'boolean')
    return value;
  const text = typeof value === 'object' ? JSON.stringify(value) : String(value);
  return text.slice(0, CREATE_FLOW_LOG_LIMITS.text);
}

export function clipped(detail: FlowDetail = {}): FlowDetail {
  return Object.fromEntries(Object.entries(detail).map(([name, value]) => [name, clip(value)]));
}

/** For whoever receives it: anybody can send one. Null when it is none. */
export function flowEventIn(value: unknown): CreateFlowEvent | null {
  const { text, fields } = CREATE_FLOW_LOG_LIMITS;
  const { type, kind, payload, seq, at } = Object(value) as CreateFlowEvent;
  const isEvent = ['card', 'action', 'end'].includes(type) && typeof kind === 'string' && Number.isFinite(at);
  if (!isEvent || !Number.isSafeInteger(seq) || seq < 1) return null;
  const few = (given: object): [string, unknown][] => Object.entries(given).slice(0, fields);
  const kept = few(Object(payload)).map(([name, given]): [string, unknown] => [
    name.slice(0, text),
    name === 'data' && given !== null && typeof given === 'object'
      ? clipped(Object.fromEntries(few(given)))
      : clip(given),
  ]);
  return { type, kind: kind.slice(0, text), payload: Object.fromEntries(kept), seq, at };
}
