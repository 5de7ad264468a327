/**
 * A line more on one page moves the text of every page behind it. While somebody writes, only the next few pages follow;
 * those further down keep the ends that they had, until the person pauses.
 */
import { type FlowUnit, type PageEnd, type PagesOfText, pageEnds } from './page-ends.ts';

/** More than anybody sees at once. */
export const NEAR_PAGES = 8;

/** An end as it stands in the text: before this unit, or so far down in it. */
export interface StandingEnd {
  readonly unit: FlowUnit;
  readonly inUnit: number | null;
  readonly isForced: boolean;
}

/**
 * The ends to show for now, out of the right ones and those that stand. Null when it had better be the right ones. `first`
 * and `height` are those of `pageEnds`.
 */
export function endsForNow(
  units: readonly FlowUnit[],
  standing: readonly StandingEnd[],
  first: number,
  height: number,
): PagesOfText | null {
  let moved = -1;
  // Finding the right ones far below would have the browser measure lines that nobody sees.
  const { ends } = pageEnds(units, first, height, (end, page) => {
    if (moved < 0 && !standsAt(end, units, standing[page])) moved = page;
    return moved >= 0 && page - moved >= 2 * NEAR_PAGES;
  });
  if (moved < 0 || ends.length - moved <= 2 * NEAR_PAGES) return null;
  const near = ends.slice(0, moved + NEAR_PAGES);
  const far: PageEnd[] = [];
  const places = new Map(units.map((unit, place) => [unit, place]));
  let start = beginningAfter(near.at(-1)!, units);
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
    start = beginningAfter(end, units);
  }
  if (!far.length) return null;
  const used = units.at(-1)!.bottom;
  return { ends: [...near, ...far], used, room: Math.max(0, start + height - used) };
}

function standsAt(end: PageEnd, units: readonly FlowUnit[], standing: StandingEnd | undefined): boolean {
  const unit = units[end.next]!;
  if (standing?.unit !== unit) return false;
  const inUnit = end.cut === null ? null : end.cut - unit.top;
  return inUnit === null || standing.inUnit === null
    ? inUnit === standing.inUnit
    : Math.abs(inUnit - standing.inUnit) < 0.1;
}

function beginningAfter({ cut, isForced, used, next }: PageEnd, units: readonly FlowUnit[]): number {
  return cut ?? (isForced ? used : units[next]!.top);
}
