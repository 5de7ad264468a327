// Links that open a shared folder to whoever has them and an account.

import { leafOf } from '#shared/files/drive-path.ts';
import type { ShareLinkView } from '#shared/service/gates.ts';
import { type Call, everybody, type Routes } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { addReader } from '../sharing/shared-folders.ts';

/**
 * Keyed by token. Each path starts with a workspace's slug, as drive paths do.
 */
const LINKS: Record<string, { path: string; sharedBy: string }> = {
  'press-kit': { path: 'chiara/Press kit', sharedBy: 'Chiara Rossi' },
};

export function shareLinkRoutes(): Routes {
  // Both routes go through here, so they refuse the same tokens in the same way, and answer runs
  // only for a link that is in the table.
  const withLink = ({ param }: Call, answer: (link: (typeof LINKS)[string]) => unknown): unknown => {
    const token = param('token');
    if (token === 'link-gone') return refusal(410, 'What was shared was deleted', 'ShareLinkTargetGone');
    if (token === 'link-off') return refusal(410, 'The link was turned off', 'ShareLinkOff');
    // Only the table's own keys count: a token such as "constructor", which every object inherits,
    // gets the 404.
    return Object.hasOwn(LINKS, token) ? answer(LINKS[token]!) : refusal(404, 'There is no such link');
  };
  return {
    'GET /share-links/:token': everybody((call) =>
      withLink(
        call,
        ({ path, sharedBy }): ShareLinkView => ({
          ...{ name: leafOf(path), kind: 'folder', sharedBy, role: 'VIEWER' },
        }),
      ),
    ),
    'POST /share-links/:token/open': everybody((call) =>
      withLink(call, ({ path }) => {
        // Asked only once the link is known to be good: a guest with a dead link gets the 410, not
        // a request to sign in.
        if (!call.person || call.person.isGuest) return refusal(401, 'Sign in first');
        addReader(path, call.person.id);
        // The slash is encoded too, so the path stays one query value: "chiara/Press kit" becomes
        // "chiara%2FPress%20kit".
        return { path: `/app?folder=${encodeURIComponent(path)}` };
      }),
    ),
  };
}
