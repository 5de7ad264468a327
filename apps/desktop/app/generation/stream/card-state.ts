// The cards on which a generation is watched: what opened them, what they hold, and how each has ended.

export interface GenStreamState {
  /** In the order in which they were opened. */
  events: readonly GenStreamEvent[];
  nextSeq: number;
  /** Grows with each new card, so that the view can follow it. */
  appendTick: number;
}

export interface GenStreamEvent {
  id: string;
  /** Names the card. Only one of a kind is active at a time. */
  kind: string;
  status: 'active' | 'done' | 'cancelled';
  seq: number;
  data: CardData;
  summary?: unknown;
}

export type CardData = Readonly<Record<string, unknown>>;

export type GenStreamAction =
  | { type: 'reset' }
  | { type: 'open'; kind: string; data?: CardData }
  | { type: 'patch'; kind: string; data: CardData }
  | { type: 'settle'; kind: string; summary?: unknown; data?: CardData }
  | { type: 'cancel'; kind: string; summary?: unknown }
  /** Takes the active card away; with `superseded`, those that are done, too. */
  | { type: 'drop'; kind: string; superseded?: boolean };

export const emptyGenStream: GenStreamState = { events: [], nextSeq: 1, appendTick: 0 };

export function genStreamReducer(state: GenStreamState, action: GenStreamAction): GenStreamState {
  switch (action.type) {
    case 'reset':
      return emptyGenStream;
    case 'open':
      return opened(state, action.kind, action.data);
    case 'patch':
      return withActive(state, action.kind, (event) => ({ ...event, data: { ...event.data, ...action.data } }));
    case 'settle':
      return withActive(state, action.kind, (event) => ({
        ...ended(event, 'done', action),
        data: { ...event.data, ...action.data },
      }));
    case 'cancel':
      return withActive(state, action.kind, (event) => ended(event, 'cancelled', action));
    case 'drop': {
      const { kind, superseded } = action;
      const goes = ({ status }: GenStreamEvent) => status === 'active' || (superseded && status === 'done');
      const events = state.events.filter((event) => event.kind !== kind || !goes(event));
      return events.length === state.events.length ? state : { ...state, events };
    }
    default:
      return state;
  }
}

function opened(state: GenStreamState, kind: string, data?: CardData): GenStreamState {
  const isOpen = state.events.some((event) => event.kind === kind && event.status === 'active');
  if (isOpen) return data ? genStreamReducer(state, { type: 'patch', kind, data }) : state;
  const { events, nextSeq: seq, appendTick } = state;
  const event: GenStreamEvent = { id: `${kind}-${seq}`, kind, status: 'active', seq, data: data ?? {} };
  return { events: [...events, event], nextSeq: seq + 1, appendTick: appendTick + 1 };
}

/** An empty summary is one, too. */
function ended(
  event: GenStreamEvent,
  status: GenStreamEvent['status'],
  action: { summary?: unknown },
): GenStreamEvent {
  return { ...event, status, ...('summary' in action && { summary: action.summary }) };
}

function withActive(
  state: GenStreamState,
  kind: string,
  change: (event: GenStreamEvent) => GenStreamEvent,
): GenStreamState {
  const at = state.events.findIndex((event) => event.kind === kind && event.status === 'active');
  return at === -1 ? state : { ...state, events: state.events.with(at, change(state.events[at]!)) };
}

const MOST_VALUES = 16;
const LONGEST_VALUE = 500;

/** What of a card's data is written into the log of the run: plain, short values. Undefined when there are none. */
export function primitivesOf(data: CardData | undefined): CardData | undefined {
  const plain = Object.entries(data ?? {}).filter(
    ([, value]) =>
      typeof value === 'number' ||
      typeof value === 'boolean' ||
      (typeof value === 'string' && value.length <= LONGEST_VALUE),
  );
  return plain.length > 0 ? Object.fromEntries(plain.slice(0, MOST_VALUES)) : undefined;
}
