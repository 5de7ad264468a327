// Files, folders and listings of the sample workspaces. The desktop's own routes answer, over a store for each
// workspace; here it is only told whose request may reach which of them, and open pages are kept in step.
import { LocalPathError } from '#shared/files/local-key.ts';
import type { ExternalChange } from '#shared/service/sync-events.ts';
import { codeOf } from '../../desktop/main/files/atomic-write.ts';
import { errorAnswer, json, type LocalApiAnswer, notFound } from '../../desktop/main/local-api/answers.ts';
import { type ApiCall, answerFrom, type RouteTable, readCall } from '../../desktop/main/local-api/api-call.ts';
import { driveRoutes } from '../../desktop/main/local-api/routes/drive.ts';
import { fileRoutes } from '../../desktop/main/local-api/routes/files.ts';
import { mediaRoutes } from '../../desktop/main/local-api/routes/media.ts';
import { uploadRoutes } from '../../desktop/main/local-api/routes/uploads.ts';
import { moveVersions } from '../../desktop/main/local-api/routes/versions.ts';
import { servedLocalBytes } from '../../desktop/main/served-pages/served-html.ts';
import { RevisionConflict } from '../../desktop/main/workspace/write-fence.ts';
import type { Person } from '../accounts/people.ts';
import type { ImageService } from '../pictures/image-routes.ts';
import type { PageRooms } from '../rooms/page-rooms.ts';
import { commentedPage, type PageComments, pageComments, type Remark } from './comment-routes.ts';
import { folderOfRoute, folderRoutes } from './folder-routes.ts';
import { pageIdOf } from './page-id.ts';
import { withPublishedMarks } from './published-sites.ts';
import { READING, summaryFor, type Workspace } from './sample-workspaces.ts';
import { PicturedListing } from './thumbnail-routes.ts';
import { trashRoutes } from './trash-routes.ts';

export interface WorkspaceRoutesOptions {
  workspaces: Workspace[];
  rooms: PageRooms;
  images: ImageService;
  /** Tells everybody in the workspace. */
  changed: (workspace: Workspace, change: ExternalChange) => void;
  /** Somebody has commented on a page. */
  said: (workspace: Workspace, remark: Remark, by: Person) => void;
}

/** Null for a request that names nothing in a workspace. `sharedIn`: it reads what is shared with the person there. */
export function workspaceRoutes(options: WorkspaceRoutesOptions) {
  const { workspaces } = options;
  /** Newcomers bring workspaces of their own. */
  const served = new Map<Workspace, Served>();
  const servedOf = (workspace: Workspace): Served => {
    const known = served.get(workspace);
    if (known) return known;
    const comments = pageComments(workspace.store, (remark, by) => options.said(workspace, remark, by));
    const made = { comments, table: routesOf(workspace, comments, options) };
    served.set(workspace, made);
    return made;
  };

  return async (request: Request, person: Person, sharedIn?: Workspace): Promise<Response | null> => {
    const url = new URL(request.url);
    const body = new Uint8Array(await request.arrayBuffer());
    const call = readCall({ method: request.method, url, body, headers: request.headers });
    const own = workspaces.filter(({ roles }) => roles[person.id]);
    if (call.method === 'GET' && call.path === '/workspaces')
      return Response.json(own.map((workspace) => summaryFor(person, workspace)));

    const named = sharedIn ? [sharedIn] : own.filter((workspace) => isAbout(call, workspace));
    // The later steps of an upload name no place.
    for (const workspace of call.path.startsWith('/uploads/') && named.length === 0 ? own : named) {
      const answer = await answerIn(
        servedOf(workspace),
        call,
        person,
        (workspace.roles[person.id] ?? 'VIEWER') === 'VIEWER',
      );
      if (answer && answer.status !== 404) return new Response(answer.body, answer);
    }
    return named.length > 0 ? new Response(null, { status: 404 }) : null;
  };
}

interface Served {
  table: RouteTable;
  comments: PageComments;
}

