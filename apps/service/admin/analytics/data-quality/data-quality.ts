// What the service has learnt from generations. A group of them is only told of once it spans some workspaces: nobody's own pages
// are to be known by it.
import type {
  DataQuality,
  Demand,
  QualityPoint,
  RepairRow,
} from '#shared/service/admin/analytics/data-quality.ts';
import type { CheckedPage } from '../../history/product-events.ts';
import { byDay, countriesOf, inRange } from '../measures/counted.ts';
import type { Question } from '../measures/question.ts';
import { editSurvival } from './edit-survival.ts';
import { isShown, MIN_WORKSPACES, workspacesOf } from './spread.ts';

/**
 * Turns the checked pages of the range into rates of clean and repaired ones, by day and by call,
 * model and prompt, and counts them by subject. The spread is tested again at each level, for the
 * range, for a day and for a group, because a wide whole can consist of narrow parts. The counts
 * in `kAnon` are given whatever the spread. `editSurvival` gets the unfiltered pages, as it makes
 * its own checks on narrower selections.
 */
const MOST_CELLS = 16;
const MOST_EVALUATIONS = 12;

export function dataQuality(question: Question): DataQuality {
  const { history, since, until, window } = question;
  const pages = inRange(question, history.checkedPages);
  // A range that spans too few empties trend, scorecard and demand together: 200 pages from 4
  // people give `totalCaptured` 200 and no rows.
  const shown = isShown(pages) ? pages : [];
  return {
    window,
    countries: countriesOf(inRange(question.anywhere, history.checkedPages)),
    kAnon: {
      totalCaptured: pages.length,
      distinctWorkspaces: workspacesOf(pages),
      kAnonMinWorkspaces: MIN_WORKSPACES,
    },
    trend: byDay(question, shown).flatMap(({ day, events }) => (isShown(events) ? pointOf(day, events) : [])),
    scorecard: scorecard(shown),
    demand: demand(shown),
    editSurvival: editSurvival(pages, until),
    // They are made of examples of our own.
    evaluations: history
      .evaluations(since)
      .slice(-MOST_EVALUATIONS)
      .reverse()
      .map(({ at, ...evaluation }) => ({ ...evaluation, at: new Date(at).toISOString() })),
  };
}

type Rates = Pick<QualityPoint, 'generations' | 'cleanRate' | 'repairSuccessRate' | 'repairRate'>;

function ratesOf(pages: readonly CheckedPage[]): Rates {
  const unclean = pages.filter(({ isClean }) => !isClean);
  // Repairs are counted among unclean pages only, so the rate can't exceed 1. Of 10 pages with 4
  // unclean and 3 of those repaired, `cleanRate` is 0.6, `repairRate` 0.4 and `repairSuccessRate`
  // 0.75.
  const repaired = unclean.filter(({ isRepaired }) => isRepaired).length;
  return {
    generations: pages.length,
    cleanRate: share(pages.length - unclean.length, pages.length),
    repairSuccessRate: share(repaired, unclean.length),
    repairRate: share(unclean.length, pages.length),
  };
}

/**
 * Null says that there was nothing to measure, where a division by zero would give NaN.
 */
const share = (part: number, whole: number): number | null => (whole > 0 ? part / whole : null);

const pointOf = (date: string, pages: readonly CheckedPage[]): QualityPoint => ({ date, ...ratesOf(pages) });

/** What is used most comes first. */
function scorecard(pages: readonly CheckedPage[]): RepairRow[] {
  return groupsOf(pages, ({ callId, model, promptHash }) => [callId, model, promptHash]).map((those) => {
    const { callId, model, promptHash } = those[0]!;
    const { generations, cleanRate, repairSuccessRate } = ratesOf(those);
    return { callId, model, promptAugHash: promptHash, generations, cleanRate, repairSuccessRate };
  });
}

function demand(pages: readonly CheckedPage[]): Demand {
  const groups = groupsOf(pages, ({ subject, contentType, gradeBand }) => [subject, contentType, gradeBand]);
  // The groups arrive sorted, so the cut keeps the largest. `totalClassified` also includes pages
  // of groups that were cut or withheld, so the cells may sum to less.
  return {
    cells: groups.slice(0, MOST_CELLS).map((those) => {
      const { subject, contentType, gradeBand } = those[0]!;
      return { subject, contentType, gradeBand, count: those.length };
    }),
    totalClassified: pages.length,
  };
}

/** The largest first, and none that spans too few workspaces. */
function groupsOf(pages: readonly CheckedPage[], wordsOf: (page: CheckedPage) => string[]): CheckedPage[][] {
  // The filter looks at people, not pages: 50 pages by 3 people are dropped, 5 pages by 5 people
  // stay.
  return [...Map.groupBy(pages, (page) => JSON.stringify(wordsOf(page))).values()]
    .filter(isShown)
    .sort((a, b) => b.length - a.length);
}
