// How much of what the AI has made is still there once people have worked on it.
import type { EditSurvival } from '#shared/service/admin/analytics/data-quality.ts';
import type { CheckedPage } from '../../history/product-events.ts';
import { isShown } from './spread.ts';

const HOUR_MS = 3600_000;
const WINDOWS = [1, 6, 24, 72, 168];
/** A curve isn't drawn of fewer. */
const MIN_PAGES = 30;
const BUCKETS = [
  ['0–5m', 5 / 60],
  ['5m–1h', 1],
  ['1–6h', 6],
  ['6–24h', 24],
  ['1–3d', 72],
  ['3d+', Number.POSITIVE_INFINITY],
] as const;

/** Each figure spans enough workspaces by itself: few of the pages may be old enough for it, or changed at all. */
export function editSurvival(pages: readonly CheckedPage[], now: number): EditSurvival {
  const old = pages.filter((page) => isOld(page, WINDOWS[0]!, now));
  const suppressed = !isShown(old);
  const probed = suppressed ? [] : old;
  const edited = probed.filter((page) => isEdited(page, now));
  return {
    suppressed,
    generationsProbed: probed.length,
    dpoPairsHarvested: edited.filter((page) => page.fates.reworded > 0).length,
    meanSurvivalRatio: meanSurvival(probed, now),
    survivalByWindow: survivalByWindow(probed, now),
    editTypeBreakdown: fatesOf(probed, now),
    timeToFirstEditHistogram: isShown(edited) ? histogramOf(edited) : [],
  };
}

const isOld = ({ at }: CheckedPage, hours: number, now: number): boolean => at + hours * HOUR_MS <= now;
const isEdited = ({ firstEditAt }: CheckedPage, by: number): boolean =>
  firstEditAt !== null && firstEditAt <= by;

/** All windows are of the same pages, or it would seem that something comes back. */
function survivalByWindow(pages: readonly CheckedPage[], now: number): EditSurvival['survivalByWindow'] {
  const oldFor = (hours: number) => pages.filter((page) => isOld(page, hours, now));
  const longest = WINDOWS.findLast((hours) => isEnough(oldFor(hours))) ?? 0;
  const old = oldFor(longest);
  return WINDOWS.filter((hours) => hours <= longest).map((afterHours) => ({
    afterHours,
    ratio: meanSurvival(old, (page) => page.at + afterHours * HOUR_MS)!,
  }));
}

const isEnough = (pages: readonly CheckedPage[]): boolean => pages.length >= MIN_PAGES && isShown(pages);

/** A span is left out of which too few have something. */
function histogramOf(edited: readonly CheckedPage[]): EditSurvival['timeToFirstEditHistogram'] {
  return BUCKETS.flatMap(([bucket, hours], index) => {
    const from = BUCKETS[index - 1]?.[1] ?? 0;
    const those = edited.filter(({ at, firstEditAt }) => {
      const waited = (firstEditAt! - at) / HOUR_MS;
      return waited >= from && waited < hours;
    });
    return those.length === 0 || isShown(those) ? { bucket, count: those.length } : [];
  });
}

/** Of the elements of pages. What will be changed later is still there. */
function fatesOf(pages: readonly CheckedPage[], now: number): CheckedPage['fates'] {
  const sum = { kept: 0, reworded: 0, moved: 0, deleted: 0 };
  for (const page of pages) {
    const { kept, reworded, moved, deleted } = page.fates;
    if (!isEdited(page, now)) sum.kept += kept + reworded + moved + deleted;
    else {
      sum.kept += kept;
      sum.reworded += reworded;
      sum.moved += moved;
      sum.deleted += deleted;
    }
  }
  return sum;
}

function meanSurvival(
  pages: readonly CheckedPage[],
  by: number | ((page: CheckedPage) => number),
): number | null {
  if (pages.length === 0) return null;
  const left = pages.map((page) =>
    isEdited(page, typeof by === 'number' ? by : by(page)) ? page.survived : 1,
  );
  return left.reduce((sum, part) => sum + part, 0) / pages.length;
}
