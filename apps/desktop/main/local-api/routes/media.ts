// Files as they are: pictures, sounds and films of pages, and whatever else a viewer shows or saves.
import { ASKING_PAGE_PARAM } from '#shared/documents/form-routes.ts';
import { isHtmlName } from '#shared/files/drive-path.ts';
import { baseName } from '#shared/files/local-key.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { type MediaRoutes, WRITTEN_BY_OTHERS_HEADER } from '#shared/service/files.ts';
import { textsIn } from '#shared/values/given.ts';
import { choose, findsFor, mayShow } from '../../private-share/shown-files.ts';
import { mayRunOthers } from '../../private-share/written-by-others.ts';
import type { LocalStore } from '../../workspace/local-store.ts';
import { json, type LocalApiAnswer, notFound } from '../answers.ts';
import type { ApiCall, RouteTable, TableFor } from '../api-call.ts';
import { fileAnswer } from '../file-answer.ts';
import { mediaTypeOf } from '../media-types.ts';
import { fetchWebPicture } from '../web-picture.ts';
import { whenFollowed } from '../when-followed.ts';

/** `finds` tells which files a page's own scripts may hear of. */
export function mediaRoutes(
  store: LocalStore,
  finds = (page: string) => findsFor(store, page),
): TableFor<MediaRoutes> & RouteTable {
  async function bytes(call: ApiCall, key: string): Promise<LocalApiAnswer> {
    const rel = store.relOf(key);
    // The app asks for what a page shows, to write it into a file. A page that asks itself has been judged before.
    const page = call.frame ? null : call.query.get(ASKING_PAGE_PARAM);
    if (page !== null && !(await mayShow(store, store.relOf(page), rel))) return notFound();
    return fileAnswer({ ...(await store.fileAt(rel)), name: baseName(rel) }, call.header);
  }
  const isOthersPage = async (rel: string) => isHtmlName(rel) && mayRunOthers(store, rel);
  return {
    /** What lies in the hidden app folder is given by whoever keeps it there. */
    'GET /media/raw/*': async (call, key) => (/^[^/]+\/\.lumivex\//.test(key) ? null : bytes(call, key)),
    async 'GET /preview/*'(call, key) {
      // One after the other: an answer may hold an open file, and nothing goes on behind a refusal.
      const isOthers = await isOthersPage(store.relOf(key));
      const answer = await bytes(call, key);
      return isOthers ? { ...answer, headers: { ...answer.headers, [WRITTEN_BY_OTHERS_HEADER]: '1' } } : answer;
    },

    /** The pictures, films and sounds in a folder and below; of the whole workspace for the empty prefix. */
    async 'POST /media/list'(call) {
      const { prefix } = call.json();
      const nodes = await store.list(prefix ? store.relOf(prefix) : '', Infinity, Infinity);
      const asking = call.query.get(ASKING_PAGE_PARAM);
      const page = call.frame?.docRel ?? (asking && store.relOf(asking));
      const isFound = page ? await finds(page) : () => true;
      const media = [...mediaIn(nodes)].filter(({ path }) => isFound(store.relOf(path)));
      return json(200, { success: true, media });
    },

    async 'POST /media/chosen'(call) {
      const { pagePath, files } = call.json();
      const page = await whenFollowed(store, store.relOf(pagePath));
      await choose(
        store,
        page,
        textsIn(files).map((file) => store.relOf(file)),
      );
      return json(200, { success: true });
    },

    'POST /media/import-image-url': async (call) => json(200, await fetchWebPicture(call.json().url)),
  };
}

function* mediaIn(nodes: TreeNode[]): Generator<{ name: string; path: string; type: string }> {
  for (const { name, path, children } of nodes) {
    const type = mediaTypeOf(name).split('/')[0]!;
    if (children) yield* mediaIn(children);
    else if (['image', 'video', 'audio'].includes(type)) yield { name, path: path!, type };
  }
}
