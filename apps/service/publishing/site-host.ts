// What people see who are given the address of something published. Each workspace has a host of its own for its sites,
// `<slug>.sites.localhost`. Nobody is signed in there: it shows the copies that were published, and takes the answers that
// their forms send.
import { readFile, stat } from 'node:fs/promises';
import { FORM_ROUTES } from '#shared/documents/form-routes.ts';
import { isHtmlName, isMainPageName } from '#shared/files/drive-path.ts';
import { encodeMediaPath } from '#shared/files/media-address.ts';
import { isBlockRequest } from '#shared/page/drawn-blocks.ts';
import { keyFromPath } from '#shared/page/media-references.ts';
import { decoded } from '../../desktop/main/local-api/api-call.ts';
import { fileAnswer } from '../../desktop/main/local-api/file-answer.ts';
import { servedLocalBytes } from '../../desktop/main/served-pages/served-html.ts';
import { formWithKey } from '../forms/known-keys.ts';
import { refusedFor } from '../serving/answer-calls.ts';
import { choicePage, servicePage } from '../serving/choice-page.ts';
import { jsonIn } from '../serving/json-in.ts';
import { placeNow } from '../workspaces/renamed-items.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { FIRST_PAGES, isLiveByItself, isTakenDown, mainPageOf } from './main-page.ts';
import { type FoundFile, sitesOf } from './published-sites.ts';
import { asStrangersSee } from './seen-by-strangers.ts';

