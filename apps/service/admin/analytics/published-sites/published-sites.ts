// How far people come when they publish a page, and who visits what is there.
import type { FunnelStep, PublishedSites } from '#shared/service/admin/analytics/published-sites.ts';
import type { Publishing } from '../../history/product-events.ts';
import { inRange, median, peopleOf } from '../measures/counted.ts';
import { answersSince, isPublished, publishedIn } from '../measures/published.ts';
import type { Question } from '../measures/question.ts';

/**
 * Follows attempts to publish through their steps, and counts the visits and answers that pages
 * receive. Attempts in range are split into claims and others, and `funnelOf` turns each part into
 * steps. `STEPS` must stay in the order people take them, since an attempt is placed by the index
 * of the last step it reached.
 */
const STEPS = ['opened', 'named', 'checked', 'published'];

export function publishedSites(question: Question): PublishedSites {
  const { history, since, isCounted } = question;
  const attempts = inRange(question, history.publishings);
  const sites = publishedIn(question);
  // Whoever visits: what counts is whose page it is, as with its answers.
  const pages = new Set(history.publishings(0).flatMap((page) => (isCounted(page) ? page.id : [])));
  const visits = history.siteVisits(since).filter(({ page }) => pages.has(page));
  // Pages without a visit have no entry here, so the size is the number of visited pages, and the
  // usual number of visits is a median over those alone.
  const visitsOf = new Map(
    [...Map.groupBy(visits, ({ page }) => page)].map(([page, { length }]) => [page, length]),
  );
  // These are sites published in the range, while the visited pages may be older. The two needn't
  // add up to `sites`.
  const unvisited = sites.filter(({ id }) => !visitsOf.has(id)).length;
  const answers = answersSince(question, since).filter(({ isTest }) => !isTest);
  return {
    window: question.window,
    sites: sites.length,
    publishers: peopleOf(sites).size,
    visits: visits.length,
    visitors: new Set(visits.map(({ visitor }) => visitor)).size,
    published: funnelOf(attempts.filter(({ isClaim }) => !isClaim)),
    claimed: funnelOf(attempts.filter(({ isClaim }) => isClaim)),
    facts: [
      { key: 'visited', value: visitsOf.size },
      { key: 'usual_visits', value: median([...visitsOf.values()]) ?? 0 },
      // Of a page that nobody comes to, its owner has nothing.
      { key: 'unvisited', value: unvisited, ...(unvisited * 2 > sites.length && { warns: true as const }) },
      { key: 'answers', value: answers.length },
    ],
  };
}

export function funnelOf(attempts: readonly Pick<Publishing, 'reached'>[]): FunnelStep[] {
  // An attempt counts for its last step and those before it: with opened, checked and published as
  // last steps, the four steps are reached by 3, 2, 2 and 1.
  const lastSteps = attempts.map(({ reached }) => STEPS.indexOf(reached));
  return STEPS.map((key, step) => ({
    key,
    reached: lastSteps.filter((last) => last >= step).length,
    leftHere: isPublished({ reached: key }) ? 0 : lastSteps.filter((last) => last === step).length,
  }));
}