function routesOf(
  workspace: Workspace,
  comments: PageComments,
  { rooms, changed, images }: WorkspaceRoutesOptions,
): RouteTable {
  const { store, id } = workspace;
  const listing = new PicturedListing(store);
  const files = fileRoutes({
    store,
    listing,
    async moved(from, to) {
      await rooms.follow(workspace, from, to);
      await comments.moved(from, to);
      await moveVersions(store, from, to);
      changed(workspace, { type: 'rename', filePath: store.keyOf(from), newPath: store.keyOf(to) });
    },
    async removed(rel) {
      await rooms.follow(workspace, rel, null);
      await comments.removed(rel);
      changed(workspace, { type: 'deleted', filePath: store.keyOf(rel) });
    },
  });
  const media = mediaRoutes(store);
  const trash = trashRoutes(store, files);

  /** Tells of what a route has made. */
  const telling =
    (route: string, field: string, table = files): RouteTable[string] =>
    async (call, rest) => {
      const answer = await table[route]!(call, rest);
      const filePath = answer && JSON.parse(String(answer.body))[field];
      if (filePath) changed(workspace, { type: 'created', filePath });
      return answer;
    };

  return {
    ...withPublishedMarks(workspace, driveRoutes(id, store, listing)),
    ...folderRoutes(workspace, rooms),
    ...uploadRoutes(store),
    ...listing.routes,
    ...media,
    ...files,
    'POST /files': telling('POST /files', 'filePath'),
    ...trash,
    'POST /media/trash/restore': telling('POST /media/trash/restore', 'restoredTo', trash),
    ...images.routesOf(store),
    'POST /folders': telling('POST /folders', 'folderPath'),
    'POST /files/copy-item': telling('POST /files/copy-item', 'destPath'),

    async 'GET /files/*'(call, key) {
      await (await rooms.find(workspace, store.relOf(key)))?.stored();
      return files['GET /files/*']!(call, key);
    },
    async 'POST /files/*'(call, key) {
      const room = await rooms.find(workspace, store.relOf(key));
      const save = () => files['POST /files/*']!(call, key);
      return room ? room.savedBy(save) : save();
    },
    async 'GET /preview/*'(call, key) {
      const rel = store.relOf(key);
      await (await rooms.find(workspace, rel))?.stored();
      // The desktop program prepares its pages itself.
      if (call.header('sec-fetch-dest') !== 'iframe') return media['GET /preview/*']!(call, key);
      const page = servedLocalBytes(await store.readBytes(rel), call.query.get('mode') ?? '');
      const headers = { 'Content-Type': 'text/html; charset=utf-8', 'Cache-Control': 'no-store' };
      return { status: 200, headers, body: page };
    },
    async 'GET /pages/resolve'(call) {
      const filePath = call.query.get('filePath') ?? '';
      if ((await store.stat(store.relOf(filePath)))?.type !== 'file') return notFound();
      return json(200, { id: pageIdOf(filePath), publicId: pageIdOf(filePath), filePath });
    },
  };
}

async function answerIn(
  { table, comments }: Served,
  call: ApiCall,
  person: Person,
  isViewer: boolean,
): Promise<LocalApiAnswer | null> {
  const isListing = /\/folders\/drive$|^\/(?:media\/list|folders\/import)$/.test(call.path);
  if (isViewer && call.method !== 'GET' && !isListing) return errorAnswer(403, 'You can only read here');
  try {
    const answer = (await answerFrom(table, call)) ?? (await comments.answer(call, person));
    return answer && isViewer ? forReader(answer) : answer;
  } catch (error) {
    const { message } = error as Error;
    if (error instanceof LocalPathError) return errorAnswer(400, message);
    if (error instanceof RevisionConflict) return errorAnswer(409, message, { revision: error.revision });
    if (codeOf(error) === 'ENOENT') return notFound();
    const status = (error as { status?: unknown }).status;
    if (typeof status === 'number') return errorAnswer(status, message);
    throw error;
  }
}

/** The store knows one person, who may do everything. */
function forReader(answer: LocalApiAnswer): LocalApiAnswer {
  if (typeof answer.body !== 'string') return answer;
  const body = JSON.parse(answer.body, (name, value) => {
    if (name === 'effectiveRole') return 'VIEWER';
    return name === 'permissions' ? READING : value;
  });
  return { ...answer, body: JSON.stringify(body) };
}

/** Whether a request names the workspace or a place in it, wherever its route says so. */
function isAbout(call: ApiCall, { id, slug }: Workspace): boolean {
  const folder = folderOfRoute(call.path);
  if (folder) return `${folder}/`.startsWith(`${slug}/`);
  if (call.path.startsWith('/workspaces/')) return call.path.split('/')[2] === id;
  const sent = /json/i.test(call.header('content-type') ?? '') ? call.json() : {};
  const places = [
    /^\/trash\/empty\/([^/]+)/.exec(call.path)?.[1],
    decodeURIComponent(
      /^\/(?:files|dirs|items|thumbnails|preview|media\/raw)\/(.+)/.exec(call.path)?.[1] ?? '',
    ),
    commentedPage(call.path),
    ...['path', 'filePath'].map((name) => call.query.get(name)),
    ...['folderPath', 'parentPath', 'path', 'sourcePath', 'trashKey', 'key', 'destPath', 'prefix'].map(
      (name) => sent[name],
    ),
  ];
  return places.some((place) => typeof place === 'string' && `${place}/`.startsWith(`${slug}/`));
}
