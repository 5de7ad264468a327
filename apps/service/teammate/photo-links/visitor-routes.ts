// What somebody who has been given the address of some photos may ask. They need no account, and learn nothing of the sender
// that isn't sealed.
import { PICK_NOTE_SEALED_BYTES } from '#shared/crypto/link/pick-card.ts';
import type { PhotoLinkRoutes } from '#shared/teammate/routes.ts';
import { type Call, everybody, type Route, type RoutesFor } from '../../serving/area.ts';
import { refusal } from '../../serving/refusal.ts';
import { type KeptLink, type KeptRequest, type LinkStore, newLinkId } from './link-store.ts';

type VisitorRoutes = Pick<
  PhotoLinkRoutes,
  | 'POST /teammate/links/:link/visits'
  | 'GET /teammate/links/:link/files/:file'
  | 'POST /teammate/links/:link/pick/requests'
  | 'GET /teammate/links/:link/pick/requests/:request'
  | 'GET /teammate/links/:link/pick/requests/:request/originals/:file'
>;

/** A link takes no more than these. */
const MOST_REQUESTS = 500;

/**
 * The link's id in the path is all a visitor has to show. Each route goes through visited, which
 * finds the link; those about one request go on through asked, which looks for it within that link
 * only.
 */
export function visitorRoutes(links: LinkStore): RoutesFor<VisitorRoutes> {
  const visited = <Answer>(answer: (link: KeptLink, call: Call) => Answer): Route<Answer | Response> =>
    everybody((call): Answer | Response => {
      const link = links.find(call.param('link'));
      // A link that isn't sealed yet gets the same answer as an ended or unknown one.
      return link?.isSealed ? answer(link, call) : refusal(404, 'This link has ended', 'Gone');
    });
  const asked = <Answer>(answer: (link: KeptLink, request: KeptRequest, call: Call) => Answer) =>
    visited((link, call): Answer | Response => {
      const request = link.requests.find(({ id }) => id === call.param('request'));
      return request ? answer(link, request, call) : refusal(404, 'No such request');
    });

  return {
    'POST /teammate/links/:link/visits': visited((link) => {
      // Each call counts, so one visitor asking twice adds two.
      link.opens++;
      links.keep();
      const { card, mode, sizes, expiresAt } = link;
      return { card, mode, count: sizes.length, expiresAt };
    }),

    'GET /teammate/links/:link/files/:file': visited(async (link, { param }) => {
      // No range check is needed: 'x' becomes NaN and looks for preview-NaN, which can't exist,
      // since uploads are stored only under checked indices.
      const index = Number(param('file'));
      return links.has(link, 'preview', index)
        ? links.read(link, 'preview', index)
        : refusal(404, 'No such photo');
    }),

    'POST /teammate/links/:link/pick/requests': visited(async (link, { json }) => {
      const { items, note } = await json();
      // Duplicates fall away in the order of first mention: [2, 2, 0] becomes [2, 0]. Anything but
      // a list becomes empty and is refused below.
      const wanted = Array.isArray(items) ? [...new Set(items)] : [];
      const isOne = (item: unknown) =>
        Number.isInteger(item) && Number(item) >= 0 && Number(item) < link.sizes.length;
      // A request without a note has to say null; a missing field is refused.
      const isNote =
        note === null ||
        (typeof note === 'string' && Buffer.from(note, 'base64').length === PICK_NOTE_SEALED_BYTES);
      if (wanted.length === 0 || !wanted.every(isOne) || !isNote) return refusal(400, 'A request names photos');
      // Decided requests stay in the list, so they count here too.
      if (link.requests.length >= MOST_REQUESTS) return refusal(429, 'Too many have asked', 'RateLimited');
      const id = newLinkId();
      link.requests.push({
        id,
        status: link.mode === 'open' ? 'approved' : 'pending',
        items: wanted,
        note: note as string | null,
        taken: [],
        createdAt: new Date().toISOString(),
      });
      links.keep();
      return { id };
    }),

    'GET /teammate/links/:link/pick/requests/:request': asked((link, { status, items }) => ({
      status,
      items,
      there: status === 'approved' ? items.filter((item) => links.has(link, 'original', item)) : [],
    })),

    'GET /teammate/links/:link/pick/requests/:request/originals/:file': asked(
      async (link, request, { param }) => {
        const item = Number(param('file'));
        // Approval reaches only the photos that the request named: one for [0, 2] doesn't open
        // photo 1.
        const mayHave = request.status === 'approved' && request.items.includes(item);
        // An approved original may not have been uploaded yet, and reading it would fail.
        if (!mayHave || !links.has(link, 'original', item)) return refusal(404, 'No such photo');
        // Each photo is noted once, so the sender's count is of photos and not of downloads. It is
        // noted before the file is read.
        if (!request.taken.includes(item)) {
          request.taken.push(item);
          links.keep();
        }
        return links.read(link, 'original', item);
      },
    ),
  };
}
