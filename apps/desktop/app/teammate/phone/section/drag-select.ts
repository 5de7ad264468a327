// Picks photos by dragging over their tiles. A finger that rests on a tile, or moves sideways while photos are being picked,
// begins a run; any other movement scrolls the list.

export type Gesture =
  | { k: 'idle' }
  /** A finger is down on a tile. */
  | { k: 'press'; id: string; x: number; y: number }
  | { k: 'scroll' }
  | { k: 'run'; anchor: string; mode: 'add' | 'remove'; base: readonly string[]; last: string };

export type GestureEvent =
  | { type: 'down'; id?: string; x: number; y: number }
  /** It has rested there. */
  | { type: 'hold' }
  | { type: 'move'; x: number; y: number; id?: string }
  | { type: 'up' }
  | { type: 'cancel' };

export interface GestureContext {
  selecting: boolean;
  picked: readonly string[];
  /**
   * Asked only when a tile would be added; one that is already picked can be put back whatever
   * this answers.
   */
  canTake(id: string): boolean;
  /** Drags pick nothing. */
  noRuns?: boolean;
  /** The tiles as they are shown. */
  order: readonly string[];
}

export type GestureEffect =
  | { do: 'select-on' }
  | { do: 'haptic' }
  | { do: 'swallow-click' }
  | { do: 'refused'; id: string }
  | { do: 'set'; ids: readonly string[] }
  | { do: 'hold-scroll' };

export const IDLE: Gesture = { k: 'idle' };
/**
 * The distance has to be greater than this: 6 across and 5 down is about 7.8 and still a press, 6
 * and 6 is about 8.5 and a movement.
 */
export const SLOP_PX = 8;

export interface GestureStep {
  g: Gesture;
  /** In this order. */
  fx: GestureEffect[];
}

/**
 * Touches nothing outside itself: it returns the next gesture and the effects to carry out, and
 * expects that gesture back with the next event.
 */
export function step(gesture: Gesture, event: GestureEvent, context: GestureContext): GestureStep {
  switch (event.type) {
    case 'down': {
      const { id, x, y } = event;
      // A finger that lands beside the tiles can't begin a run, as neither a hold nor a move leads
      // out of 'scroll'.
      return { g: id === undefined ? { k: 'scroll' } : { k: 'press', id, x, y }, fx: [] };
    }
    case 'hold':
      return gesture.k === 'press' ? held(gesture.id, context) : { g: gesture, fx: [] };
    case 'move':
      if (gesture.k === 'press') return movedFromPress(gesture, event, context);
      if (gesture.k !== 'run') return { g: gesture, fx: [] };
      return reached(gesture, event.id, context, [{ do: 'hold-scroll' }]);
    case 'up':
      // Only a run swallows the click here. A plain press ends without effects, so its click still
      // reaches the tile.
      return { g: IDLE, fx: gesture.k === 'run' ? [{ do: 'swallow-click' }] : [] };
    case 'cancel':
      return { g: IDLE, fx: [] };
    default:
      return { g: gesture, fx: [] };
  }
}

function held(id: string, context: GestureContext): GestureStep {
  const { selecting, picked, canTake, noRuns } = context;
  const isFree = canTake(id);
  const isPicked = picked.includes(id);
  // Selecting is switched on before anything is set, because effects are carried out in order.
  // `startRun` appends its 'set' to this same array.
  const fx: GestureEffect[] = [
    ...(selecting ? [] : [{ do: 'select-on' } as const]),
    { do: 'haptic' },
    { do: 'swallow-click' },
    ...(isFree || isPicked ? [] : [{ do: 'refused', id } as const]),
  ];
  if (!noRuns) return { g: startRun(id, context, fx), fx };
  // Without runs, a hold picks its tile only when it is what switches selecting on; later holds
  // leave the picks as they are.
  if (!selecting && isFree && !isPicked) fx.push({ do: 'set', ids: [...picked, id] });
  return { g: { k: 'scroll' }, fx };
}

function movedFromPress(
  press: Extract<Gesture, { k: 'press' }>,
  { x, y, id }: Extract<GestureEvent, { type: 'move' }>,
  context: GestureContext,
): GestureStep {
  const [aside, along] = [Math.abs(x - press.x), Math.abs(y - press.y)];
  if (Math.hypot(aside, along) <= SLOP_PX) return { g: press, fx: [] };
  // Equal distances go to the list: 10 across and 10 down scrolls.
  if (!context.selecting || context.noRuns || aside <= along) return { g: { k: 'scroll' }, fx: [] };
  const fx: GestureEffect[] = [{ do: 'hold-scroll' }, { do: 'swallow-click' }];
  // `startRun` has put its own 'set' into `fx` by the time `reached` reads it. From b to d that
  // may give [b] and then [b, c, d]; the later one holds.
  return reached(startRun(press.id, context, fx), id, context, fx);
}

type Run = Extract<Gesture, { k: 'run' }>;

function reached(run: Run, id: string | undefined, context: GestureContext, fx: GestureEffect[]): GestureStep {
  // Between tiles, or still on the same one, the picks stay and no further 'set' is sent.
  if (id === undefined || id === run.last) return { g: run, fx };
  // Worked out from the picks before the run, not from the last result, so dragging back lets go
  // of tiles that were passed.
  const ids = runSelect(context.order, run.base, run.anchor, id, run.mode, context.canTake);
  return { g: { ...run, last: id }, fx: [...fx, { do: 'set', ids }] };
}

/** Adds its first effect to `effects`. */
export function startRun(id: string, context: GestureContext, effects: GestureEffect[]): Run {
  const { picked, order, canTake } = context;
  const mode = runModeFor(picked, id);
  const ids = runSelect(order, picked, id, id, mode, canTake);
  // One tile changes the length by one or not at all; an equal length means that it couldn't be
  // taken or isn't in the order.
  if (ids.length !== picked.length) effects.push({ do: 'set', ids });
  return { k: 'run', anchor: id, mode, base: [...picked], last: id };
}

/** A run that begins on a picked tile puts its tiles back. */
function runModeFor(picked: readonly string[], anchor: string): Run['mode'] {
  return picked.includes(anchor) ? 'remove' : 'add';
}

/** The picks after a drag from `anchor` to `at`, whatever lay between them before. */
export function runSelect(
  order: readonly string[],
  base: readonly string[],
  anchor: string,
  at: string,
  mode: Run['mode'],
  canTake: (id: string) => boolean,
): readonly string[] {
  const ends = [order.indexOf(anchor), order.indexOf(at)];
  // Either end may be gone when the tiles shown have changed during the drag; the picks from
  // before the run then stand.
  if (ends.includes(-1)) return base;
  // Taking the lower and higher index lets a run go backwards. New picks follow the order on
  // screen: dragging from c to a adds a, b, c.
  const span = order.slice(Math.min(...ends), Math.max(...ends) + 1);
  if (mode === 'remove') return base.filter((id) => !span.includes(id));
  return [...base, ...span.filter((id) => !base.includes(id) && canTake(id))];
}
