// The layer on which a spot is marked: everything but the spot is dimmed. The shape in progress and the ring of the
// brush follow the pointer without the editor being drawn again. With the keyboard, the arrows move the ring and
// Space or Enter sets it down and lifts it.
import {
  type KeyboardEvent,
  type PointerEvent,
  type ReactNode,
  useEffect,
  useLayoutEffect,
  useRef,
} from 'react';
import type { PictureSize } from '#shared/service/image-routes.ts';
import { useTranslation } from '../../../../core/words/provider.tsx';
import { within } from '../crop.ts';
import { canvasSize, pixelRatio } from '../draw-picture.ts';
import { paintShapes, tracePoints } from '../spot-mask.ts';
import {
  beginShape,
  brushPx,
  growShape,
  hasArea,
  isMarking,
  type Point,
  type SpotPen,
  type SpotShape,
  toUnit,
} from '../spot-shape.ts';
import { arrowStep } from './dragging.ts';

/**
 * Turns pointer and keyboard input into shapes and paints the dimming around them. Both kinds of
 * input go through `moveTo`, `setDown` and `lift`, which keep the place and the unfinished shape
 * in refs, so that moving causes no render. A finished shape leaves through `onShapes`, and the
 * new `shapes` that come back cause the next full paint.
 */
export interface SpotStageProps {
  isEnabled: boolean;
  pen: SpotPen;
  shapes: readonly SpotShape[];
  box: PictureSize;
  onShapes(shapes: SpotShape[]): void;
}

