/** Gestures that never got their release: the pointer was taken away, or another press came first. */
import { frameLog } from '../frame/frame-log.ts';
import { cancelGroupDrag } from '../multi-selection/group-drag.ts';
import { groupDragState } from '../multi-selection/group-drag-state.ts';
import { cancelBoxDrag, forgetBoxGesture, onBoxGestureEnd } from './box-gesture.ts';

/** A drag by the move handle, which follows its pointer by itself. */
export interface HandleDrag {
  pointerId: number;
  finish(cancelled: boolean): void;
}

/** A rectangle being drawn over a slide. */
export interface SlideMarquee {
  end(result: Element[] | null): void;
}

export let __liveHandleDrag: HandleDrag | null = null;
export let slideMarquee: SlideMarquee | null = null;
/** True from a press to its end; what happens meanwhile was started by the person. */
export let __userGestureActive = false;

export function setLiveHandleDrag(drag: HandleDrag | null): void {
  __liveHandleDrag = drag;
}

export function setSlideMarquee(marquee: SlideMarquee | null): void {
  slideMarquee = marquee;
}

export function setUserGestureActive(active: boolean): void {
  __userGestureActive = active;
}

/** On a new press, while a drag by the handle still waits for the end of an earlier one. */
export function endStaleHandleDrag(event: PointerEvent): void {
  const drag = __liveHandleDrag;
  if (!drag || !event.isPrimary) return;
  if (event.pointerId === drag.pointerId && event.pointerType !== 'mouse') return;
  frameLog.warn(
    '[touch-drag] a new press found the previous move-handle drag still armed; ending it',
    event.pointerType,
  );
  try {
    drag.finish(true);
  } catch (error) {
    __liveHandleDrag = null;
    frameLog.warn('[touch-drag] ending the stale move-handle drag failed', (error as Error).message);
  }
}

export function abandonGestures(): void {
  __userGestureActive = false;
  // A drag by the handle follows its own pointer.
  if (groupDragState?.pointerId === null) cancelGroupDrag();
  try {
    cancelBoxDrag();
    onBoxGestureEnd(false);
  } catch {
    forgetBoxGesture();
  }
  const marquee = slideMarquee;
  if (!marquee) return;
  try {
    marquee.end(null);
  } catch (error) {
    frameLog.warn('[slide-marquee] cancel failed', String(error).slice(0, 120));
  }
}
