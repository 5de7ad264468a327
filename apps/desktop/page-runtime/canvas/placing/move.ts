/**
 * Moves a placed box for good: a drag has only shown it moved, an arrow key hasn't even done that. The box gets new
 * coordinates in the unit that the page uses for them, and stays inside its container where the page asks for that.
 */
import { writeStyle, writtenStyle } from '#shared/page/dom/written-style.ts';
import type { UndoEntry } from '#shared/page/edit-operation.ts';
import type { MoveRoom } from '../../core/neighbours/canvas.ts';
import { styleStep } from '../../core/operations/style-step.ts';
import { contractProfileFor } from '../layout-contexts.ts';
import { boxIn, containerOf, drawnShift, lengthFor, writtenSize } from './box-units.ts';
import { connectorFollowOps } from './connector-follow.ts';

/**
 * The way is measured on the screen. `startTransform` is the element's own transform from before it was shown moved.
 * Answers the changes, for the caller to post and record.
 */
export function commitAbsoluteMove(
  el: HTMLElement,
  { dx, dy }: { dx: number; dy: number },
  startTransform: string,
): UndoEntry[] {
  const container = containerOf(el);
  if (!container) return [];
  if (writtenStyle(el, 'transform') !== startTransform) writeStyle(el, 'transform', startTransform);
  const start = boxIn(el);
  const shift = drawnShift(el);
  const stays = staysInside(el);
  const along = (from: number, by: number, shift: number, size: number, room: number) => {
    const to = from + by / container.scale;
    return by && stays ? Math.max(0, Math.min(to + shift, room - size)) - shift : to;
  };
  const left = along(start.left, dx, shift.x, start.width, container.width);
  const top = along(start.top, dy, shift.y, start.height, container.height);
  const steps = [
    ...(isSame(left, start.left) ? [] : styleStep(el, 'left', lengthFor(el, 'left', left, container))),
    ...(isSame(top, start.top) ? [] : styleStep(el, 'top', lengthFor(el, 'top', top, container))),
  ];
  if (!steps.length) return [];
  // A box that is held at its other edge too, or is as wide as its words find room, would change its size on the way.
  const moved = boxIn(el);
  for (const side of ['width', 'height'] as const) {
    if (Math.abs(moved[side] - start[side]) < 0.1) continue;
    steps.push(...styleStep(el, side, lengthFor(el, side, writtenSize(el, side, start[side]), container)));
  }
  return [...steps, ...connectorFollowOps(el)];
}

export function roomToMove(el: HTMLElement): MoveRoom | null {
  const container = staysInside(el) ? containerOf(el) : null;
  if (!container) return null;
  const { left, top, width, height } = boxIn(el);
  const shift = drawnShift(el);
  const { scale } = container;
  return {
    left: Math.min(0, -(left + shift.x) * scale),
    top: Math.min(0, -(top + shift.y) * scale),
    right: Math.max(0, (container.width - width - left - shift.x) * scale),
    bottom: Math.max(0, (container.height - height - top - shift.y) * scale),
  };
}

export function readInlineTransform(el: Element): string {
  return writtenStyle(el, 'transform');
}

/** A transform that also moves by so many pixels. Moving once more changes the same term. */
export function composeTranslate(transform: string, dx: number, dy: number): string {
  const [moved, x = '0', y = '0'] = /^\s*translate\(\s*(-?[\d.]+)px\s*(?:,\s*(-?[\d.]+)px\s*)?\)/.exec(
    transform,
  ) ?? [''];
  const rest = transform.slice(moved.length).trim();
  const [toX, toY] = [tidy(Number(x) + dx), tidy(Number(y) + dy)];
  return toX || toY ? `translate(${toX}px, ${toY}px) ${rest}`.trim() : rest;
}

function staysInside(el: Element): boolean {
  return contractProfileFor(el)?.bounds === 'clamp-to-container';
}

function isSame(a: number, b: number): boolean {
  return Math.abs(a - b) < 0.005;
}

function tidy(px: number): number {
  return Math.round(px * 1000) / 1000;
}
