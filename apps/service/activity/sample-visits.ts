// Visits to the sample sites, the same on every day that is asked: more at weekends, and a few more each week.
import { isMainPageName, leafOf, parentOf } from '#shared/files/drive-path.ts';
import type { DayVisits, RankedRow, WorkspaceActivity } from '#shared/service/activity.ts';
import { accountOf, type Person } from '../accounts/people.ts';
import { sitesOf } from '../publishing/published-sites.ts';
import { isSeen } from '../sharing/seen-store.ts';
import { pageIdOf } from '../workspaces/page-id.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';

const DAY = 86_400_000;
/**
 * The upper limit, and also what is taken when no usable number of days is asked for.
 */
const MOST_DAYS = 90;
/**
 * Indexed by getUTCDay, so the list starts with Sunday at 1.5 and ends with Saturday at 1.6.
 */
const BY_WEEKDAY = [1.5, 0.8, 0.7, 0.8, 0.9, 1.1, 1.6];
/**
 * The shares add up to 1. Each is rounded by itself later, so the sources can differ from the
 * total by a visit or so.
 */
const SOURCES: [label: string, share: number][] = [
  ['Straight to the page', 0.44],
  ['Search engines', 0.27],
  ['harbour-gazette.example', 0.17],
  ['Newsletter', 0.12],
];
/** Pages made, pages edited and comments in ninety days, by how long somebody has belonged to the workspace. */
const AT_WORK = [
  [9, 64, 21],
  [4, 38, 33],
  [5, 27, 8],
  [0, 0, 6],
];

export async function sampleActivity(
  workspace: Workspace,
  people: readonly Person[],
  wanted: number,
  now = Date.now(),
): Promise<WorkspaceActivity> {
  // 30.9 becomes 30, 400 becomes 90 and -5 becomes 1. Zero and NaN are falsy and become 90, which
  // also covers a missing parameter, as Number(null) is 0.
  const days = Math.min(MOST_DAYS, Math.max(1, Math.floor(wanted) || MOST_DAYS));
  const published = publishedPages(workspace);
  // Made in the order of published, because one rank is used below to index both lists. Sorting or
  // filtering only one of them would give pages each other's visits.
  const pages: RankedRow[] = published.map(({ path }) => ({
    key: pageIdOf(path),
    label: isMainPageName(leafOf(path)) ? leafOf(parentOf(path)) : leafOf(path).replace(/\.html?$/i, ''),
    views: 0,
  }));
  const daily = Array.from({ length: days }, (_, at) => {
    // The oldest day comes first and the last one is now: with three days, at 0 lies two days
    // back.
    const date = new Date(now - (days - 1 - at) * DAY);
    let views = 0;
    for (const [rank, page] of pages.entries()) {
      const visits = visitsOn(date, rank, published[rank]!);
      page.views += visits;
      views += visits;
    }
    return { date: date.toISOString(), views, unique: Math.round(views * 0.68) };
  });
  const total = daily.reduce((sum, { views }) => sum + views, 0);
  return {
    daily,
    pages,
    sources: SOURCES.map(([label, share]) => ({ key: label, label, views: Math.round(total * share) })),
    people: people
      .filter(({ id }) => workspace.roles[id])
      .map((person, at) => {
        const { id, displayName, avatarUrl } = accountOf(person);
        // The row goes by the place among the members, and from the fifth on there are zeros. For
        // 30 days, 64 edits become 64 * 30 / 90, rounded to 21.
        const [made, edited, commented] = (AT_WORK[at] ?? [0, 0, 0]).map((all) =>
          Math.round((all * days) / 90),
        );
        // The gaps grow with the square of the place: 4 minutes ago for the first, 7 hours and 4
        // minutes for the second, 28 hours and 4 minutes for the third.
        const lastActiveAt = new Date(now - at * at * 7 * 3_600_000 - 240_000).toISOString();
        return {
          id,
          displayName,
          avatarUrl,
          lastActiveAt,
          made: made!,
          edited: edited!,
          commented: commented!,
        };
      }),
  };
}

/** Of each of the last days, today last. None for a page that isn't on the web. */
export function visitsToPage(
  workspace: Workspace,
  rel: string,
  days: number,
  now = Date.now(),
): Pick<DayVisits, 'date' | 'views'>[] {
  const published = publishedPages(workspace);
  // The rank must come from the same list as in sampleActivity, since it decides the number of
  // visits; otherwise the two views of a page would disagree.
  const rank = published.findIndex(({ path }) => path === workspace.store.keyOf(rel));
  if (rank === -1) return [];
  return Array.from({ length: days }, (_, at) => {
    const date = new Date(now - (days - 1 - at) * DAY);
    return { date: date.toISOString().slice(0, 10), views: visitsOn(date, rank, published[rank]!) };
  });
}

/** Nobody came before a page was there. */
function visitsOn(date: Date, rank: number, { since }: PublishedPage): number {
  // The first 24 hours count as none: published on Monday at noon, a page has its first visits on
  // Tuesday at noon. An unknown date is 0, which holds nothing back.
  if (date.getTime() < since + DAY) return 0;
  const day = Math.floor(date.getTime() / DAY);
  // Worked out from the day and the rank instead of drawn at random, so asking again gives the
  // same figure. It runs from 0 to just under 1.
  const chance = ((day * 7919 + rank * 104_729) % 97) / 97;
  // Climbs from 1 to nearly 1.5 over 180 days, then falls back to 1.
  const growth = 1 + (day % 180) / 360;
  // The first page starts from 30, the second from 15, the third from 10. The second on a Sunday,
  // with growth 1.25 and chance 0.5, gets 15 * 1.5 * 1.25 * 1 = 28.125, so 28.
  return Math.round((30 / (rank + 1)) * BY_WEEKDAY[date.getUTCDay()]! * growth * (0.6 + 0.8 * chance));
}

interface PublishedPage {
  path: string;
  since: number;
}

function publishedPages(workspace: Workspace): PublishedPage[] {
  const sites = sitesOf(workspace);
  const siteOf = sites.sitesNow();
  return sites
    .pages()
    .filter((rel) => isSeen(workspace.store, rel))
    .map((rel) => ({
      path: workspace.store.keyOf(rel),
      since: Date.parse(siteOf(rel)?.firstPublishedAt ?? '') || 0,
    }));
}