export function SpotStage({ isEnabled, pen, shapes, box, onShapes }: SpotStageProps): ReactNode {
  const { t } = useTranslation();
  const canvas = useRef<HTMLCanvasElement>(null);
  const ring = useRef<HTMLSpanElement>(null);
  // A canvas outside the document, made at the first paint and used again after that.
  const stencil = useRef<HTMLCanvasElement>(null);
  const growing = useRef<SpotShape | null>(null);
  // In fractions of the picture; it starts in the middle, so the keyboard has a place to begin.
  const place = useRef<Point>([0.5, 0.5]);
  const nextFrame = useRef(0);

  const paint = (): void => {
    // Drops a frame that is still waiting: it would repeat this paint, or draw the shapes of an
    // earlier render.
    cancelAnimationFrame(nextFrame.current);
    stencil.current ??= document.createElement('canvas');
    if (canvas.current) paintSpotlight(canvas.current, stencil.current, shapes, growing.current);
  };
  const paintSoon = (): void => {
    // However many moves arrive between two frames, only the last request is left to paint.
    cancelAnimationFrame(nextFrame.current);
    nextFrame.current = requestAnimationFrame(paint);
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: a canvas that changes its size is empty again.
  useLayoutEffect(paint, [shapes, box.width, box.height]);
  useEffect(() => () => cancelAnimationFrame(nextFrame.current), []);

  function moveTo(point: Point): void {
    place.current = point;
    if (ring.current)
      ring.current.style.transform = `translate(${point[0] * box.width}px, ${point[1] * box.height}px)`;
    // With nothing in progress both sides are null, and only the ring moves. `growShape` returns
    // the same object for a step that is too short, which saves a paint.
    const grown = growing.current && growShape(growing.current, point, box);
    if (grown === growing.current) return;
    growing.current = grown;
    paintSoon();
  }

  function setDown(): void {
    growing.current = beginShape(pen, place.current);
    paintSoon();
  }

  // Called on release, cancel, blur and by key. Clearing the ref first makes a second call
  // harmless and keeps the finished shape from being painted twice.
  function lift(): void {
    const shape = growing.current;
    growing.current = null;
    // New `shapes` repaint through the layout effect. A shape without area, such as a lasso of two
    // points, is dropped, and needs a paint of its own to take it off the canvas.
    if (shape && hasArea(shape)) onShapes([...shapes, shape]);
    else if (shape) paintSoon();
  }

  const follow = (event: PointerEvent): void => {
    if (event.isPrimary) moveTo(toUnit(event, event.currentTarget.getBoundingClientRect()));
  };
  const onPointerDown = (event: PointerEvent): void => {
    if (!isEnabled || event.button !== 0 || !event.isPrimary) return;
    event.currentTarget.setPointerCapture(event.pointerId);
    // Before `setDown`, which begins the shape at the last known place; otherwise it would start
    // where the pointer was before.
    follow(event);
    setDown();
  };
  const onKeyDown = (event: KeyboardEvent): void => {
    const step = arrowStep(event);
    const [x, y] = place.current;
    // From the middle, the right arrow leads to 0.51, with Shift to 0.55. If a shape is set down,
    // it grows along.
    if (step) moveTo([within(x + step[0], 0, 1), within(y + step[1], 0, 1)]);
    if (event.key !== ' ' && event.key !== 'Enter') return;
    event.preventDefault();
    // A held key repeats and would set down and lift in turn. The default is prevented even when
    // marking is disabled, so that Space doesn't scroll.
    if (!isEnabled || event.repeat) return;
    if (growing.current) lift();
    else setDown();
  };

  // The ring shows the brush at its true size: a radius of 0.035 on a box of 800 by 600 makes it
  // 56 pixels wide.
  const across = pen.tool === 'brush' ? 2 * brushPx(pen.radius, box) : POINTER_PX;
  return (
    <>
      <canvas ref={canvas} className="ie-layer ie-spotlight" {...canvasSize(box)} />
      <div
        className="ie-layer ie-drawing"
        role="application"
        aria-label={t('imageEditor.markHere')}
        aria-disabled={!isEnabled}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: it is drawn on with the keyboard too.
        tabIndex={0}
        data-tool={pen.tool}
        onPointerDown={onPointerDown}
        onPointerMove={follow}
        onPointerUp={lift}
        onPointerCancel={lift}
        onKeyDown={onKeyDown}
        onFocus={() => moveTo(place.current)}
        onBlur={lift}
      >
        <span ref={ring} className="ie-ring" data-erases={pen.erase || undefined} style={{ width: across }} />
      </div>
    </>
  );
}

const POINTER_PX = 12;

/**
 * The shapes are first put together on the stencil, because an erasing shape must take away from
 * the spot and not from the dimming. The finished spot is then cut out of the dimmed layer.
 */
function paintSpotlight(
  canvas: HTMLCanvasElement,
  stencil: HTMLCanvasElement,
  done: readonly SpotShape[],
  growing: SpotShape | null,
): void {
  const { width, height } = canvas;
  // Setting a canvas's size empties it, so this is done only on a change. The sizes must agree, as
  // the stencil is laid on unscaled.
  if (stencil.width !== width || stencil.height !== height) Object.assign(stencil, { width, height });
  const [context, spot] = [canvas.getContext('2d'), stencil.getContext('2d')];
  if (!context || !spot) return;
  const shapes = growing ? [...done, growing] : done;
  context.clearRect(0, 0, width, height);
  // Returns whether the attribute is now there. With nothing marked, or only erasing shapes, the
  // picture stays undimmed.
  if (!canvas.toggleAttribute('data-on', shapes.some(isMarking))) return;

  spot.clearRect(0, 0, width, height);
  paintShapes(spot, shapes, '#fff');
  context.fillStyle = 'rgba(17,17,19,0.42)';
  context.fillRect(0, 0, width, height);
  context.globalCompositeOperation = 'destination-out';
  context.drawImage(stencil, 0, 0);
  // The context keeps its mode between paints; left as it was, the next `fillRect` would erase
  // instead of dim.
  context.globalCompositeOperation = 'source-over';

  if (growing?.kind !== 'lasso') return;
  const ratio = pixelRatio();
  context.strokeStyle = '#fff';
  context.lineWidth = 2 * ratio;
  context.setLineDash([6 * ratio, 5 * ratio]);
  // The path stays open, so the dashes show the way drawn so far, while the fill closes the lasso
  // by itself.
  context.beginPath();
  tracePoints(context, growing.points);
  context.stroke();
}
