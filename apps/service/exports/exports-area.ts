// Makes pages into files of other programs, by the desktop's own code. Whoever may read a page may take it along.
import { join } from 'node:path';
import { EXPORT_ROUTE } from '#shared/exports/export-route.ts';
import { LocalPathError } from '#shared/files/local-key.ts';
import { isBlockRequest } from '#shared/page/drawn-blocks.ts';
import { LOCAL_APP_HOST } from '#shared/shell/local-hosts.ts';
import { answerExport } from '../../desktop/main/exports/export-routes.ts';
import type { AnswerFiles } from '../../desktop/main/exports/window/page-files.ts';
import { errorAnswer, notFound } from '../../desktop/main/local-api/answers.ts';
import { answerFrom, readCall } from '../../desktop/main/local-api/api-call.ts';
import type { AskApi } from '../../desktop/main/local-api/document-files.ts';
import { frameAccess } from '../../desktop/main/local-api/frame-access.ts';
import { mediaRoutes } from '../../desktop/main/local-api/routes/media.ts';
import { staticFileRoutes } from '../../desktop/main/local-api/routes/static-files.ts';
import { answerOnSite } from '../publishing/site-host.ts';
import { API } from '../serving/answer-calls.ts';
import { type Area, type PersonsCall, signedIn, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { isOpenToWriters } from '../sharing/page-files.ts';
import { roleAt } from '../sharing/shared-folders.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';

/**
 * An export passes through answer, which checks the person's role and hands the desktop's exporter
 * two ways to fetch: filesFor for files of the page's workspace, and blocksFor for galleries and
 * pictured sites.
 */
export function exportsArea({ options: { built }, hiddenPages, workspaces: all }: World): Area {
  const staticRoot = join(built, 'static');

  /** Answers what the page asks for while it is drawn: no more than when it is open. */
  function filesFor({ store }: Workspace, mayRead: (path: string) => boolean): AskApi {
    const preloadPath = join(staticRoot, 'iframe-preload.js');
    const routes = {
      ...mediaRoutes(store),
      ...staticFileRoutes({ staticRoot, preloadPath, build: () => null }),
    };
    return async (request) => {
      const call = readCall(request);
      // Takes the file's path out of the two kinds of address that name one:
      // /media/raw/ben/Post/sea.svg gives ben/Post/sea.svg. Other addresses give undefined, and
      // for them the frame's access alone decides.
      const path = /^\/(?:preview|media\/raw)\/(.+)/.exec(call.path)?.[1];
      const isOpen = (await frameAccess(store, request.capability!, call)) === 'open';
      // Both checks must pass for an address with a file in it. The path is decoded first, because
      // mayRead compares names as they are in the workspace.
      if (!isOpen || (path && !mayRead(decodeURIComponent(path)))) return errorAnswer(403, 'No access');
      return (await answerFrom(routes, call)) ?? notFound();
    };
  }

  /** What galleries and live data ask, and the sites that a gallery pictures: as any visitor gets them. */
  function blocksFor(origin: string): AnswerFiles {
    const ask = ({ url }: { url: string }) => {
      // Path and query are put on the service's own origin: /static/a.css?v=2 is fetched from
      // there with the same query. The fetch takes over no headers of the person's request, so it
      // carries no sign-in.
      const { pathname, search } = new URL(url);
      return fetch(new URL(pathname + search, origin));
    };
    return async (url) => {
      const { hostname, pathname } = new URL(url);
      // A site's /static/ files come from the service itself. The rest of the site is answered
      // from the published sites of all workspaces, not just those of the person who exports.
      if (hostname.endsWith('.sites.localhost'))
        return pathname.startsWith('/static/') ? ask({ url }) : answerOnSite(all, new Request(url), ask);
      const isAsked = hostname === LOCAL_APP_HOST && pathname.startsWith(`${API}/`);
      // Cutting off API leaves a path that still begins with its slash, as the line above has
      // checked for one. What is no block request gets null.
      return isAsked && isBlockRequest('GET', pathname.slice(API.length)) ? ask({ url }) : null;
    };
  }

  async function answer({ request, query, person, workspaces }: PersonsCall): Promise<Response> {
    const page = query.get('filePath') ?? '';
    // The slash keeps a workspace called ben from being taken for the page benno/index.html. A
    // missing filePath becomes empty text, which matches no workspace and ends in the 403 below.
    const workspace = workspaces.find(({ slug }) => page.startsWith(`${slug}/`));
    // An unknown workspace and a page without a role for this person get the same answer, so it
    // doesn't tell which of them it was.
    if (!workspace || !roleAt(workspace, page, person)) return refusal(403, 'No access');
    const { store } = workspace;
    // Its scripts run while it is drawn, and reach the web.
    const mayRead = (path: string) =>
      roleAt(workspace, path, person) !== undefined &&
      isOpenToWriters({ workspace, rel: store.relOf(page) }, { workspace, rel: store.relOf(path) });
    const body = new Uint8Array(await request.arrayBuffer());
    const call = readCall({
      method: request.method,
      url: new URL(request.url),
      body,
      headers: request.headers,
    });
    try {
      // The method that opens hidden pages is bound, because it is called later as a plain
      // function and would otherwise lose its object.
      const options = {
        store,
        staticRoot,
        ask: filesFor(workspace, mayRead),
        askForBlocks: blocksFor(request.url),
        openHiddenPage: hiddenPages.open.bind(hiddenPages),
      };
      const made = await answerExport(options, call);
      return new Response(made.body, made);
    } catch (error) {
      // A path that can't be used is the caller's mistake and is told as a 400. Other errors go on
      // to whoever called.
      if (error instanceof LocalPathError) return refusal(400, error.message);
      throw error;
    }
  }

  return {
    routes: { [`POST ${EXPORT_ROUTE}`]: signedIn(answer) },
    sample: join(import.meta.dirname, 'sample'),
  };
}
