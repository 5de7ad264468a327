// How much of the page's foot the shell's floating controls cover. The frame is told, and keeps slides clear of it.
import { type RefObject, useEffect, useRef } from 'react';
import type { SendToFrame } from '../frame/frame-target.ts';
import { onFrameReport } from '../reports/frame-reports.ts';

/** What floats over the page carries this attribute; its value names it. */
export const FLOATS_ATTR = 'data-lx-floats';
export const STAGE_FLOATERS = `[${FLOATS_ATTR}]`;

/** Kept free between a floating control and the slide. */
const GAP_PX = 12;
const MOST = 0.4;
const MEASURED_EVERY_MS = 1000;

/** A box in the shell's pixels. */
export interface Rect {
  left: number;
  top: number;
  right: number;
  bottom: number;
  width: number;
  height: number;
}

/** The height to keep free at the frame's bottom. Only what floats over its lower half counts. */
export function bottomReserve(frame: Rect, floaters: readonly Rect[]): number {
  if (frame.width <= 0 || frame.height <= 0) return 0;
  const covered = floaters
    .filter((floater) => overlap(frame, floater) && floater.top >= frame.top + frame.height / 2)
    .map((floater) => frame.bottom - floater.top + GAP_PX);
  return Math.round(Math.min(Math.max(0, ...covered), frame.height * MOST));
}

/** Boxes that only touch do not overlap, and one without an area overlaps nothing. */
export function overlap(a: Rect, b: Rect): boolean {
  if (a.width <= 0 || a.height <= 0 || b.width <= 0 || b.height <= 0) return false;
  return a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;
}

/** How many of the shell's pixels one pixel of the frame takes. */
export function frameScaleOf(frame: HTMLElement): number {
  return frame.getBoundingClientRect().width / frame.offsetWidth || 1;
}

export function useStageReserve(holder: RefObject<HTMLElement | null>, send: SendToFrame): void {
  const latest = useRef(send);
  latest.current = send;
  useEffect(() => {
    let sent: { bottom: number; frame: Element } | null = null;
    const measure = () => {
      const frame = holder.current?.querySelector('iframe');
      if (!frame) return;
      const floaters = [...document.querySelectorAll(STAGE_FLOATERS)].map((el) => el.getBoundingClientRect());
      const bottom = Math.round(bottomReserve(frame.getBoundingClientRect(), floaters) / frameScaleOf(frame));
      if (sent?.frame === frame && Math.abs(bottom - sent.bottom) < 2) return;
      sent = { bottom, frame };
      latest.current('stage:reserve', { bottom });
    };
    const measuring = measureNowAndThen(measure, MEASURED_EVERY_MS);
    // What was sent before a frame had started did not reach it.
    const endReports = onFrameReport('frame:ready', () => {
      sent = null;
      measuring.schedule();
    });
    return () => {
      endReports();
      measuring.end();
    };
  }, [holder]);
}

/**
 * Measures at once, whenever the window's size changes or a floating control comes or goes, and now and then for as long as something
 * on the screen changes: what has changed may still move. That needs no animation frame: one more would be drawn each time, mostly to
 * find that nothing has moved.
 */
export function measureNowAndThen(measure: () => void, everyMs: number): { schedule(): void; end(): void } {
  let frame = 0;
  const schedule = () => {
    cancelAnimationFrame(frame);
    frame = requestAnimationFrame(measure);
  };
  schedule();
  let timer: ReturnType<typeof setInterval> | undefined;
  let rounds = 0;
  const follow = () => {
    rounds = ROUNDS_AFTER_CHANGE;
    timer ??= setInterval(() => {
      if (!document.hidden) measure();
      if (--rounds > 0) return;
      clearInterval(timer);
      timer = undefined;
    }, everyMs);
  };
  follow();
  const following = { schedule, follow };
  followers.add(following);
  changes ??= watchScreen();
  window.addEventListener('resize', schedule);
  return {
    schedule,
    end() {
      cancelAnimationFrame(frame);
      clearInterval(timer);
      window.removeEventListener('resize', schedule);
      followers.delete(following);
      if (followers.size) return;
      changes?.disconnect();
      changes = null;
    },
  };
}

/** All of them hear of changes from one observer. */
const followers = new Set<{ schedule(): void; follow(): void }>();
let changes: MutationObserver | null = null;

function watchScreen(): MutationObserver {
  const observer = new MutationObserver((records) => {
    // The page makes room for a control as it comes, and not a second later under somebody's hand.
    const isControl = records.some(({ addedNodes, removedNodes }) =>
      [...addedNodes, ...removedNodes].some(holdsFloater),
    );
    for (const { schedule, follow } of followers) {
      if (isControl) schedule();
      follow();
    }
  });
  observer.observe(document.documentElement, { subtree: true, childList: true, attributeFilter: MOVING_ATTRS });
  return observer;
}

function holdsFloater(node: Node): boolean {
  return (
    node instanceof Element && (node.matches(STAGE_FLOATERS) || node.querySelector(STAGE_FLOATERS) !== null)
  );
}

/** By then, what comes into place has come to rest. */
const ROUNDS_AFTER_CHANGE = 3;
/** By these, the shell's pieces come, go and move. */
const MOVING_ATTRS = ['class', 'style', 'hidden', 'open', 'data-at', 'data-open', 'data-comments-shown'];
