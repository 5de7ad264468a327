/**
 * Where the pages of a text end, worked out from heights alone. Places are pixels in the text as it would stand on one
 * endless sheet.
 *
 *   pages of 100, blocks at 0-60, 70-90 and 100-160: the first page ends before the third, with 10 left empty
 */

/** A block that stays in one piece, or a text that can be cut between its lines. */
export interface FlowUnit {
  readonly top: number;
  readonly bottom: number;
  /** So much of the block that it begins stands above it, as a table's border does above the first row. */
  readonly lead?: number;
  /** So much of the block that it ends stands below it, and goes along to the next page. */
  readonly trail?: number;
  /** What follows begins a new page. */
  readonly endsPage?: boolean;
  /** A heading stands on the page of what it is about, unless it is high itself. */
  readonly keepsWithNext?: boolean;
  /** A row has the head of its table above it again when it begins a page: so high is that, if it isn't too high. */
  readonly headHeight?: number;
  /** A column section can be parted: wherever a page ends in it, or only when it begins its page. */
  readonly parts?: 'anywhere' | 'alone' | undefined;
  /** The lower edge of each line; empty for what can't be cut. Only asked where a page ends. */
  lines?(): readonly number[];
}

export interface PageEnd {
  /** The unit that the next page begins with, or goes on with. */
  readonly next: number;
  /** Where that unit is cut; null when it stands on the next page whole. */
  readonly cut: number | null;
  /** How far down the text of the ending page reaches, and what is left empty below. */
  readonly used: number;
  readonly room: number;
  /** The author ended the page, so the next one keeps the space above its first block. */
  readonly isForced: boolean;
}

export interface PagesOfText {
  ends: PageEnd[];
  /** How far down the text of the last page reaches, and what is left empty below. */
  used: number;
  room: number;
  /** A column section that must be parted before anything below it has a place, and the room that it has. */
  parted?: { unit: number; room: number };
}

/** Higher than this part of a page, a head is none: it needn't stand above what follows. Browsers print by the same rule. */
const MOST_OF_PAGE = 0.25;

/** How high the head is that is drawn once more above a unit with which a page begins. */
export function repeatedHead({ headHeight = 0 }: FlowUnit, height: number): number {
  return headHeight <= height * MOST_OF_PAGE ? headHeight : 0;
}

/** Where the page behind an end begins, as if its text ran on from there. `height` is how much fits on it. */
export function beginningAfter(
  { cut, isForced, used, next }: PageEnd,
  units: readonly FlowUnit[],
  height: number,
): number {
  const { top, lead = 0 } = units[next]!;
  return cut ?? (isForced ? used : top - lead - repeatedHead(units[next]!, height));
}

/**
 * `first` is where the text of the first page begins, `height` how much fits on a page. What lies behind the end at which
 * `isEnough` answers true is left out.
 */
export function pageEnds(
  units: readonly FlowUnit[],
  first: number,
  height: number,
  isEnough: (end: PageEnd, page: number) => boolean = () => false,
): PagesOfText {
  const ends: PageEnd[] = [];
  let isDone = false;
  let start = first;
  let used = first;
  /** The page can't end before this unit: it would be empty. */
  let earliest = 1;
  let at = 0;

  const end = (next: number, cut: number | null, isForced = false) => {
    const found = { next, cut, used, room: Math.max(0, start + height - used), isForced };
    ends.push(found);
    isDone = isEnough(found, ends.length - 1);
    start = beginningAfter(found, units, height);
    used = cut ?? (isForced ? used : units[next]!.top);
    earliest = next + 1;
    at = next;
  };

  while (at < units.length && !isDone) {
    const unit = units[at]!;
    const limit = start + height + ROUNDING;
    if (unit.bottom + (unit.trail ?? 0) > limit && !unit.endsPage) {
      const cut = cutOf(unit, start, limit);
      if (cut !== null) {
        used = cut;
        end(at, cut);
        continue;
      }
      if (unit.parts === 'anywhere' || (unit.parts && at < earliest)) {
        return { ends, used, room: 0, parted: { unit: at, room: start + height - Math.max(start, unit.top) } };
      }
      if (at >= earliest) {
        const next = withHeadings(units, at, earliest, height);
        if (next < at) used = lowest(units, earliest - 1, next);
        end(next, null);
        continue;
      }
      // Too tall for any page: the page it stands on is longer.
    }
    used = Math.max(used, unit.bottom);
    at++;
    if (unit.endsPage && at < units.length) end(at, null, true);
  }
  return { ends, used, room: Math.max(0, start + height - used) };
}

/** Measured heights are not exact. A print has no more room than the paper. */
const ROUNDING = 0.01;
/** No line is as low. */
const WITHIN_LINE = 0.5;

/** So many lines of a text stand on either side of a cut, as in print. */
const FEWEST_LINES = 2;

function cutOf(unit: FlowUnit, start: number, limit: number): number | null {
  const lines = unit.lines?.() ?? [];
  const begun = lines.filter((bottom) => bottom <= start + WITHIN_LINE).length;
  const fitting = lines.filter((bottom) => bottom <= limit).length;
  // Of three lines, a print leaves two, and one stands alone on the next page.
  const kept = Math.min(fitting, Math.max(lines.length, begun + 2 * FEWEST_LINES) - FEWEST_LINES);
  return kept - begun >= FEWEST_LINES ? lines[kept - 1]! : null;
}

/** Headings right above go along, but never all that the page holds. */
function withHeadings(units: readonly FlowUnit[], at: number, earliest: number, height: number): number {
  const goesAlong = ({ keepsWithNext, top, bottom }: FlowUnit) =>
    keepsWithNext && bottom - top <= height * MOST_OF_PAGE;
  let next = at;
  while (next > earliest && goesAlong(units[next - 1]!)) next--;
  return next === earliest && goesAlong(units[next - 1]!) ? at : next;
}

function lowest(units: readonly FlowUnit[], from: number, to: number): number {
  return Math.max(...units.slice(from, to).map(({ bottom }) => bottom));
}
