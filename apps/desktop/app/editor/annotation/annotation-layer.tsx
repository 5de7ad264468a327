// The surface over a previewed page on which the person draws. The ink belongs to whoever shows the layer.
import { type PointerEvent, type ReactNode, useCallback, useEffect, useRef } from 'react';
import { findPreviewFrame } from '../presenting/preview-deck.ts';
import { type ContentScroll, followScroll } from './content-scroll.ts';
import {
  type AnnotationTool,
  addStroke,
  appendPoint,
  eraseAt,
  type Ink,
  type InkPoint,
  type InkStroke,
  makeStroke,
} from './ink.ts';
import { LASER_MS, type LaserPoint, paint } from './ink-painting.ts';

/**
 * The owner must hand the ink from `onInkChange` back as `ink`, or a finished stroke vanishes at
 * the next painting. The stroke in progress and the laser's trail never leave the layer's own
 * refs.
 */
export interface AnnotationLayerProps {
  tool: AnnotationTool;
  color: string;
  size: number;
  ink: Ink;
  onInkChange(ink: Ink): void;
}

export const ERASER_RADIUS = 12;
/** For as long after a pen's press, a touch is the hand that rests on the screen. */
const PALM_MS = 600;

export function AnnotationLayer(props: AnnotationLayerProps): ReactNode {
  const canvas = useRef<HTMLCanvasElement>(null);
  const latest = useRef(props);
  // Set on each render, because `repaint` is made once and would otherwise keep reading the first
  // props.
  latest.current = props;
  const scroll = useRef<ContentScroll | null>(null);
  // The id of the pointer that draws, or null. An id may be 0, so it is compared with null and not
  // tested for truth.
  const drawing = useRef<number | null>(null);
  const live = useRef<InkStroke | null>(null);
  const laser = useRef<LaserPoint[]>([]);
  // Makes the first touch count: no time has then passed since a pen's press that is shorter than
  // `PALM_MS`.
  const lastPen = useRef(Number.NEGATIVE_INFINITY);
  const frame = useRef(0);

  const repaint = useCallback(() => {
    // A frame is already asked for and will read the refs as they are then, so many moves between
    // two frames cost one painting.
    if (frame.current) return;
    frame.current = requestAnimationFrame((now) => {
      // Cleared before anything can return, or the check above would block each later painting.
      frame.current = 0;
      const surface = canvas.current;
      const context = surface?.getContext('2d');
      if (!surface || !context) return;
      laser.current = laser.current.filter(({ t }) => now - t < LASER_MS);
      const { clientWidth: width, clientHeight: height } = surface;
      const [x, y] = [scroll.current?.x() ?? 0, scroll.current?.y() ?? 0];
      const { ink } = latest.current;
      paint(context, width, height, devicePixelRatio, x, y, ink, live.current, laser.current, now);
      // The trail fades without any pointer event, so frames go on until its last point has
      // expired.
      if (laser.current.length) repaint();
    });
  }, []);

  useEffect(() => {
    const surface = canvas.current!;
    const followed = followScroll(findPreviewFrame(), repaint);
    scroll.current = followed;
    const sizes = new ResizeObserver(() => {
      // The bitmap is counted in device pixels: 300 CSS pixels at a ratio of 1.5 give 450. Setting
      // its size also empties the canvas, hence the repaint.
      surface.width = Math.round(surface.clientWidth * devicePixelRatio);
      surface.height = Math.round(surface.clientHeight * devicePixelRatio);
      repaint();
    });
    sizes.observe(surface);
    const turn = (event: WheelEvent) => {
      event.preventDefault();
      // A wheel that counts in lines is turned into pixels: 3 lines become 54.
      const unit = event.deltaMode === WheelEvent.DOM_DELTA_LINE ? 18 : 1;
      followed.scrollBy(event.deltaX * unit, event.deltaY * unit);
    };
    // Added by hand because `preventDefault` needs a listener that isn't passive, and React
    // registers its own wheel listener as passive.
    surface.addEventListener('wheel', turn, { passive: false });
    return () => {
      surface.removeEventListener('wheel', turn);
      sizes.disconnect();
      followed.end();
      cancelAnimationFrame(frame.current);
      // If the old handle stayed, `repaint` would take it for a waiting frame when the effect runs
      // again, and nothing more would be painted.
      frame.current = 0;
    };
  }, [repaint]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another ink is painted anew.
  useEffect(repaint, [props.ink, repaint]);

  /** Where the pointer is in the page's content. */
  const pointOf = (event: {
    clientX: number;
    clientY: number;
    pressure: number;
    pointerType: string;
  }): InkPoint => {
    // Adding the scroll ties the point to the content: a pointer at 300 over a canvas that starts
    // at 100, scrolled by 50, gives 250. `paint` takes the scroll off again.
    const box = canvas.current!.getBoundingClientRect();
    return {
      x: event.clientX - box.left + (scroll.current?.x() ?? 0),
      y: event.clientY - box.top + (scroll.current?.y() ?? 0),
      p: event.pointerType === 'pen' ? event.pressure : 0.5,
    };
  };
  const erase = ({ x, y }: InkPoint) => {
    const next = eraseAt(latest.current.ink, x, y, ERASER_RADIUS);
    // The next move may come before the owner has given the new ink back.
    latest.current = { ...latest.current, ink: next };
    latest.current.onInkChange(next);
  };

  const onPointerDown = (event: PointerEvent<HTMLCanvasElement>) => {
    const { pointerType, pointerId, button } = event;
    const now = performance.now();
    if (pointerType === 'touch') {
      // With a pen pressed at 1000 ms, a touch at 1400 is ignored and one at 1600 counts.
      if (now - lastPen.current < PALM_MS) return;
      // A second finger ends what the first, or the pen, has begun.
      if (drawing.current !== null) {
        // The unfinished stroke is dropped without a word to the owner. What an eraser has already
        // removed stays removed.
        live.current = null;
        drawing.current = null;
        repaint();
        return;
      }
    }
    if (pointerType === 'pen') lastPen.current = now;
    if (pointerType === 'mouse' && button !== 0) return;
    // Moves and the release still arrive here when the pointer leaves the canvas.
    event.currentTarget.setPointerCapture(pointerId);
    drawing.current = pointerId;
    const point = pointOf(event);
    const { tool, color, size } = latest.current;
    if (tool === 'eraser') {
      erase(point);
      return;
    }
    if (tool === 'laser') laser.current.push({ x: point.x, y: point.y, t: now });
    else live.current = makeStroke(strokeId(point), tool, color, size, [point]);
    repaint();
  };
  const onPointerMove = (event: PointerEvent<HTMLCanvasElement>) => {
    // Also turns away a pointer that only hovers, since `drawing` is null then.
    if (event.pointerId !== drawing.current) return;
    const { tool } = latest.current;
    if (tool === 'eraser') {
      erase(pointOf(event));
      repaint();
      return;
    }
    if (tool === 'laser') {
      const { x, y } = pointOf(event);
      laser.current.push({ x, y, t: performance.now() });
      repaint();
      return;
    }
    const stroke = live.current;
    if (!stroke) return;
    // The browser may merge several moves into one event. Taking them apart keeps a fast curve
    // round; when there are none, the event itself is the point.
    const moves = event.nativeEvent.getCoalescedEvents?.() ?? [];
    const points = (moves.length ? moves : [event.nativeEvent]).map(pointOf).reduce(appendPoint, stroke.points);
    // `appendPoint` answers the same list for a point that is too near, so identity shows that
    // nothing was added.
    if (points === stroke.points) return;
    live.current = { ...stroke, points };
    repaint();
  };
  const onPointerEnd = (event: PointerEvent<HTMLCanvasElement>) => {
    if (event.pointerId !== drawing.current) return;
    drawing.current = null;
    try {
      event.currentTarget.releasePointerCapture(event.pointerId);
    } catch {
      // The browser has let go of it already.
    }
    const stroke = live.current;
    live.current = null;
    // The stroke is made anew because its box still encloses only the first point; the moves
    // replaced just the points. With the old box, `paint` could skip the stroke and the eraser
    // could miss it. A cancelled pointer comes here too and keeps its stroke. The owner's new ink
    // then brings the repaint.
    if (stroke?.points.length) {
      const { id, tool, color, width, points } = stroke;
      const { ink, onInkChange } = latest.current;
      onInkChange(addStroke(ink, makeStroke(id, tool, color, width, points)));
    } else {
      repaint();
    }
  };

  return (
    <canvas
      ref={canvas}
      className="an-layer"
      data-testid="annotation-layer"
      style={{ cursor: props.tool === 'eraser' ? eraserCursor(ERASER_RADIUS) : 'crosshair' }}
      onPointerDown={onPointerDown}
      onPointerMove={onPointerMove}
      onPointerUp={onPointerEnd}
      onPointerCancel={onPointerEnd}
      onContextMenu={(event) => event.preventDefault()}
    />
  );
}

function strokeId({ x, y }: InkPoint): string {
  return `s${Date.now().toString(36)}-${Math.round(x)}-${Math.round(y)}`;
}

/** A ring as large as what it erases. */
export function eraserCursor(radius: number): string {
  // For a radius of 12 the picture is 28 wide, with 2 pixels spare on each side for the ring's
  // line. The hot spot is its middle, 14 14, where the eraser works.
  const size = 2 * radius + 4;
  const ring = `<svg xmlns="http://www.w3.org/2000/svg" width="${size}" height="${size}"><circle cx="${size / 2}" cy="${size / 2}" r="${radius}" fill="white" fill-opacity=".35" stroke="rgba(15,23,42,.85)" stroke-width="1.5"/></svg>`;
  return `url("data:image/svg+xml,${encodeURIComponent(ring)}") ${size / 2} ${size / 2}, cell`;
}
