// Photos that the person of the demo hands out by a link. The link leads to the demo, and the photos nowhere.
import type { PickLinkView } from '#shared/teammate/records/photo-links.ts';
import { mockRefusal } from '../world/refusals.ts';
import type { World } from '../world/world.ts';
import type { Replies } from './reply.ts';

const DONE = { success: true } as const;
const DAY_MS = 24 * 3600_000;

export function linkReplies(world: World): Replies {
  // The array is replaced when a link comes or goes, while the links in it are changed in place.
  let links: PickLinkView[] = [];
  // Hands out the kept object itself, not a copy: the routes below rely on that to change a link.
  // An unknown or revoked id ends in a 404.
  const linkOf = (id: string): PickLinkView => {
    const link = links.find((one) => one.id === id);
    if (!link) throw mockRefusal('no such link', { status: 404 });
    return link;
  };
  return {
    'GET /teammate/links': () => ({ links }),
    'POST /teammate/links': ({ body: { sizes } }) => {
      const id = `sample-photos-link-${links.length + 1}`;
      const base = `${globalThis.location?.origin ?? ''}/l/${id}`;
      // A link runs for one day from its making; sealing it only reads this time and doesn't
      // extend it.
      const expiresAt = new Date(world.now() + DAY_MS).toISOString();
      const link: PickLinkView = {
        id,
        base,
        card: '',
        mode: 'open',
        count: sizes.length,
        originals: [],
        opens: 0,
        expiresAt,
        requests: [],
      };
      links = [link, ...links];
      return { id, base };
    },
    'POST /teammate/links/:link/pick': ({ names, body: { mode, card } }) => {
      // Takes the place of the empty card and the open mode that the link was made with.
      Object.assign(linkOf(names.link), { mode, card });
      return DONE;
    },
    'PUT /teammate/links/:link/files/:file': () => DONE,
    'PUT /teammate/links/:link/originals/:file': ({ names }) => {
      // The file's name in the address is text, and the list holds numbers: "3" is kept as 3.
      linkOf(names.link).originals.push(Number(names.file));
      return DONE;
    },
    'POST /teammate/links/:link/seal': ({ names }) => ({ expiresAt: linkOf(names.link).expiresAt }),
    'POST /teammate/links/:link/revoke': ({ names }) => {
      // From here on picking, sealing and adding originals fail for this link.
      links = links.filter(({ id }) => id !== names.link);
      return DONE;
    },
  };
}
