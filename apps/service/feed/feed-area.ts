// The public feed: lists of what people have published for everybody, their likes, and copies of their pages.
import { join } from 'node:path';
import {
  DISCOVER_COUNT,
  type FeedAnswer,
  type FeedItem,
  type FeedRoutes,
  TOP_COUNT,
} from '#shared/service/feed.ts';
import type { Person } from '../accounts/people.ts';
import { blockedOf } from '../accounts/safety-routes.ts';
import { heldPagesOf } from '../admin/gallery/held-pages.ts';
import {
  type Area,
  type Call,
  everybody,
  type Routes,
  type RoutesFor,
  signedIn,
  type World,
} from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { mayWrite } from '../sharing/transfers.ts';
import { copySite } from './copied-site.ts';
import { feedOf, type Looker } from './kept-feed.ts';
import {
  addressOfPage,
  categoriesOf,
  inLanguage,
  type ListedPage,
  listedPages,
  matching,
  orderOf,
  pictureOf,
} from './listed-pages.ts';
import { pagePictures } from './page-pictures.ts';

/** The samples are few: shown like this, their list has an end to be reached. */
const AT_A_TIME = 6;
const MOST_AT_A_TIME = 50;
/**
 * Holds for the reporter's own text and for the text of the page, one by one.
 */
const LONGEST_REPORT = 4000;
const TIDIED_AFTER_MS = 10_000;

