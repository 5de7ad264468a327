// Photos that somebody hands out by a link: the sender's side. The service keeps sealed bytes, and who may fetch them.
import { LINK_LIMITS } from '#shared/crypto/link/link-key.ts';
import { PICK_CARD_SEALED_BYTES } from '#shared/crypto/link/pick-card.ts';
import { SERVICE_APP_HOST } from '#shared/shell/local-hosts.ts';
import type { PickLinkView } from '#shared/teammate/records/photo-links.ts';
import type { PhotoLinkRoutes } from '#shared/teammate/routes.ts';
import { type PersonsCall, type Route, type RoutesFor, signedIn } from '../../serving/area.ts';
import { refusal } from '../../serving/refusal.ts';
import type { TeammateWorld } from '../teammate-area.ts';
import { type KeptLink, linkStore } from './link-store.ts';
import { visitorRoutes } from './visitor-routes.ts';

/** Frames and padding come on top of a file. */
const ORIGINAL_SEALED_MAX = LINK_LIMITS.fileBytesMax * 1.2;
const PREVIEW_SEALED_MAX = 8 * 2 ** 20;
const MOST_LINKS = 200;
const DONE = { success: true } as const;

/**
 * One store is made here and shared with the visitors' routes, so both sides work on the same link
 * objects, which handlers change in place before calling keep(). The order is fixed: a link is
 * made with its preview sizes, gets its card and previews, is sealed, and only then takes
 * originals.
 */
export function photoLinkRoutes(world: TeammateWorld): RoutesFor<PhotoLinkRoutes> {
  const links = linkStore(world);

  /** For the link's sender. To others it isn't there. */
  const own = <Answer>(answer: (link: KeptLink, call: PersonsCall) => Answer): Route<Answer | Response> =>
    signedIn((call): Answer | Response => {
      // find passes over a link that has ended, so the comparison fails on undefined: a sender's
      // own expired link gets the same 404 as someone else's.
      const link = links.find(call.param('link'));
      return link?.userId === call.person.id ? answer(link, call) : refusal(404, 'No such link');
    });

  /** Which photo the path means; null for none of the link's. */
  const fileIn = ({ sizes }: KeptLink, { param }: PersonsCall): number | null => {
    // With three sizes, '0' to '2' give their index, while '3', '1.5' and 'x', which becomes NaN,
    // give null.
    const index = Number(param('file'));
    return Number.isInteger(index) && index >= 0 && index < sizes.length ? index : null;
  };

  // Originals are listed by index, so a link of three photos with the first and last uploaded
  // shows [0, 2]. Of the photos taken in a request the sender gets only the number.
  const viewOf = (link: KeptLink, base: string): PickLinkView => ({
    id: link.id,
    base,
    card: link.card,
    mode: link.mode,
    count: link.sizes.length,
    originals: link.sizes.flatMap((_, index) => (links.has(link, 'original', index) ? [index] : [])),
    opens: link.opens,
    expiresAt: link.expiresAt,
    requests: link.requests.map((request) => ({ ...request, taken: request.taken.length })),
  });

  return {
    ...visitorRoutes(links),

    'GET /teammate/links': signedIn(({ person, request }) => ({
      links: links
        .of(person.id)
        .filter(({ isSealed }) => isSealed)
        .map((link) => viewOf(link, pageOf(link, request))),
    })),

    'POST /teammate/links': signedIn(async ({ person, request, json }) => {
      const { sizes } = await json();
      const isSize = (size: unknown) => Number.isInteger(size) && Number(size) > 0;
      if (!Array.isArray(sizes) || !sizes.every(isSize)) return refusal(400, 'Each preview has a size');
      // An empty list gets this far, because every() is true for it, and is refused here.
      if (
        sizes.length < 1 ||
        sizes.length > LINK_LIMITS.photosMax ||
        sizes.some((size) => size > PREVIEW_SEALED_MAX)
      )
        return refusal(413, 'This is too much for one link', 'OverLimit');
      // Links that aren't sealed yet count too, although the list of links leaves them out; ended
      // ones don't.
      if (links.of(person.id).length >= MOST_LINKS) return refusal(429, 'Turn off a link first', 'RateLimited');
      const link = links.make(person.id, sizes);
      return { id: link.id, base: pageOf(link, request) };
    }),

    'POST /teammate/links/:link/pick': own(async (link, { json }) => {
      const { mode, card } = await json();
      const isCard = typeof card === 'string' && Buffer.from(card, 'base64').length === PICK_CARD_SEALED_BYTES;
      // Until the link is sealed, another call replaces mode and card; afterwards both are fixed.
      if (link.isSealed || !isCard || (mode !== 'open' && mode !== 'approve'))
        return refusal(400, 'A link has a way and a sealed card');
      Object.assign(link, { mode, card });
      links.keep();
      return DONE;
    }),

    'PUT /teammate/links/:link/files/:file': own(async (link, call) => {
      const index = fileIn(link, call);
      if (index === null || link.isSealed) return refusal(404, 'No such photo');
      // The limit is what was announced for this very photo: with sizes [1000, 2000], photo 1 may
      // have up to 2000 bytes.
      return links.put(link, 'preview', index, call.request, link.sizes[index]!);
    }),

    'POST /teammate/links/:link/seal': own((link) => {
      // The card is empty until the pick route has filled it. Sealing again changes nothing and
      // answers the same expiry, which was set when the link was made.
      const isWhole = link.card !== '' && link.sizes.every((_, index) => links.has(link, 'preview', index));
      if (!isWhole) return refusal(409, 'Not all of it is here', 'NotWhole');
      link.isSealed = true;
      links.keep();
      return { expiresAt: link.expiresAt };
    }),

    'PUT /teammate/links/:link/originals/:file': own(async (link, call) => {
      const index = fileIn(link, call);
      if (index === null || !link.isSealed) return refusal(404, 'No such photo');
      return links.put(link, 'original', index, call.request, ORIGINAL_SEALED_MAX);
    }),

    'POST /teammate/links/:link/pick/requests/:request/:decision': own((link, { param }) => {
      const request = link.requests.find(({ id }) => id === param('request'));
      const status = { approve: 'approved', decline: 'declined' }[param('decision')];
      if (!request || !status) return refusal(404, 'No such request');
      // Repeating a decision succeeds, while the opposite one gets 409. In 'open' mode a request
      // starts as approved, so declining it gets 409 too.
      if (request.status !== 'pending' && request.status !== status)
        return refusal(409, 'This was decided before', 'AlreadyDecided');
      request.status = status as typeof request.status;
      links.keep();
      return DONE;
    }),

    'POST /teammate/links/:link/revoke': own((link) => {
      // The link leaves the list at once, but its folder is deleted in the background and the
      // answer doesn't wait for that.
      links.end(link);
      return DONE;
    }),
  };
}

/** Programs ask at a number; browsers have the page at the app's own host. */
function pageOf({ id }: KeptLink, { url }: Request): string {
  const page = new URL(`/l/${id}`, url);
  // Setting hostname, unlike host, leaves the port alone, so the page keeps the scheme and port of
  // the request.
  page.hostname = SERVICE_APP_HOST;
  return page.href;
}
