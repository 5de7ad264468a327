// What somebody who writes in a page could put there: pictures, films, sounds and other pages of its workspace.
import { pageName } from '#shared/exports/export-name.ts';
import { isHtmlName, leafOf } from '#shared/files/drive-path.ts';
import { mediaRawUrl } from '#shared/files/media-address.ts';
import { fold } from '#shared/text/fold.ts';
import { mediaTypeOf } from '../../desktop/main/local-api/media-types.ts';
import { itemsBelow } from '../../desktop/main/workspace/items-below.ts';
import { type Area, signedIn, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { foundByPage } from '../sharing/page-files.ts';

const MOST_OF_EACH = 6;

export function insertSourcesArea({ workspaces }: World): Area {
  return {
    routes: {
      'GET /ai/element-create/sources': signedIn(async ({ person, query }) => {
        // Without a pagePath the first segment is an empty slug, and the request normally ends in
        // the 404 below.
        const pagePath = query.get('pagePath') ?? '';
        const workspace = workspaces.find(({ slug }) => slug === pagePath.split('/')[0]);
        // An unknown workspace and one where the person has no role get the same answer, so nobody
        // learns which slugs exist.
        if (!workspace?.roles[person.id]) return refusal(404, 'Not Found');
        const { store } = workspace;
        const isFound = await foundByPage({ workspace, rel: store.relOf(pagePath) });
        // A search for "bees, fair" gives two words, and a title must contain both, in whichever
        // order. Without words every title passes.
        const words = fold(query.get('q')).match(/[\p{L}\p{N}]+/gu) ?? [];
        // The sort comes before the cut at the end, so the most recently changed files win. The
        // page being written is left out of its own list.
        const files = (await itemsBelow(store, ''))
          .filter(({ isFolder, rel }) => !isFolder && isFound(rel))
          .sort((a, b) => b.changedAt - a.changedAt)
          .map(({ rel }) => ({ path: store.keyOf(rel), title: titleOf(rel) }))
          .filter(({ path, title }) => path !== pagePath && words.every((word) => fold(title).includes(word)));
        // The part before the slash decides: "image/png" gives "image", while "text/html" gives
        // nothing and drops out.
        const media = files.flatMap(({ path, title }) => {
          const mediaType = /^(image|video|audio)\//.exec(mediaTypeOf(path))?.[1];
          return mediaType ? [{ mediaType, url: mediaRawUrl(path), title }] : [];
        });
        const pages = files.filter(({ path }) => isHtmlName(path));
        // Pictures, films and sounds share one limit of six, pages have their own, so the answer
        // holds twelve at most.
        return { items: [...media.slice(0, MOST_OF_EACH), ...pages.slice(0, MOST_OF_EACH)] };
      }),
    },
  };
}

function titleOf(rel: string): string {
  return isHtmlName(rel) ? pageName(rel) : leafOf(rel).replace(/\.\w+$/, '');
}
