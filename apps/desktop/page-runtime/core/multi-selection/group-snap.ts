/**
 * What a group, or a single box, is drawn to while it is moved with Alt or Meta held: the edges and centres of what
 * stands near it. The lines are measured once, when the move begins.
 */
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import type { Box } from './page-place.ts';

/** So near to a line the group is drawn to it. */
export const SNAP_THRESHOLD = 6;

export interface SnappedMove {
  dx: number;
  dy: number;
  /** The lines that the group was drawn to, in viewport pixels. */
  guideX: number | null;
  guideY: number | null;
}

/** The box around what is moved, as it stood at the start. */
export let groupSnapUnionStart: Box | null = null;
/** Vertical and horizontal lines, in the order in which they were found. */
export const groupSnapTargetsX: number[] = [];
export const groupSnapTargetsY: number[] = [];
/** True while the group follows the pointer freely. */
export let groupSnapBypass = false;

export function setGroupSnapBypass(bypass: boolean): void {
  groupSnapBypass = bypass;
}

/** Finds the lines for moving these elements, which stand in `union` now, and switches snapping on. */
export function gatherGroupSnapTargets(members: readonly Element[], union: Box | null): void {
  forgetGroupSnap();
  groupSnapUnionStart = union;
  const { body } = document;
  const near = new Set<Element>();
  for (const { parentElement: parent } of members) {
    for (const el of parent?.children ?? []) near.add(el);
    for (const el of parent?.parentElement?.children ?? []) near.add(el);
  }
  for (const el of body.children) near.add(el);
  for (const el of near) {
    if (el.matches(`html, body, script, style, [${OVERLAY_ATTR}]`)) continue;
    if (members.some((member) => member.contains(el) || el.contains(member))) continue;
    const box = el.getBoundingClientRect();
    if (innerHeight && (box.bottom < -FAR_PX || box.top > innerHeight + FAR_PX)) continue;
    if (box.width || box.height) addLines(box);
  }
  const page = body.getBoundingClientRect();
  if (page.width > 0) addLines(page);
}

/** The same for lines that the caller has found. */
export function snapGroupTo(union: Box, vertical: readonly number[], horizontal: readonly number[]): void {
  forgetGroupSnap();
  groupSnapUnionStart = union;
  for (const x of vertical) groupSnapTargetsX.push(x);
  for (const y of horizontal) groupSnapTargetsY.push(y);
}

export function forgetGroupSnap(): void {
  groupSnapUnionStart = null;
  groupSnapBypass = false;
  groupSnapTargetsX.length = groupSnapTargetsY.length = 0;
}

/** How far the nearest pair of lines is apart. The first pair wins among equals; null when none is in reach. */
export function nearestGroupSnap(
  moving: readonly number[],
  targets: readonly number[],
): { adjust: number; line: number } | null {
  let best = SNAP_THRESHOLD + 1;
  let found: { adjust: number; line: number } | null = null;
  for (const at of moving) {
    for (const line of targets) {
      const away = Math.abs(line - at);
      if (away >= best) continue;
      best = away;
      found = { adjust: line - at, line };
    }
  }
  return found;
}

/** The move that the pointer asks for, drawn to the nearest lines. */
export function computeGroupSnap(dx: number, dy: number): SnappedMove {
  const union = groupSnapUnionStart;
  if (groupSnapBypass || !union) return { dx, dy, guideX: null, guideY: null };
  const { left, top, width, height } = union;
  const x = nearestGroupSnap(linesOf(left + dx, width), groupSnapTargetsX);
  const y = nearestGroupSnap(linesOf(top + dy, height), groupSnapTargetsY);
  return {
    dx: dx + (x?.adjust ?? 0),
    dy: dy + (y?.adjust ?? 0),
    guideX: x?.line ?? null,
    guideY: y?.line ?? null,
  };
}

/** What stands further above or below the window is not looked at. */
const FAR_PX = 80;

function linesOf(start: number, size: number): number[] {
  return [start, start + size / 2, start + size];
}

function addLines({ left, top, width, height }: DOMRect): void {
  groupSnapTargetsX.push(...linesOf(left, width));
  groupSnapTargetsY.push(...linesOf(top, height));
}
