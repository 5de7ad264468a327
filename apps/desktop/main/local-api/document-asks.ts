// What a document's own scripts may ask for, in the workspace on this computer and in those of a service. They are strangers: a
// page can have come from anywhere, and whatever it asks is answered with the rights of the person who looks at it. So it gets
// what belongs to it: itself, its comments, the files beside it, the pictures, sounds, films, fonts, styles and scripts of its own
// workspace, as far as whoever has written it may have them, and new files beside itself. Never another document.
import { isHtmlName, isWorkspaceHome } from '#shared/files/drive-path.ts';
import { baseName, parentRel } from '#shared/files/local-key.ts';
import { encodeMediaPath } from '#shared/files/media-address.ts';
import { isBlockRequest } from '#shared/page/drawn-blocks.ts';
import { WRITER_ROUTES } from '#shared/page/making/writer-ask.ts';
import { mediaTypeOf } from './media-types.ts';

/** "refused": the route is open to documents, but not for this place. "absent": documents have no such route. */
export type DocumentAccess = 'open' | 'refused' | 'absent';

export interface DocumentAsk {
  /** In upper case. */
  method: string;
  /** Below "/api/v1", still encoded. */
  path: string;
  query: URLSearchParams;
  /** The JSON object in the body. */
  json(): Record<string, unknown>;
}

/** A document in its workspace, as far as its requests are judged by that. Paths are drive paths. */
export interface DocumentPlace {
  page: string;
  /** The path as the workspace reads it; null, or an error, where it could mean another one. */
  pathOf(named: unknown): string | null;
  /** Nobody's words are lost there: the file is missing or still empty. */
  isFree(path: string): Promise<boolean>;
  /** Whether comments of this id are the document's. */
  isOwnId(id: string): Promise<boolean>;
  /** The document's text as it is stored. */
  stored(): Promise<string>;
  /** Whether it may have a file that lies beside it, or a picture, or what else pages show, from elsewhere in its workspace. */
  mayShow(path: string): Promise<boolean>;
  /** Whether it may have the answers that a form has collected with this key. */
  mayReadAnswers(key: string): Promise<boolean>;
}

export async function documentMayAsk(place: DocumentPlace, ask: DocumentAsk): Promise<DocumentAccess> {
  if (isBlockRequest(ask.method, ask.path)) return 'open';
  for (const [method, route, isOpen] of OPEN_TO_DOCUMENTS) {
    if (method !== '*' && method !== ask.method) continue;
    const named = typeof route === 'string' ? ask.path === route && '' : route.exec(ask.path)?.[1];
    if (typeof named !== 'string') continue;
    return (await isOpen(place, ask, named)) && !HIDDEN_STEP.test(ask.path) ? 'open' : 'refused';
  }
  return 'absent';
}

/** Whoever decodes a path before looking at it would be led to another route. */
const HIDDEN_STEP = /(?:^|\/|%2f|%5c)(?:\.|%2e){1,2}(?:\/|%2f|%5c|$)/i;

/** `named` is the part of the address that the route's pattern holds, still encoded. */
type Rule = (place: DocumentPlace, ask: DocumentAsk, named: string) => boolean | Promise<boolean>;