export function feedArea(world: World): Area {
  const { workspaces, people, changed } = world;
  const feed = feedOf(world);
  const held = heldPagesOf(world);
  const pictures = pagePictures(world);
  const blocked = blockedOf(world);
  // Asks for the list anew at every use, so a page that was just published or withdrawn counts
  // from the next call on.
  const all = () => listedPages(workspaces, people);
  const named = (call: Call) => {
    // A page answers to its slug and to its public id, so the routes below accept either in the
    // same place.
    const name = call.param('site');
    return all().find(({ slug, publicId }) => name === slug || name === publicId) ?? null;
  };

  // What a card shows. The date is that of the first publishing where it is known, so publishing
  // again doesn't make a page look new. Category and mature are left out, not sent as empty, where
  // they don't apply.
  const itemOf = (page: ListedPage, call: Call): FeedItem => {
    const { slug, publicId, title, author, site } = page;
    const { liked, likeCount } = feed.likesOf(page, lookerOf(call));
    return {
      slug,
      publicId,
      title,
      author,
      url: addressOfPage(page, call.request),
      picture: pictureOf(page),
      likedByMe: liked,
      likeCount,
      publishedAt: site.firstPublishedAt ?? site.publishedAt,
      ...(site.feed?.category && { category: site.feed.category }),
      ...(site.feed?.mature && { mature: true as const }),
    };
  };

  const listed = async (call: Call): Promise<FeedAnswer> => {
    const asked = (name: string) => call.query.get(name) ?? undefined;
    if (feed.isOff) return { items: [], galleryDisabled: true };
    const ids = asked('ws_ids')?.split(',');
    // The screen leaves them out, too, but learns only later who is looking.
    const unwanted = blocked.get(call.person?.id ?? '');
    // Held pages, other workspaces and blocked authors go before anything is counted or cut.
    // Later, the limit and the cursor would produce short parts.
    const inPlace = held
      .shown(all())
      .filter(({ workspace, author }) => (!ids || ids.includes(workspace.id)) && !unwanted?.has(author.id));
    // Whoever asks for certain workspaces gets their pages in whatever language they are.
    const pages = ids ? inPlace : await inLanguage(inPlace, asked('lang'));
    // A limit that is missing, zero or no number becomes TOP_COUNT, and 200 becomes 50.
    const limit = Math.min(Number(asked('limit')) || TOP_COUNT, MOST_AT_A_TIME);
    // The curated list is answered in one piece: search words, category and cursor play no part,
    // and there is no next cursor.
    if (asked('curated'))
      return {
        items: feed
          .curated(pages)
          .slice(0, limit)
          .map((page) => itemOf(page, call)),
      };

    const found = (await matching(pages, asked('q') ?? '')).filter(
      ({ site }) => !asked('category') || site.feed?.category === asked('category'),
    );
    const cursor = asked('cursor');
    // The cursor is the order key of the last page shown. If that page stands at 5, the next part
    // starts at 6. Without a cursor nothing is found, and -1 + 1 starts at the beginning.
    const last = found.findIndex((page) => orderOf(page) === cursor);
    // The page where the last part ended may have left the feed.
    const rest = cursor && last < 0 ? found.filter((page) => orderOf(page) < cursor) : found.slice(last + 1);
    // Sixteen pages at six a time come as 6, 6 and 4. The last part is as long as what was left,
    // so its next cursor is null. The categories go with the first part and are taken from the
    // pages before the search, so that choosing one doesn't hide the others.
    const shown = rest.slice(0, limit === DISCOVER_COUNT ? AT_A_TIME : limit);
    return {
      items: shown.map((page) => itemOf(page, call)),
      nextCursor: shown.length < rest.length ? orderOf(shown.at(-1)!) : null,
      ...(!cursor && { categories: categoriesOf(pages) }),
      ...(asked('q')?.trim() && { fellBackToILIKE: true as const }),
    };
  };

  // Without an id it is the personal workspace that the person owns. With an id it may be
  // anybody's, so the caller has to check for the right to write.
  const targetOf = (person: Person, id: unknown) =>
    workspaces.find((one) =>
      id === undefined ? one.kind === 'PERSONAL' && one.roles[person.id] === 'OWNER' : one.id === id,
    );

  let tidying: NodeJS.Timeout | undefined;
  /** Any call may have taken a page from the feed. All are looked through for the calls of a while together. */
  const tidySoon = () => {
    // A timer that is already running is kept and not put off, so steady traffic can't delay the
    // tidying beyond ten seconds. It is unref'd so that it doesn't keep the process alive.
    tidying ??= setTimeout(() => {
      // Cleared before the work, so that a later call can start the next timer.
      tidying = undefined;
      pictures.keepOnly(all());
    }, TIDIED_AFTER_MS).unref();
  };

  return {
    sample: join(import.meta.dirname, 'sample'),
    afterCall: tidySoon,
    async end() {
      // A tidying still to come is dropped first, or it would use the pictures after their end.
      clearTimeout(tidying);
      pictures.end();
    },
    routes: {
      'GET /feed': everybody(listed),
      'GET /feed/:site': everybody((call) => {
        const page = named(call);
        // A held page gets the same 404 as one that doesn't exist.
        return page && held.shown([page]).length ? itemOf(page, call) : nowhere();
      }),
      'GET /feed/:site/picture': everybody(async (call) => {
        const page = named(call);
        if (!page) return nowhere();
        const picture = await pictures.of(page, call.request);
        // Not there yet: browsers take it for no picture, and for no fault either.
        if (!picture) return new Response(null, { status: 204, headers: { 'Cache-Control': 'no-store' } });
        return new Response(picture, {
          headers: {
            'Content-Type': 'image/jpeg',
            'Cache-Control': 'public, max-age=86400',
            'X-Content-Type-Options': 'nosniff',
          },
        });
      }),
      'POST /feed/:site/like': everybody(async (call) => {
        const page = named(call);
        if (!page) return nowhere();
        const { anonId } = await call.json();
        const looker = { person: call.person, anonId: typeof anonId === 'string' ? anonId : null };
        // Without an account or a usable anonId there is nobody to count the like for, and
        // toggleLike gives nothing back.
        return feed.toggleLike(page, looker) ?? refusal(400, 'Say who likes it');
      }),
      'POST /feed/:site/clone': signedIn(async ({ person, json, ...call }) => {
        const page = named({ ...call, person, json });
        const target = targetOf(person, (await json()).targetWorkspaceId);
        if (!page || !target) return nowhere();
        if (!mayWrite(person, target)) return refusal(403, 'You can only read there');
        const copy = await copySite(page, target);
        const { store, slug } = target;
        // Told after the copy is whole, with the name that the folder has by then.
        changed(target, { type: 'created', filePath: store.keyOf(copy.folder) });
        // Encoded piece by piece, so the slashes stay: Our tour/index.html becomes
        // Our%20tour/index.html.
        const editorPath = `/app/${slug}/${copy.page.split('/').map(encodeURIComponent).join('/')}`;
        return { workspaceSlug: slug, folderSlug: copy.folder, editorPath };
      }),
      'POST /feed/:site/report': everybody(async (call) => {
        const page = named(call);
        if (!page) return nowhere();
        const { reason, text, pageText } = await call.json();
        if (typeof reason !== 'string' || !reason) return refusal(400, 'Say what is wrong with it');
        // The fields come from anybody, so they are made into text and cut to length before they
        // are kept. A missing text becomes empty.
        feed.report({
          slug: page.slug,
          page: page.workspace.store.keyOf(page.rel),
          reason: reason.slice(0, 80),
          text: String(text ?? '').slice(0, LONGEST_REPORT),
          pageText: String(pageText ?? '').slice(0, LONGEST_REPORT),
          person: call.person?.id ?? null,
          at: new Date().toISOString(),
        });
        return { success: true };
      }),
    } satisfies RoutesFor<FeedRoutes> & Routes,
  };
}

function lookerOf({ person, query }: Call): Looker {
  return { person, anonId: query.get('anonId') };
}

function nowhere(): Response {
  return refusal(404, 'There is no such site');
}
