/**
 * A line more on one page moves the text of every page behind it. While somebody writes, only pages that are seen follow, and
 * the next few with them; those further down keep the ends that they had, until the person pauses.
 */
import { beginningAfter, type FlowUnit, type PageEnd, type PagesOfText, pageEnds } from './page-ends.ts';

/** More than anybody sees at once. */
export const NEAR_PAGES = 8;

/** An end as it stands in the text: before this unit, or so far down in it. */
export interface StandingEnd {
  readonly unit: FlowUnit;
  readonly previous: FlowUnit | undefined;
  readonly inUnit: number | null;
  readonly room: number;
  readonly isForced: boolean;
}

/** So far the pages are right: up to this one, and down to this place in its text. */
export interface RightUntil {
  readonly page: number;
  readonly down: number;
}

/** Where the standing ends begin to differ from the right ones; null when they don't. `room` is what the last page has left. */
export function rightUntil(
  units: readonly FlowUnit[],
  standing: readonly StandingEnd[],
  room: number,
  first: number,
  height: number,
): RightUntil | null {
  let wrong = -1;
  const pages = pageEnds(units, first, height, (end, page) => {
    const stood = standing[page];
    const isRight =
      standsAt(end, units, stood) && isSame(end.room, stood!.room) && stood!.previous === units[end.next - 1];
    if (!isRight) wrong = page;
    return !isRight;
  });
  const page = wrong < 0 ? pages.ends.length : wrong;
  const right = pages.ends[page];
  const stood = standing[page];
  if (!right && !stood && isSame(pages.room, room)) return null;
  // With the same text on it, a page is too long or too short: only what lies below it is wrong.
  if (right ? standsAt(right, units, stood) : !stood) return { page, down: height };
  const start = page ? beginningAfter(pages.ends[page - 1]!, units, height) : first;
  const begins = right ? beginningAfter(right, units, height) : Number.POSITIVE_INFINITY;
  const begun = stood ? beginningOf(stood, units) : Number.POSITIVE_INFINITY;
  return { page, down: Math.min(begins, begun) - start };
}

/**
 * The ends to show for now, out of the right ones and those that stand, and how far they are the right ones. Null when it had
 * better be all of these. `first` and `height` are those of `pageEnds`; `countFrom` says how many are to follow from the first
 * one that stands wrong, at most `most`.
 */
export function endsForNow(
  units: readonly FlowUnit[],
  standing: readonly StandingEnd[],
  first: number,
  height: number,
  countFrom: (page: number) => number,
  most = NEAR_PAGES,
): { pages: PagesOfText; until: RightUntil } | null {
  let moved = -1;
  // Finding the right ones far below would have the browser measure lines that nobody sees.
  const { ends } = pageEnds(units, first, height, (end, page) => {
    if (moved < 0 && !standsAt(end, units, standing[page])) moved = page;
    return moved >= 0 && page - moved >= 2 * most;
  });
  if (moved < 0 || ends.length - moved <= 2 * most) return null;
  const near = ends.slice(0, moved + Math.min(countFrom(moved), most));
  const far: PageEnd[] = [];
  const places = new Map(units.map((unit, place) => [unit, place]));
  let start = beginningAfter(near.at(-1)!, units, height);
  for (const { unit, inUnit, isForced } of standing) {
    const next = places.get(unit);
    if (!next) continue;
    const at = unit.top + (inUnit ?? 0);
    // One that stands nearly where the last right one does is the same, and has moved.
    if (at < start + (far.length ? 0 : height / 2)) continue;
    const used = inUnit === null ? units[next - 1]!.bottom : at;
    const end = {
      next,
      cut: inUnit === null ? null : at,
      used,
      room: Math.max(0, start + height - used),
      isForced,
    };
    far.push(end);
    start = beginningAfter(end, units, height);
  }
  if (!far.length) return null;
  const used = units.at(-1)!.bottom;
  const pages = { ends: [...near, ...far], used, room: Math.max(0, start + height - used) };
  return { pages, until: { page: near.length, down: 0 } };
}

function standsAt(end: PageEnd, units: readonly FlowUnit[], standing: StandingEnd | undefined): boolean {
  const unit = units[end.next]!;
  if (standing?.unit !== unit) return false;
  const inUnit = end.cut === null ? null : end.cut - unit.top;
  return inUnit === null || standing.inUnit === null
    ? inUnit === standing.inUnit
    : isSame(inUnit, standing.inUnit);
}

function isSame(place: number, before: number): boolean {
  return Math.abs(place - before) < 0.1;
}

/** Where the text of the next page begins. It has no place any more when its first paragraph is gone. */
function beginningOf({ unit, inUnit }: StandingEnd, units: readonly FlowUnit[]): number {
  return units.includes(unit) ? unit.top + (inUnit ?? 0) : Number.NEGATIVE_INFINITY;
}
