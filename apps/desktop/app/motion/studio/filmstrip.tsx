// The scenes of an explainer in a row, each as wide as it is long. They are dragged into another order, and a tile's end is
// dragged to let its scene stay for longer.
import {
  type KeyboardEvent,
  type PointerEvent,
  type ReactNode,
  useEffect,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { commandLetter } from '#shared/frame/command-letter.ts';
import type { Landed } from './redraw.ts';
import { StillSlot } from './stills.tsx';
import {
  DRAG_PX,
  GAP,
  headX,
  holdFromDrag,
  leftEdges,
  ownHold,
  type PlacedTile,
  type PlannedScene,
  shiftOf,
  target,
  tileWidths,
} from './strip-layout.ts';
import type { StudioClock } from './studio-clock.ts';
import type { StudioTranslate } from './words.ts';

export interface ShownScene {
  id: string;
  /** By which people know it. */
  name: string;
  hold?: number;
}

export interface StudioFilmstripProps {
  t: StudioTranslate;
  plan: readonly PlannedScene[];
  scenes: readonly ShownScene[];
  stills: ReadonlyMap<string, HTMLElement>;
  chosen: string | null;
  landed: Landed | null;
  clock: StudioClock;
  onSelect(id: string): void;
  /** `before` is null for the end. */
  onMove(id: string, before: string | null): Promise<unknown> | undefined;
  onMoveBy(id: string, step: 1 | -1): void;
  onRemove(id: string): void;
  onHold(id: string, seconds: number): Promise<unknown> | undefined;
}

/**
 * A press on a tile, from pointer down to release. `from` is the tile's index and `x0` the
 * pointer's place at the press.
 */
interface Drag {
  id: string;
  from: number;
  x0: number;
  /** As far as the pointer has gone, and as far as the tile could follow it. */
  raw: number;
  dx: number;
  /**
   * Set once the pointer has gone DRAG_PX, and kept even if it comes back, so a drag never turns
   * into a click again.
   */
  moved: boolean;
  pointer: number;
  /**
   * The middles of all tiles as they stood at the press; the drop place is judged against these,
   * not against tiles that have moved aside.
   */
  centres: number[];
}

/**
 * A pull on a tile's end. `hold0` is the hold at the press and `hold` the one shown now; `dur` and
 * `width`, also from the press, give the scale between seconds and pixels.
 */
interface Trim {
  id: string;
  x0: number;
  hold0: number;
  hold: number;
  dur: number;
  width: number;
  /** Null once it was let go. */
  pointer: number | null;
}

/** Room in the strip for the ring around its first and last tile. */
const EDGE = 4;
/** A smaller change of a hold was none. */
const LEAST_TRIM = 0.25;

/**
 * Lays the scenes out by their planned length and turns gestures into calls to the owner. A drag
 * and a trim are each a piece of state, and neither begins while the other lasts. The strip
 * changes no scene itself: it shows the result ahead of time and drops its own version once the
 * owner's promise settles.
 */
export function StudioFilmstrip(props: StudioFilmstripProps): ReactNode {
  const { t, plan, stills, chosen, landed, clock, onSelect, onMove, onMoveBy, onRemove, onHold } = props;
  const strip = useRef<HTMLDivElement>(null);
  const tilesById = useRef(new Map<string, HTMLElement>());
  const [available, setAvailable] = useState(0);
  /** Where a tile was dropped, ahead of the page. */
  const [order, setOrder] = useState<readonly string[] | null>(null);
  const [drag, setDrag] = useState<Drag | null>(null);
  const [trim, setTrim] = useState<Trim | null>(null);

  // Measured before the first paint, so the tiles aren't seen laid out for a width of 0, and again
  // whenever the strip changes size.
  useLayoutEffect(() => {
    const measure = () => setAvailable(strip.current!.clientWidth - 2 * EDGE);
    measure();
    const sizes = new ResizeObserver(measure);
    sizes.observe(strip.current!);
    return () => sizes.disconnect();
  }, []);
  useEffect(() => {
    if (chosen) tilesById.current.get(chosen)?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  }, [chosen]);

  const scenes = useMemo(() => inOrder(props.scenes, order), [props.scenes, order]);
  const planned = (id: string) => plan.find((entry) => entry.id === id);
  // A scene the plan doesn't have yet is laid out as if it lasted 3 seconds.
  const tiles = useMemo<PlacedTile[]>(() => {
    const widths = tileWidths(
      scenes.map(({ id }) => plan.find((entry) => entry.id === id)?.dur ?? 3),
      available,
    );
    const lefts = leftEdges(widths);
    return scenes.map(({ id }, at) => ({ id, left: lefts[at]!, width: widths[at]! }));
  }, [scenes, plan, available]);
  const last = tiles.at(-1);
  const end = last ? last.left + last.width : 0;
  // The index the tile would have after the drop, or -1 while nothing is being dragged. It goes by
  // the pointer's full way, not by the tile's, which is held back at the ends.
  const dropAt = drag?.moved ? target(drag.centres, drag.from, drag.raw) : -1;
  // How many pixels the trimmed tile has gained. A scene of 4 s drawn 200 px wide whose hold goes
  // from 1 to 2 grows by 1 × 200 / 4 = 50 px; a shorter hold gives a negative number.
  const grown = trim ? ((trim.hold - trim.hold0) * trim.width) / trim.dur : 0;
  const trimmedAt = trim ? scenes.findIndex(({ id }) => id === trim.id) : -1;

  const press = (event: PointerEvent<HTMLElement>, at: number) => {
    // Only the main button starts a drag, and a press on the grip belongs to trimming.
    if (event.button !== 0 || drag || trim || (event.target as Element).closest('.vs-grip')) return;
    // With the pointer captured, its moves and its release come to this tile even when it has left
    // it.
    event.currentTarget.setPointerCapture(event.pointerId);
    const centres = tiles.map(({ left, width }) => left + width / 2);
    const { id } = scenes[at]!;
    setDrag({
      id,
      from: at,
      x0: event.clientX,
      raw: 0,
      dx: 0,
      moved: false,
      pointer: event.pointerId,
      centres,
    });
  };
  const move = (event: PointerEvent) => {
    // Without a drag the right side is undefined and matches no pointer, so mere hovering and a
    // second finger are both passed over.
    if (event.pointerId !== drag?.pointer) return;
    const raw = event.clientX - drag.x0;
    if (!drag.moved && Math.abs(raw) < DRAG_PX) return;
    const { left, width } = tiles[drag.from]!;
    // The tile stays within the row. With `left` 100, `width` 200 and `end` 700, it can go from
    // -100 to 400.
    setDrag({ ...drag, moved: true, raw, dx: Math.min(end - left - width, Math.max(-left, raw)) });
  };
  // Ends a press. Without movement it was a click and selects the scene; a drop in a new place
  // moves the scene and selects it; a drag brought back to its own place does neither.
  const release = (event: PointerEvent) => {
    if (event.pointerId !== drag?.pointer) return;
    setDrag(null);
    if (drag.moved && dropAt !== drag.from) {
      const others = scenes.map(({ id }) => id).filter((id) => id !== drag.id);
      // `dropAt` counts among the scenes without the dragged one. In a, b, c, dropping a at 2
      // leaves b, c; nothing stands at 2, so `before` is null and the new order is b, c, a.
      const before = others[dropAt] ?? null;
      const next = others.toSpliced(dropAt, 0, drag.id);
      setOrder(next);
      // A later drop has an order of its own.
      void Promise.resolve(onMove(drag.id, before)).then(() => setOrder((now) => (now === next ? null : now)));
    }
    if (!drag.moved || dropAt !== drag.from) onSelect(drag.id);
  };

  const pressGrip = (event: PointerEvent<HTMLElement>, at: number) => {
    // Otherwise the tile beneath would take the same press as the start of a drag.
    event.stopPropagation();
    const { id, hold } = scenes[at]!;
    // The hold at the start is worked out from the plan, so a scene without an entry there can't
    // be trimmed.
    const entry = planned(id);
    if (event.button !== 0 || drag || trim || !entry) return;
    event.currentTarget.setPointerCapture(event.pointerId);
    const hold0 = ownHold(entry, hold);
    const { width } = tiles[at]!;
    setTrim({ id, x0: event.clientX, hold0, hold: hold0, dur: entry.dur, width, pointer: event.pointerId });
  };
  const moveGrip = (event: PointerEvent) => {
    if (event.pointerId !== trim?.pointer) return;
    event.stopPropagation();
    // Reckoned from the hold at the press and the whole way since, so rounding doesn't add up from
    // move to move.
    const hold = holdFromDrag(trim.hold0, event.clientX - trim.x0, trim.dur, trim.width);
    if (hold !== trim.hold) setTrim({ ...trim, hold });
  };
  const releaseGrip = (event: PointerEvent) => {
    if (event.pointerId !== trim?.pointer) return;
    event.stopPropagation();
    const isChanged = Math.abs(trim.hold - trim.hold0) >= LEAST_TRIM;
    if (!isChanged) return setTrim(null);
    // The tile keeps its new length until the page has it.
    setTrim({ ...trim, pointer: null });
    // Until this settles `trim` is still set, so no other drag or trim can begin; with its pointer
    // null, later moves no longer alter it.
    void Promise.resolve(onHold(trim.id, trim.hold)).then(() => setTrim(null));
  };

  const keys = (event: KeyboardEvent, at: number) => {
    const { id } = scenes[at]!;
    const step = event.key === 'ArrowRight' ? 1 : event.key === 'ArrowLeft' ? -1 : null;
    if (event.ctrlKey || event.metaKey) {
      // A trim that was let go and waits for the page is no longer in the hand, so Ctrl+Z then
      // goes on to the studio's undo.
      const isHeld = drag !== null || typeof trim?.pointer === 'number';
      if (!isHeld || commandLetter(event.nativeEvent) !== 'z') return;
      // What was done last is what the hand is doing.
      setDrag(null);
      setTrim(null);
      // This mark tells the listeners further out that the key has been used.
      event.preventDefault();
      return;
    }
    // With Alt an arrow moves the scene; without it, the choice and the focus go to the neighbour,
    // and stop at either end.
    if (step && event.altKey) onMoveBy(id, step);
    else if (step) {
      const next = scenes[at + step];
      if (next) {
        onSelect(next.id);
        tilesById.current.get(next.id)?.focus();
      }
    } else if (event.key === 'Delete' || event.key === 'Backspace') onRemove(id);
    else if (event.key === 'Enter' || event.key === ' ') onSelect(id);
    else return;
    // Reached only for keys that were used here, which then don't scroll the page as well.
    event.preventDefault();
  };

  return (
    <div ref={strip} className="vs-strip" dir="ltr" data-testid="studio-strip">
      <div
        className="vs-tiles"
        role="group"
        aria-label={t('motion.studio.scenes')}
        style={{ width: end + grown }}
      >
        {scenes.map(({ id, name }, at) => {
          const { left, width } = tiles[at]!;
          const isDragged = drag?.moved === true && drag.id === id;
          const isTrimmed = at === trimmedAt;
          // The dragged tile's width and one gap: as far as the others move aside to open a place
          // for it.
          const step = drag ? tiles[drag.from]!.width + GAP : 0;
          const shift = isDragged ? drag.dx : dropAt >= 0 && drag ? shiftOf(at, drag.from, dropAt, step) : 0;
          // Tiles behind the trimmed one are pushed along by what it has gained.
          const x = left + shift + (trimmedAt >= 0 && at > trimmedAt ? grown : 0);
          // Tab stops at a single tile, the chosen one, or the first while none is chosen; the
          // arrow keys lead to the rest.
          return (
            <div
              key={id}
              ref={(el) => {
                if (el) tilesById.current.set(id, el);
                else tilesById.current.delete(id);
              }}
              className="vs-tile"
              role="button"
              tabIndex={id === chosen || (!chosen && at === 0) ? 0 : -1}
              aria-label={t('motion.studio.sceneNamed', { number: at + 1, name })}
              aria-pressed={id === chosen}
              aria-keyshortcuts="Alt+ArrowLeft Alt+ArrowRight Delete"
              data-scene={id}
              data-dragged={isDragged || undefined}
              style={{ width: width + (isTrimmed ? grown : 0), transform: `translateX(${x}px)` }}
              onPointerDown={(event) => press(event, at)}
              onPointerMove={move}
              onPointerUp={release}
              onPointerCancel={() => setDrag(null)}
              // Whoever has things read aloud presses without a pointer.
              onClick={(event) => event.detail === 0 && onSelect(id)}
              onKeyDown={(event) => keys(event, at)}
            >
              <StillSlot still={stills.get(id)} />
              {landed?.ids.includes(id) && <i key={landed.at} className="vs-ring" aria-hidden="true" />}
              <span className="vs-number">{at + 1}</span>
              {isTrimmed && (
                <output className="vs-hold">{t('motion.studio.seconds', { count: trim!.hold })}</output>
              )}
              <span
                className="vs-grip"
                title={t('motion.studio.trim')}
                onPointerDown={(event) => pressGrip(event, at)}
                onPointerMove={moveGrip}
                onPointerUp={releaseGrip}
                onPointerCancel={() => setTrim(null)}
              />
            </div>
          );
        })}
        <Playhead clock={clock} plan={plan} tiles={tiles} isHidden={Boolean(drag?.moved || trim)} />
      </div>
    </div>
  );
}

interface PlayheadProps {
  clock: StudioClock;
  plan: readonly PlannedScene[];
  tiles: readonly PlacedTile[];
  isHidden: boolean;
}

/** It moves with every frame, so nothing is drawn anew for it. */
function Playhead({ clock, plan, tiles, isHidden }: PlayheadProps): ReactNode {
  const head = useRef<HTMLSpanElement>(null);
  useLayoutEffect(() => {
    const place = () => {
      // Written straight to the element, past React's state.
      head.current!.style.transform = `translateX(${headX(plan, tiles, clock.get().t)}px)`;
    };
    // Placed at once, since a film standing still may send no tick. New tiles or a new plan run
    // the effect again, so the head also follows a changed layout.
    place();
    return clock.subscribe(place);
  }, [clock, plan, tiles]);
  return <span ref={head} className="vs-head" aria-hidden="true" hidden={isHidden} />;
}

/**
 * Puts the scenes into the dropped order as long as both hold the same ids. If the dropped order
 * is b, a, c but the scenes are now a, b, d, only two are found, and the scenes' own order holds.
 */
function inOrder(scenes: readonly ShownScene[], order: readonly string[] | null): readonly ShownScene[] {
  if (!order || order.length !== scenes.length) return scenes;
  const sorted = order.flatMap((id) => scenes.find((scene) => scene.id === id) ?? []);
  return sorted.length === scenes.length ? sorted : scenes;
}