const SITE_HOST = /^([\w-]+)\.sites\.localhost(?::\d+)?$/i;
const API = '/api/v1';
const MEDIA = /^\/api\/v1\/(?:media\/raw|preview|files)\/(.+)$/;
const NAMED_MEDIA = /(?<=["'(=,;\s])\/api\/v1\/(?:media\/raw|preview|files)\/(?=[^"'\s])/g;

const SERVING = { drawsBlocks: true, takesAnswers: true };

const FROM_A_FRAME = {
  'Access-Control-Allow-Origin': '*',
  'Access-Control-Allow-Methods': 'POST',
  'Access-Control-Allow-Headers': 'content-type',
};

/** Null for a request to another host, and for what pages link. `ask` answers the service's own routes. */
export async function answerOnSite(
  workspaces: readonly Workspace[],
  request: Request,
  ask: (request: Request) => Promise<Response>,
): Promise<Response | null> {
  const { host, pathname } = new URL(request.url);
  const slug = SITE_HOST.exec(host)?.[1]?.toLowerCase();
  if (!slug || pathname.startsWith('/static/')) return null;
  const workspace = workspaces.find((one) => one.slug.toLowerCase() === slug) ?? formerlyAt(workspaces, slug);
  if (!workspace) return notPublished(request);
  try {
    const { token, path } = placeOf(pathname);
    const media = request.method === 'GET' ? MEDIA.exec(path)?.[1] : undefined;
    if (!media && !pathname.startsWith(`${API}/`)) return await answerPage(workspace, request);
    if (media) {
      const found = sitesOf(workspace).findMedia(keyFromPath(media)?.slice(1).join('/') ?? '', token);
      return found ? await answerFile(found, request) : notPublished(request);
    }
    // What blocks show, everybody may know. The feed shows pages in frames without an origin, where they would stay empty.
    const route = pathname.slice(API.length);
    const wanted = request.method === 'OPTIONS' ? 'POST' : request.method;
    if (isBlockRequest(wanted, route)) {
      if (request.method === 'OPTIONS') return new Response(null, { status: 204, headers: FROM_A_FRAME });
      return readableInFrame(await ask(withoutSession(request)));
    }
    return await answerForm(workspaces, workspace, request, ask);
  } catch {
    return notPublished(request);
  }
}

/**
 * A person's own workspace has the address of their name. Whoever has a link from before they had another name finds their pages
 * there, as long as the old address is nobody else's.
 */
export function formerlyAt(workspaces: readonly Workspace[], slug: string): Workspace | undefined {
  const until = ({ slugsUntil }: Workspace): string => slugsUntil?.[slug] ?? '';
  return workspaces
    .filter(({ kind, formerSlugs }) => kind === 'PERSONAL' && formerSlugs?.includes(slug))
    .toSorted((one, other) => until(one).localeCompare(until(other)))
    .at(-1);
}

/** Takes what a form is filled with, while people can see a page with that form. */
async function answerForm(
  workspaces: readonly Workspace[],
  workspace: Workspace,
  request: Request,
  ask: (request: Request) => Promise<Response>,
): Promise<Response> {
  const route = new URL(request.url).pathname.slice(API.length);
  const key = /^\/ds\/([\w-]{8,})$/.exec(route)?.[1];
  const isPlain = route === FORM_ROUTES.answers;
  if (!key && !isPlain) return notPublished(request);
  if (request.method === 'OPTIONS') return new Response(null, { status: 204, headers: FROM_A_FRAME });
  if (request.method !== 'POST') return notPublished(request);
  if (!key) return readableInFrame(await answerPlainForm(workspace, request, ask).catch(refusedFor));
  // Somebody may still have the page open: their form says that it is over.
  // To look for one that somebody has made up, all pages would be read. A page may have come with the form of another workspace.
  const isKnown = (await formWithKey(workspaces, key)) !== null;
  const isOpen = isKnown && ((await sitesOf(workspace).holds(key)) || (await isOnHomePage(workspace, key)));
  return readableInFrame(
    isOpen ? await ask(withoutSession(request)) : new Response('Not published', { status: 410 }),
  );
}

/** The visitor's page tells its address, by which the workspace knows it: `FormAnswers`. */
async function answerPlainForm(
  workspace: Workspace,
  request: Request,
  ask: (request: Request) => Promise<Response>,
): Promise<Response> {
  const { pagePath, data } = Object(await jsonIn(request));
  const page = typeof pagePath === 'string' ? await pageAt(workspace, pagePath) : null;
  const hasForm = page !== null && /<form[\s>]/i.test(await readFile(page.path, 'utf8'));
  if (!hasForm) return new Response('Not published', { status: 410 });
  const body = JSON.stringify({ pagePath: workspace.store.keyOf(page.rel), data });
  const headers = anonymousHeaders(request);
  headers.delete('content-length');
  return ask(new Request(request.url, { method: 'POST', headers, body }));
}

/** The page that visitors see at an address; null for one where they see none, or a list. */
async function pageAt(workspace: Workspace, pathname: string): Promise<FoundFile | null> {
  const { token, path } = placeOf(pathname);
  const rel = decoded(path || '/').replace(/^\/|\/$/g, '');
  if (isOff(workspace, rel)) return null;
  const sites = sitesOf(workspace);
  const found = sites.find(rel, token) ?? sites.find(`${rel}.html`, token);
  if (found) return isHtmlName(found.rel) ? found : null;
  const below = sites.pagesIn(rel, token).map((page) => page.slice(rel ? rel.length + 1 : 0));
  const main = mainPageOf(below) ?? FIRST_PAGES.find((name) => sites.find(join(rel, name), token));
  if (main) return sites.find(join(rel, main), token);
  // Somebody may have it open since before it moved.
  const now = below.length === 0 && rel ? sites.placeNow(rel, token) : null;
  if (now) return pageAt(workspace, `${token ? `/_/${token}` : ''}/${encodeMediaPath(now)}`);
  if (rel && !isMainPageName(rel)) return null;
  const home = rel || 'index.html';
  return { rel: home, path: (await workspace.store.fileAt(home)).path };
}

/** The workspace's own page is on the web without being published. */
async function isOnHomePage(workspace: Workspace, key: string): Promise<boolean> {
  if (!isLiveByItself(workspace, 'index.html')) return false;
  return (await workspace.store.read('index.html').catch(() => '')).includes(key);
}

/** Where the feed shows a page, it has no origin of its own, and its form hears whether the answer has arrived. */
function readableInFrame(answer: Response): Response {
  const headers = new Headers(answer.headers);
  for (const [name, value] of Object.entries(FROM_A_FRAME)) headers.set(name, value);
  return new Response(answer.body, { status: answer.status, headers });
}

function withoutSession(request: Request): Request {
  return new Request(request, { headers: anonymousHeaders(request) });
}

function anonymousHeaders(request: Request): Headers {
  const headers = new Headers(request.headers);
  for (const name of ['cookie', 'authorization']) headers.delete(name);
  return headers;
}

/** An unlisted address begins with "/_/" and its token. */
function placeOf(pathname: string): { token: string | null; path: string } {
  const [, token = null, path = ''] = /^(?:\/_\/([\w-]+))?(\/.*)?$/.exec(pathname) ?? [];
  return { token, path };
}

async function answerPage(workspace: Workspace, request: Request): Promise<Response> {
  const { pathname, search } = new URL(request.url);
  const { token, path } = placeOf(pathname);
  const rel = decoded(path || '/').replace(/^\/|\/$/g, '');
  const isFolder = !path || path.endsWith('/');
  if (isOff(workspace, rel)) return notPublished(request);
  const sites = sitesOf(workspace);
  const found = isFolder ? null : (sites.find(rel, token) ?? sites.find(`${rel}.html`, token));
  if (found) return answerFile(found, request);

  const pages = sites.pagesIn(rel, token);
  const below = pages.map((page) => page.slice(rel ? rel.length + 1 : 0));
  const main = mainPageOf(below) ?? FIRST_PAGES.find((name) => sites.find(join(rel, name), token));
  const isNothing = !main && below.length === 0 && rel;
  const now = isNothing && (sites.placeNow(rel, token) ?? (await movedBefore(workspace, rel, token)));
  if (now) {
    const address = `${token ? `/_/${token}` : ''}/${encodeMediaPath(now)}${isFolder ? '/' : ''}${search}`;
    return Response.redirect(new URL(address, request.url));
  }
  if (!main && (below.length === 0 || !rel)) return home(workspace, rel, request);
  // Links inside the folder's main page start from the folder.
  if (!isFolder) return Response.redirect(new URL(`${pathname}/${search}`, request.url));
  if (main) return answerFile(sites.find(join(rel, main), token)!, request);
  const choices = below.map((page) => ({ href: encodeMediaPath(page), label: nameOf(page) }));
  return choicePage(rel.split('/').at(-1)!, 'The pages in this folder', choices);
}

/** Where visitors find what had this path before it was published: a poster may already have its QR code by then. */
async function movedBefore(workspace: Workspace, rel: string, token: string | null): Promise<string | null> {
  for (const path of [rel, `${rel}.html`]) {
    const now = await placeNow(workspace, path);
    if (now !== path && sitesOf(workspace).shows(now, token)) return now;
  }
  return null;
}

/** By whichever page: one that was published under another name may have this one by now. */
function isOff(workspace: Workspace, rel: string): boolean {
  return [rel || 'index.html', `${rel}.html`].some((name) => isTakenDown(workspace, name));
}

/** A workspace's own page is there for everybody, as it is now. */
async function home({ store }: Workspace, rel: string, request: Request): Promise<Response> {
  if (rel && !isMainPageName(rel)) return notPublished(request);
  const { path } = await store.fileAt(rel || 'index.html');
  return answerFile({ rel: 'index.html', path }, request);
}

async function answerFile({ rel, path }: FoundFile, request: Request): Promise<Response> {
  const facts = await stat(path);
  const answer = await fileAnswer({ path, name: rel, facts }, (name) => request.headers.get(name));
  delete answer.headers['Content-Security-Policy'];
  if (!isHtmlName(rel)) return new Response(answer.body, answer);
  const headers = {
    'Content-Type': 'text/html; charset=utf-8',
    'Cache-Control': 'no-store',
    // Whoever reports a page sends along what it says.
    'Access-Control-Allow-Origin': '*',
  };
  const stored = asStrangersSee(await readFile(path, 'latin1'));
  const page = Buffer.from(servedLocalBytes(Buffer.from(stored, 'latin1'), 'live', SERVING));
  const { token } = placeOf(new URL(request.url).pathname);
  return new Response(token ? withToken(page, token) : page, { headers });
}

/** What an unlisted page names under the service's own routes is found with the page's token alone. */
function withToken(page: Buffer, token: string): Buffer<ArrayBuffer> {
  return Buffer.from(page.toString('latin1').replace(NAMED_MEDIA, `/_/${token}$&`), 'latin1');
}

function join(folder: string, name: string): string {
  return folder ? `${folder}/${name}` : name;
}

/** "Plan/index.html" is "Plan". */
function nameOf(page: string): string {
  return page.replace(/\/index\.html?$/i, '').replace(/\.html?$/i, '');
}

/** People are told in words, whatever a page loads by the status alone. */
function notPublished(request: Request): Response {
  if (!request.headers.get('accept')?.includes('text/html'))
    return new Response('Not published', { status: 404 });
  const { body, headers } = servicePage(
    'This page isn’t on the web',
    '<p>It may have been taken off, or its link has changed. Whoever gave you the link can tell you more.</p>',
  );
  return new Response(body, { status: 404, headers });
}
