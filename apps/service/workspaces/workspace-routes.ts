// Files, folders and listings of the sample workspaces. The desktop's own routes answer, over a store for each
// workspace; here it is only told whose request may reach which of them, and open pages are kept in step.
import { DATA_FOLDER, isHtmlName, leafOf, parentOf, segmentsOf } from '#shared/files/drive-path.ts';
import { specForName } from '#shared/files/file-kind.ts';
import { LocalPathError } from '#shared/files/local-key.ts';
import { isInTrash } from '#shared/files/trash-wrapper.ts';
import { markAnswered } from '../../desktop/main/data/answered-pages.ts';
import { signatureRoutes } from '../../desktop/main/documents/local-signatures.ts';
import { codeOf } from '../../desktop/main/files/atomic-write.ts';
import { errorAnswer, json, type LocalApiAnswer, notFound } from '../../desktop/main/local-api/answers.ts';
import { type ApiCall, answerFrom, type RouteTable, readCall } from '../../desktop/main/local-api/api-call.ts';
import { documentRoutes } from '../../desktop/main/local-api/routes/documents.ts';
import { driveRoutes } from '../../desktop/main/local-api/routes/drive.ts';
import { fileRoutes, isFolderMarker } from '../../desktop/main/local-api/routes/files.ts';
import { mediaRoutes } from '../../desktop/main/local-api/routes/media.ts';
import { sheetRoutes } from '../../desktop/main/local-api/routes/sheets.ts';
import { uploadRoutes } from '../../desktop/main/local-api/routes/uploads.ts';
import { turns } from '../../desktop/main/local-api/turns.ts';
import type { LocalStore } from '../../desktop/main/workspace/local-store.ts';
import { RevisionConflict } from '../../desktop/main/workspace/write-fence.ts';
import { addressOf, type Person } from '../accounts/people.ts';
import { separateUploaded } from '../datasets/copied-items.ts';
import { separateForms } from '../datasets/dataset-book.ts';
import { openDatasets } from '../forms/form-datasets.ts';
import { tellingOffWeb } from '../publishing/leaving-sites.ts';
import { type Area, type PersonsCall, type Routes, signedIn, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { BegunUploads } from '../sharing/begun-uploads.ts';
import { asPersonAsks, foundByPage } from '../sharing/page-files.ts';
import { isKeptFrom } from '../sharing/private-folders.ts';
import { withoutClosed, withScope } from '../sharing/private-routes.ts';
import { isSeen } from '../sharing/seen-store.ts';
import { reachByShare } from '../sharing/shared-folders.ts';
import { noteUploaded } from '../sharing/uploaded-pages.ts';
import { followItems, type WorkspaceBelonging } from './belongings.ts';
import { markPublished, withFolderFacts } from './folder-facts.ts';
import { folderOfRoute, folderRoutes } from './folder-routes.ts';
import { commentedPage, type PageComments, pageComments } from './page-comments.ts';
import { pageIdOf, pathOfPageId } from './page-id.ts';
import { lastingIdAt, placeOfPage } from './renamed-items.ts';
import type { Role, Workspace } from './sample-workspaces.ts';
import { PicturedListing } from './thumbnail-routes.ts';
import { tellingOfArrivals } from './told-arrivals.ts';
import { trashRoutes } from './trash-routes.ts';

const UPLOADS = 'POST /uploads/*';
const MEDIA = 'POST /media/upload';
const COPY = 'POST /files/copy-item';
/** A small one can take gigabytes. */
const READS_WORKBOOK = /^(?:GET \/sheet-preview\/|POST \/files\/convert-to-sheet$)/;

/** Conversions end by themselves before. */
const MOST_TURN_MS = 360_000;

/** Answers what no other route does. `areas` add their own routes over each workspace. */
export function workspaceRoutes(world: World, areas: readonly Area[]): Routes {
  const { workspaces } = world;
  followItems(workspaces, [...areas, { belongings: (workspace) => [toldMoves(workspace, world)] }]);
  const uploads = new BegunUploads();
  const inTurn = turns(2, MOST_TURN_MS);
  /** Newcomers bring workspaces of their own. */
  const served = new Map<Workspace, Served>();
  const servedOf = (workspace: Workspace): Served => {
    const known = served.get(workspace);
    if (known) return known;
    const comments = pageComments(
      workspace,
      (id) => world.people.find('id', id)?.displayName,
      (remark, by) => world.notices.said(workspace, remark, by),
      (page) => world.commented(workspace, page),
    );
    const arrived = tellingOfArrivals((filePath) => world.changed(workspace, { type: 'created', filePath }));
    const table: RouteTable = Object.assign(
      routesOf(workspace, world, arrived, inTurn),
      ...areas.map((area) => area.workspaceRoutes?.(workspace)),
    );
    const upload = table[MEDIA]!;
    table[MEDIA] = async (call, rest) => {
      const answer = await upload(call, rest);
      const { key } = answer?.status === 200 ? JSON.parse(String(answer.body)) : {};
      // Those of posts lie where only the app looks.
      if (key && !workspace.store.relOf(key).startsWith('.')) arrived(key);
      return answer;
    };
    const made = { store: workspace.store, comments, table };
    served.set(workspace, made);
    return made;
  };

  async function answer({ request: asked, person }: PersonsCall): Promise<Response> {
    const request = await asPersonAsks(asked, world);
    if (!request) return refusal(404, 'Not Found');
    const shared = await reachByShare(request, person, world);
    const url = new URL(request.url);
    const body = new Uint8Array(await request.arrayBuffer());
    const call = readCall({ method: request.method, url, body, headers: request.headers });
    const own = workspaces.filter(({ roles }) => roles[person.id]);
    const reach = shared ?? uploads.reachOf(call, person);
    const named = reach ? [reach.workspace] : own.filter((workspace) => isAbout(call, workspace));
    if (named.length === 0 && isFileOf(call, workspaces)) return refusal(403, 'No access');
    // The later steps of a conversion name no place.
    const isLaterStep = call.path.startsWith('/files/convert-to-doc/');
    for (const workspace of isLaterStep && named.length === 0 ? own : named) {
      // In somebody else's private folder a member has what was shared with them, and no more.
      const isKept = placesIn(call, workspace).some((rel) => isKeptFrom(person.id, workspace, rel));
      const role = reach?.role ?? (isKept ? 'VIEWER' : (workspace.roles[person.id] ?? 'VIEWER'));
      const ask = () => answerIn(servedOf(workspace), call, person, role);
      const isHeavy = READS_WORKBOOK.test(`${call.method} ${call.path}`);
      const answer = await (isHeavy ? inTurn(ask) : ask());
      if (!answer || answer.status === 404) continue;
      uploads.note(call, answer, person, workspace);
      return new Response(answer.body, answer);
    }
    return refusal(404, 'Not Found');
  }

  return { '* /*': signedIn(answer) };
}

interface Served {
  store: LocalStore;
  table: RouteTable;
  comments: PageComments;
}

/** Everybody in the workspace hears of it when all the rest is where it belongs. */
function toldMoves(workspace: Workspace, { changed }: World): WorkspaceBelonging {
  const { store } = workspace;
  return {
    name: 'open windows',
    // Not after the links that lead there: by then, another item may have the name that this one had.
    turn: 'last',
    moved(from, to) {
      const [filePath, newPath] = [store.keyOf(from), store.keyOf(to)];
      if (isInTrash(to)) changed(workspace, { type: 'deleted', filePath }, newPath);
      // What comes out of the trash, or out of a chat, is new where people look.
      else if (from.startsWith('.')) changed(workspace, { type: 'created', filePath: newPath });
      else changed(workspace, { type: 'rename', filePath, newPath });
    },
    replaced() {},
  };
}

/** `arrived` hears of what is new, and may come with many others. Whoever asks for much work waits for it `inTurn`. */
function routesOf(
  workspace: Workspace,
  { people, rooms, changed, workspaces }: World,
  arrived: (filePath: string) => void,
  inTurn: <T>(work: () => Promise<T>) => Promise<T>,
): RouteTable {
  const { store, id } = workspace;
  const listing = new PicturedListing(store, async (nodes) => {
    await markPublished(workspace, nodes);
    await markAnswered(store, openDatasets(workspace), nodes);
  });
  const files = fileRoutes({ store, listing, copied: (rel) => separateForms(workspace, rel) });
  const media = mediaRoutes(store, (rel) => foundByPage({ workspace, rel }));
  const brought = async (rel: string, together?: string) => {
    const placeNow = store.following(rel);
    await noteUploaded(workspace, rel, together);
    await separateUploaded(workspace, placeNow(), workspaces);
  };
  const uploads = uploadRoutes(store, brought);
  const documents = documentRoutes(store, () => {}, inTurn);
  const sheets = sheetRoutes(store, () => {});
  const trash = trashRoutes(workspace);
  const scoped = withScope(workspace, files);
  /** What people type while an item moves, or goes, is written where it is afterwards. */
  const moving =
    (route: RouteTable[string] | undefined, named: string): RouteTable[string] =>
    (call, key) =>
      rooms.whileMoving(workspace, store.relOf(call.json()[named] ?? key), async () => route!(call, key));
  const moves: RouteTable = {
    'POST /items/move': moving(tellingOffWeb(workspace, scoped['POST /items/move']!), 'sourcePath'),
    'POST /items/rename': moving(files['POST /items/rename'], 'path'),
    'POST /items/renamed': moving(scoped['POST /items/renamed'], 'sourcePath'),
    'DELETE /items/*': moving(trash['DELETE /items/*'], ''),
    [COPY]: moving(scoped[COPY], 'sourcePath'),
  };

  /** Tells of what a route has made. */
  const telling =
    (route: string, field: string, table: RouteTable = files): RouteTable[string] =>
    async (call, rest) => {
      const answer = await table[route]!(call, rest);
      const filePath = answer && JSON.parse(String(answer.body))[field];
      if (filePath) changed(workspace, { type: 'created', filePath });
      return answer;
    };

  return {
    ...withFolderFacts(workspace, driveRoutes(id, store, listing)),
    ...folderRoutes(workspace, rooms, arrived, (person) => people.find('id', person)?.displayName),
    ...uploads,
    ...listing.routes,
    ...media,
    ...files,
    ...documents,
    'GET /files/convert-to-doc/*': telling('GET /files/convert-to-doc/*', 'path', documents),
    ...sheets,
    'POST /files/convert-to-sheet': telling('POST /files/convert-to-sheet', 'path', sheets),
    'POST /files': telling('POST /files', 'filePath'),
    ...trash,
    ...moves,
    'POST /folders': telling('POST /folders', 'folderPath', scoped),
    'GET /thumbnails/*': withoutClosed(workspace, listing.routes['GET /thumbnails/*']!),
    'POST /files/copy-item': telling('POST /files/copy-item', 'destPath', moves),

    async 'GET /files/*'(call, key) {
      await (await rooms.find(workspace, store.relOf(key)))?.stored();
      const answer = await files['GET /files/*']!(call, key);
      if (answer?.status !== 200 || segmentsOf(key).at(-2) !== DATA_FOLDER) return answer;
      // It is written anew whenever somebody asks for it: what people wrote there would be lost.
      return json(200, { ...JSON.parse(String(answer.body)), isSystemGenerated: true });
    },
    async 'POST /files/*'(call, key) {
      const save = async () => files['POST /files/*']!(call, key);
      if (isFolderMarker(key)) {
        const isThere = await store.exists(store.relOf(parentOf(key)));
        const answer = await save();
        if (!isThere) arrived(parentOf(key));
        return answer;
      }
      const rel = store.relOf(key);
      if (isHtmlName(rel)) await rooms.whenNotLeaving(workspace, rel);
      const known = (await store.exists(rel)) ? rel : await store.placeNow(rel);
      const answer = await rooms.savedBy(workspace, known ?? rel, save);
      if (answer?.status !== 200) return answer;
      // Whoever names no revision doesn't follow what was here before: theirs is a new one.
      const { newPath } = JSON.parse(String(answer.body));
      if (known !== rel && !newPath) arrived(key);
      // A text has no room: whoever has it open looks at its file again.
      if (specForName(leafOf(key)).kind === 'text')
        changed(workspace, { type: 'written', filePath: newPath ?? key });
      return answer;
    },
    async [UPLOADS](call, rest) {
      const answer = await uploads[UPLOADS]!(call, rest);
      // It may have taken the place of a page that somebody has open.
      const { filePath } = answer?.status === 200 ? JSON.parse(String(answer.body)) : {};
      if (!filePath) return answer;
      await (await rooms.find(workspace, store.relOf(filePath)))?.followFile();
      arrived(filePath);
      return answer;
    },
    async 'GET /preview/*'(call, key) {
      const rel = store.relOf(key);
      await (await rooms.find(workspace, rel))?.stored();
      return media['GET /preview/*']!(call, key);
    },
    async 'GET /pages/resolve'(call) {
      const filePath = call.query.get('filePath') ?? '';
      const rel = store.relOf(filePath);
      if ((await store.stat(rel))?.type !== 'file') return notFound();
      const id = pageIdOf(filePath);
      return json(200, { id, publicId: id, lastingId: lastingIdAt(workspace, rel), filePath });
    },
    async 'GET /pages/*'(_, id) {
      // What lies below a page is for others to answer.
      if (id.includes('/')) return null;
      const rel = await placeOfPage(workspace, id);
      if (isInTrash(rel) || !isSeen(store, rel) || (await store.stat(rel))?.type !== 'file') return notFound();
      return json(200, { id, publicId: id, filePath: store.keyOf(rel) });
    },
  };
}

async function answerIn(
  { store, table, comments }: Served,
  call: ApiCall,
  person: Person,
  role: Role,
): Promise<LocalApiAnswer | null> {
  const isListing = /\/folders\/drive$|^\/(?:media\/list|folders\/import)$/.test(call.path);
  if (role === 'VIEWER' && call.method !== 'GET' && !isListing)
    return errorAnswer(403, 'You can only read here');
  try {
    return (
      (await answerFrom(table, call)) ??
      (await comments.answer(call, person)) ??
      (await answerFrom(
        signatureRoutes(store, () => signerOf(person)),
        call,
      ))
    );
  } catch (error) {
    const { message } = error as Error;
    if (error instanceof LocalPathError) return errorAnswer(400, message);
    if (error instanceof RevisionConflict) return errorAnswer(409, message, { revision: error.revision });
    if (['ENOENT', 'ENOTDIR'].includes(codeOf(error) ?? '')) return notFound();
    const status = (error as { status?: unknown }).status;
    if (typeof status === 'number') return errorAnswer(status, message);
    throw error;
  }
}

/** Whether it reads a file in one of these workspaces. */
function isFileOf({ method, path }: ApiCall, workspaces: readonly Workspace[]): boolean {
  const slug = /^\/files\/([^/]+)\//.exec(path)?.[1];
  return method === 'GET' && workspaces.some((workspace) => workspace.slug === slug);
}

/** Whether a request names the workspace or a place in it, wherever its route says so. */
function isAbout(call: ApiCall, workspace: Workspace): boolean {
  const isWhole = call.path.startsWith('/workspaces/') && call.path.split('/')[2] === workspace.id;
  return isWhole || placesIn(call, workspace).length > 0;
}

/** The places in a workspace that a request names, by their paths below it. */
function placesIn(call: ApiCall, { slug }: Workspace): string[] {
  const sent = /json/i.test(call.header('content-type') ?? '') ? call.json() : {};
  // A new file names the page that it repeats, too: nothing is done there.
  const isNewFile = call.method === 'POST' && call.path === '/files';
  const places = [
    folderOfRoute(call.path),
    /^\/trash\/empty\/([^/]+)/.exec(call.path)?.[1],
    decodeURIComponent(
      /^\/(?:files|dirs|items|thumbnails|preview|media\/raw|sheet-rows|sheet-preview)\/(.+)/.exec(
        call.path,
      )?.[1] ?? '',
    ),
    commentedPage(call.path),
    pathOfPageId(/^\/pages\/(page-[\w-]+)$/.exec(call.path)?.[1] ?? ''),
    ...(isNewFile ? [] : ['path', 'filePath', 'pagePath'].map((name) => call.query.get(name))),
    ...[
      'folderPath',
      'parentPath',
      'path',
      'sourcePath',
      'trashKey',
      'key',
      'destPath',
      'prefix',
      'wsSlug',
      'pagePath',
    ].map((name) => sent[name]),
  ];
  return places.flatMap((place) =>
    typeof place === 'string' && `${place}/`.startsWith(`${slug}/`) ? place.slice(slug.length + 1) : [],
  );
}

/** Anybody can call themselves anything, also by somebody else's address: their own comes first, and tells who it was. */
function signerOf(person: Person): string {
  return `${addressOf(person) ?? 'No confirmed address'} (${person.displayName})`;
}
