// Pages that people publish, who visits them, and what these answer there.
import { chancesOf, pick } from '../chance-of.ts';
import { DAY_MS, type Day, dayAt, eventDays, inOrder } from '../event-days.ts';
import type { CollectedAnswer, Publishing, SiteVisit } from '../product-events.ts';
import { doerOf } from './doer.ts';
import { sessions } from './sessions.ts';

/**
 * Makes three kinds of daily events that build on each other: pages published in sessions, visits
 * to those pages, and answers sent there. livePages links them, as it gathers the pages of the
 * last VISITED_DAYS and draws for each how well it is liked and whether it asks anything. Both
 * visits and answers go through it, so they must get the same pages with the same traits for a
 * day. Answers come from the visits of that day, and from owners who try their own form soon after
 * publishing.
 */
const MINUTE_MS = 60_000;
/** After so many days hardly anybody comes any more. */
const VISITED_DAYS = 40;

export const publishings = eventDays<Publishing>((day) =>
  inOrder(
    sessions.on(day).flatMap(({ id, person, at, endedAt, features }) => {
      if (!features.includes('publishing')) return [];
      const next = chancesOf('publishes', id);
      // A second page comes from a draw of about 0.71 on, since 0.72 * 1.4 is just over 1. There
      // are never more than two.
      return Array.from({ length: 1 + Math.floor(next() * 1.4) }, (_, index) => ({
        id: `site-${id}-${index}`,
        at: Math.floor(at + next() * (endedAt - at)),
        ...doerOf(person),
        isClaim: next() < 0.16,
        reached: pick(REACHED, next()),
        workspace: `ws-${person}`,
      }));
    }),
  ),
);

export const siteVisits = eventDays<SiteVisit>((day) =>
  inOrder(
    livePages(day).flatMap((page) => {
      // The date is part of the key, or a page would have the same visits on each day.
      const next = chancesOf('site visits', page.id, day.date);
      // Below 0 on the day of publishing, as the page came after the day began. The count treats
      // that as 0, so that the first day isn't raised above the peak.
      const age = (day.from - page.at) / DAY_MS;
      // The cube leaves most pages with few visits. A liking of 0.8 gives 0.512 * 7, about 3.6 on
      // the first day and 1.3 at nine days of age. The draw then makes that 1 or 2.
      const count = Math.floor(page.liking ** 3 * 7 * Math.exp(-Math.max(0, age) / 9) + next());
      return Array.from({ length: count }, () => {
        // Spread over the whole day. On the day of publishing, those before the page was there are
        // dropped below, so fewer than count may remain.
        const at = Math.floor(day.from + next() * DAY_MS);
        // Fewer numbers than visits, so some people come twice: five visits share the numbers 0 to
        // 3. The date is in the name, so nobody is known again on another day.
        const visitor = `${page.id}-${day.date}-${Math.floor(next() * count * 0.8)}`;
        const country = next() < 0.7 ? page.country : pick(ELSEWHERE, next());
        return { at, page: page.id, visitor, person: null, by: 'guest' as const, country };
      }).filter(({ at }) => at >= page.at);
    }),
  ),
);

/** Some pages have a form. Their owners try it first. */
export const answers = eventDays<CollectedAnswer>((day) => {
  // The visits of this day were made from the same pages, so each of them finds its page here.
  const pages = new Map(livePages(day).map((page) => [page.id, page]));
  const sent = siteVisits.on(day).flatMap((visit, index) => {
    const page = pages.get(visit.page)!;
    const next = chancesOf('answers', day.date, index);
    return page.asks && next() < 0.34 ? answer(`answer-${day.date}-${index}`, page, visit.at, false, next) : [];
  });
  // The key has no date, so a page's try has the same moment on whichever day this runs, and the
  // check of the date lets it through on one day alone. A page published two minutes before
  // midnight may be tried on the next day.
  const tried = [...pages.values()].flatMap((page) => {
    const next = chancesOf('tries', page.id);
    const at = page.at + Math.floor(next() * 9 * MINUTE_MS);
    return page.asks && dayAt(at).date === day.date ? answer(`try-${page.id}`, page, at, true, next) : [];
  });
  return inOrder([...sent, ...tried]);

  function answer(
    id: string,
    page: LivePage,
    at: number,
    isTest: boolean,
    next: () => number,
  ): CollectedAnswer {
    // Seen, read and acted upon follow one another: each needs the step before and is counted from
    // it. Squaring brings most views forward: a draw of 0.5 gives a quarter of three days, which
    // is 18 hours.
    const viewedAt = next() < 0.72 ? Math.floor(at + next() ** 2 * 3 * DAY_MS) : null;
    const readAt = viewedAt && next() < 0.44 ? Math.floor(viewedAt + next() * MINUTE_MS) : null;
    const isKnown = isTest || next() < 0.22;
    return {
      id,
      at,
      person: isTest ? page.person : null,
      by: isTest ? page.by : isKnown ? 'user' : 'guest',
      country: page.country,
      page: page.id,
      owner: page.person!,
      workspace: page.workspace,
      isTest,
      viewedAt,
      readAt,
      actedAt: readAt && next() < 0.3 ? Math.floor(readAt + next() * DAY_MS) : null,
    };
  }
});

interface LivePage extends Publishing {
  /** From 0 to 1. */
  liking: number;
  asks: boolean;
}

/** Those that are published by the end of the day, and not long forgotten. */
function livePages({ from }: Day): LivePage[] {
  // Today and the 39 days before it.
  return Array.from({ length: VISITED_DAYS }, (_, ago) => publishings.on(dayAt(from - ago * DAY_MS)))
    .flat()
    .filter(({ reached }) => reached === 'published')
    .map((page) => {
      // Keyed by the page alone, so that its traits stay the same from day to day and in both
      // callers.
      const next = chancesOf('page', page.id);
      return { ...page, liking: next(), asks: next() < 0.4 };
    });
}

const REACHED = [
  ['published', 71],
  ['checked', 8],
  ['named', 9],
  ['opened', 12],
] as const;
/**
 * For the three in ten visits that aren't simply given the owner's country. The pick may still hit
 * that country.
 */
const ELSEWHERE = [
  ['US', 40],
  ['GB', 20],
  ['DE', 15],
  ['IN', 15],
  [null, 10],
] as const;
