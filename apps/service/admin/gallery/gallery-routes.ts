// What the staff see and change of the public gallery: the pages that it begins with, in their order, and those held back.
import {
  type CuratedData,
  type GalleryCandidate,
  REVIEW_STATUSES,
  type ReviewAnswer,
  type ReviewCounts,
} from '#shared/service/admin/gallery.ts';
import { feedOf } from '../../feed/kept-feed.ts';
import { addressOfPage, type ListedPage, listedPages, matching, pictureOf } from '../../feed/listed-pages.ts';
import type { Call, Routes, World } from '../../serving/area.ts';
import { refusal } from '../../serving/refusal.ts';
import { staff } from '../staff-route.ts';
import { pathInAddress } from '../tickets/named-page.ts';
import { contentOf, heldPagesOf, placeIdOf } from './held-pages.ts';

const MOST_CURATED = 12;
const MOST_CANDIDATES = 24;

/**
 * `feed` and `held` are taken once, but the pages are listed anew for each call, so a change made
 * by one request is seen by the next.
 */
export function galleryStaffRoutes(world: World): Routes {
  const { workspaces, people } = world;
  const feed = feedOf(world);
  const held = heldPagesOf(world);
  const all = () => listedPages(workspaces, people);
  const shown = () => held.shown(all());

  // The handlers that change the list answer with this too, so the console gets the list as it is
  // after the change.
  const curated = ({ request }: Call): CuratedData => ({
    items: feed.curated(shown()).map((page) => ({ pageId: page.slug, ...cardOf(page, request) })),
    most: MOST_CURATED,
  });
  const counts = (): ReviewCounts => {
    // A page without a review record gives undefined and counts for no status. A status without
    // pages still appears, with 0.
    const statuses = all().map((page) => held.of(page)?.status);
    return Object.fromEntries(
      REVIEW_STATUSES.map((status) => [status, statuses.filter((one) => one === status).length]),
    );
  };

  return {
    'GET /sys-admin/gallery/curated': staff('admin', curated),
    'POST /sys-admin/gallery/curated': staff('admin', async (call) => {
      const { pageId } = await call.json();
      const pages = shown();
      const now = feed.curated(pages);
      if (!pages.some(({ slug }) => slug === pageId))
        return refusal(404, 'This page is no longer in the gallery.');
      // Tested before the limit, so adding a page again succeeds without a change, even when the
      // list is full.
      if (now.some(({ slug }) => slug === pageId)) return curated(call);
      // Only pages that show now count towards the limit. With 11 showing and 2 hidden, another
      // may be added, and 14 slugs are handed on.
      if (now.length >= MOST_CURATED)
        return refusal(409, `The list has ${MOST_CURATED} pages. Take one off first.`);
      // `setCurated` gets the whole list. `now` has only the pages that show, so without the
      // hidden ones an addition would take those off.
      feed.setCurated([...now.map(({ slug }) => slug), String(pageId), ...hiddenAmong(now)]);
      return curated(call);
    }),
    'POST /sys-admin/gallery/curated/remove': staff('admin', async (call) => {
      const { pageId } = await call.json();
      // Filtered from all curated slugs and not only those that show, so the hidden ones stay.
      // Removing a slug that isn't there changes nothing.
      feed.setCurated(feed.curatedSlugs(all()).filter((slug) => slug !== pageId));
      return curated(call);
    }),
    'PUT /sys-admin/gallery/curated/order': staff('admin', async (call) => {
      const { pageIds } = await call.json();
      if (!Array.isArray(pageIds)) return refusal(400, 'Say in which order.');
      const now = feed.curatedSlugs(all());
      // What a colleague has taken off meanwhile stays off, and what they have added stays on.
      const ordered = [...new Set(pageIds)].filter((id) => now.includes(id));
      // With A, B, C, D in the list and C, A, X asked for, X is dropped and B and D follow in
      // their old order: C, A, B, D. The set keeps a slug sent twice from being listed twice.
      feed.setCurated([...ordered, ...now.filter((slug) => !ordered.includes(slug))]);
      return curated(call);
    }),
    'GET /sys-admin/gallery/candidates': staff('admin', async ({ query, request }) => {
      const named = query.get('page');
      // A named page takes precedence over a search, and an empty `page` counts as none. Both look
      // only among the pages that show.
      const found = named
        ? shown().filter((page) => isNamed(page, named, request))
        : await matching(shown(), query.get('q') ?? '');
      const items = found
        .slice(0, MOST_CANDIDATES)
        .map((page): GalleryCandidate => ({ publicId: page.slug, ...cardOf(page, request) }));
      return { items };
    }),
    'GET /sys-admin/gallery/review': staff('admin', ({ query, request }): ReviewAnswer => {
      const items = all().flatMap((page) => {
        const found = held.of(page);
        // Without a status in the query, the held pages are listed.
        if (!found || found.status !== (query.get('status') ?? 'HELD')) return [];
        return [{ pageId: reviewIdOf(page), ...cardOf(page, request), signals: found.signals }];
      });
      return { items, counts: counts() };
    }),
    'POST /sys-admin/gallery/review/:page': staff('admin', async ({ param, json }) => {
      const { decision } = await json();
      if (decision !== 'approve' && decision !== 'hide') return refusal(400, 'A page is listed or kept out.');
      // The id is the slug, a dot and the first 16 characters of `contentOf`. The page is found by
      // the slug alone, so this relies on slugs having no dot.
      const [slug] = param('page').split('.');
      const page = all().find((one) => one.slug === slug);
      if (!page || !held.of(page)) return refusal(404, 'This page is no longer up for review.');
      // The id changes with the content, so approving needs the very content that was looked at.
      // Hiding goes through even if the page has changed since.
      if (decision === 'approve' && reviewIdOf(page) !== param('page'))
        return refusal(409, 'This page has been published with other words since. Look at it again.');
      // Decided before the counts are taken, so the answer already includes it.
      held.decide(page, decision);
      return { counts: counts() };
    }),
  };

  /** They keep their place in the list, and show again once the staff list them or their people publish them. */
  function hiddenAmong(seen: readonly ListedPage[]): string[] {
    return feed.curatedSlugs(all()).filter((slug) => !seen.some((page) => page.slug === slug));
  }
}