const OPEN_TO_DOCUMENTS: readonly (readonly [method: string, route: string | RegExp, isOpen: Rule])[] = [
  ['GET', /^\/static\/(.*)/, () => true],
  ['GET', /^\/(?:preview|media\/raw)\/(.+)/, (place, _, named) => mayRead(place, pathIn(place, named))],
  ['POST', '/media/list', (place, { json }) => isListed(place, json().prefix)],
  ['POST', '/media/upload', (place, { json }) => isNewMedium(place, json().key)],
  [
    'POST',
    '/files',
    (place, { json }) =>
      place.pathOf(json().folderPath) === parentRel(place.page) &&
      !isWorkspaceHome(`${parentRel(place.page)}/${json().fileName}`),
  ],
  ['POST', /^\/files\/(.+)/, (place, _, named) => isNewBeside(place, pathIn(place, named))],
  // The shell writes comments: they stand there in the name of whoever looks at the page.
  ['GET', /^\/pages\/([^/]+)\/comments(?:\/|$)/, (place, _, id) => place.isOwnId(id)],
  ['POST', /^\/pages\/([^/]+)\/comments\/reconcile$/, (place, _, id) => place.isOwnId(id)],
  // Whoever sees a form may send it.
  ['POST', /^\/ds\/([^/]+)$/, () => true],
  ['GET', /^\/ds\/([^/]+)$/, (place, _, key) => place.mayReadAnswers(key)],
  // The menu for inserting is part of the document, and finds what its workspace has.
  ['GET', '/ai/element-create/sources', ({ page }, { query }) => isOnly(query.getAll('pagePath'), page)],
  ['POST', '/ai/diagram/connect', () => true],
  ['POST', '/ai/diagram/next', () => true],
  ['POST', WRITER_ROUTES.stream, () => true],
  ['POST', WRITER_ROUTES.outcome, () => true],
  // With its own text, the service need not read the page, nor any other.
  [
    'POST',
    WRITER_ROUTES.context,
    ({ page }, { json }) => json().pagePath === page && typeof json().doc === 'string',
  ],
];

/** Itself, any other file beside it that is no page, and what pages show. */
async function mayRead(place: DocumentPlace, path: string | null): Promise<boolean> {
  const { page } = place;
  if (path === null || path === page) return path !== null;
  if (isHtmlName(path) || /\.x(?:html|ml)$/i.test(path)) return false;
  if (!isBeside(page, path) && !SHOWN_IN_PAGES.test(mediaTypeOf(baseName(path)))) return false;
  if (workspaceOf(path) === workspaceOf(page)) return place.mayShow(path);
  // A page that was copied from another workspace still shows the pictures there.
  return isNamedIn(await place.stored(), path);
}

const SHOWN_IN_PAGES = /^(?:image|audio|video|font)\/|^text\/(?:css|javascript|vtt)/;

/** In its folder or below. At a workspace's top, where everything is below, only what lies there itself. */
function isBeside(page: string, path: string): boolean {
  const folder = parentRel(page);
  return isTop(folder) ? parentRel(path) === folder : path.startsWith(`${folder}/`);
}

function isListed({ page, pathOf }: DocumentPlace, prefix: unknown): boolean {
  const path = prefix ? pathOf(prefix) : null;
  const folder = parentRel(page);
  return path !== null && `${path}/`.startsWith(isTop(folder) ? `${folder}/media/` : `${folder}/`);
}

/** Pictures have no versions: what is there stays. */
async function isNewMedium(place: DocumentPlace, key: unknown): Promise<boolean> {
  const path = place.pathOf(key);
  const isOwn = path !== null && parentRel(path) === `${parentRel(place.page)}/media` && !isHtmlName(path);
  return isOwn && place.isFree(path);
}

/** What a workspace shows on the web by itself is its person's to make. */
async function isNewBeside(place: DocumentPlace, path: string | null): Promise<boolean> {
  if (path === null || isWorkspaceHome(path)) return false;
  return parentRel(path) === parentRel(place.page) && place.isFree(path);
}

/** In whichever way an address in markup spells it. */
function isNamedIn(markup: string, path: string): boolean {
  const spelled = [path, encodeURI(path), encodeMediaPath(path)];
  return spelled.some(
    (way) => markup.includes(`/${way}`) || markup.includes(`/${way.replaceAll('&', '&amp;')}`),
  );
}

/** Of two values, somebody else might read the other one. */
function isOnly(values: readonly string[], value: string): boolean {
  return values.length === 1 && values[0] === value;
}

function workspaceOf(path: string): string {
  return path.split('/', 1)[0]!;
}

function isTop(folder: string): boolean {
  return !folder.includes('/');
}

function pathIn(place: DocumentPlace, encoded: string): string | null {
  let named: string;
  try {
    named = decodeURIComponent(encoded);
  } catch {
    return null;
  }
  return place.pathOf(named);
}