/** It changes with what is published. */
const reviewIdOf = (page: ListedPage): string => `${page.slug}.${contentOf(page).slice(0, 16)}`;

/**
 * The fields that all three lists share. Each list adds the id under the name that its own answer
 * uses.
 */
function cardOf(page: ListedPage, request: Request) {
  const { title, workspace } = page;
  return { title, handle: workspace.slug, url: addressOfPage(page, request), picture: pictureOf(page) };
}

/** By one of its ids, or by its address on the web or in the app. */
function isNamed(page: ListedPage, named: string, request: Request): boolean {
  if ([page.slug, page.publicId, placeIdOf(page)].includes(named)) return true;
  // Anything that is neither an id nor a full address matches nothing. Without this test `new URL`
  // would throw on it.
  if (!URL.canParse(named)) return false;
  const { store } = page.workspace;
  const inApp = pathInAddress(named);
  // An address in the app may point to the page itself or to the folder of its site, and either
  // will do.
  if (inApp) return [page.rel, page.site.folder].some((rel) => store.keyOf(rel) === trimmed(inApp));
  const [asked, own] = [new URL(named), new URL(addressOfPage(page, request))];
  // Only host name and path are compared, so scheme, port, query and a slash at the end make no
  // difference.
  return asked.hostname === own.hostname && trimmed(asked.pathname) === trimmed(own.pathname);
}

/**
 * "/a/b//" becomes "/a/b", and a bare "/" becomes empty, which still matches as both sides are
 * trimmed.
 */
const trimmed = (path: string): string => path.replace(/\/+$/, '');
