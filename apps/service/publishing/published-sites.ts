// The sample folders that are on the web. Each workspace has a host of its own for them, `<slug>.sites.localhost`, which
// shows them to everybody as they are now.
import { isHtmlName } from '#shared/files/drive-path.ts';
import { encodeMediaPath } from '#shared/files/media-address.ts';
import { decoded } from '../../desktop/main/local-api/api-call.ts';
import { fileAnswer } from '../../desktop/main/local-api/file-answer.ts';
import { ensureReactiveRuntime } from '../../desktop/main/served-pages/page-runtimes.ts';
import { type Area, members } from '../serving/area.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';

const PUBLISHED = [
  'ada/Reading list',
  'ada/Book evening',
  'ben/Class 7b/Life on the coast',
  'harbour/Open day',
];
const PUBLISHED_AT = '2026-03-02T09:00:00.000Z';

const SITE_HOST = /^([\w-]+)\.sites\.localhost(?::\d+)?$/i;

/** Null for a request to another host, for what pages link, and for the answers that their forms send. */
export async function answerOnSite(
  workspaces: readonly Workspace[],
  request: Request,
): Promise<Response | null> {
  const { host, pathname } = new URL(request.url);
  const slug = SITE_HOST.exec(host)?.[1];
  if (!slug || pathname.startsWith('/static/')) return null;
  if (request.method === 'POST' && pathname.startsWith('/api/v1/ds/')) return null;
  try {
    const { store } = workspaces.find((workspace) => workspace.slug === slug)!;
    const rel = store.relOf(slug + decoded(pathname).replace(/\/$/, '/index.html'));
    if (!isPublished(store.keyOf(rel))) return new Response('Not published', { status: 404 });
    // Links inside the folder's main page start from the folder.
    if ((await store.stat(rel))?.type === 'folder') return Response.redirect(`${request.url}/`);
    if (isHtmlName(rel)) return page(await store.readBytes(rel));
    const answer = await fileAnswer({ ...(await store.fileAt(rel)), name: rel }, (name) =>
      request.headers.get(name),
    );
    delete answer.headers['Content-Security-Policy'];
    return new Response(answer.body, answer);
  } catch {
    return new Response('Not published', { status: 404 });
  }
}

/** With the scripts that its forms need; they are plain text in any encoding. */
function page(stored: Uint8Array): Response {
  const { html } = ensureReactiveRuntime(Buffer.from(stored).toString('latin1'));
  const headers = { 'Content-Type': 'text/html; charset=utf-8', 'Cache-Control': 'no-store' };
  return new Response(Buffer.from(html, 'latin1'), { headers });
}

export function publishingArea(): Area {
  return {
    routes: {
      /** Whether a folder, or a file in it, is published. */
      'GET /workspaces/:workspace/folders/:folder/publish/status': members(
        'VIEWER',
        ({ workspace: { slug }, request, query, param }) => {
          // The pages beside the folders are in a folder that has the workspace's own name.
          const folder = param('folder') === slug ? '' : `${param('folder')}/`;
          const below = folder + (query.get('file') ?? '');
          if (!isPublished(`${slug}/${below}`)) return { status: 'DRAFT' };
          const url = `http://${slug}.sites.localhost:${new URL(request.url).port}/${encodeMediaPath(below)}`;
          return { status: 'PUBLISHED', url, visibility: 'public', changedSinceLive: false };
        },
      ),
    },
  };
}

/** When the folder at a drive path was published; null as long as it is a draft. */
export function publishedAt(path: string): string | null {
  return isPublished(path) ? PUBLISHED_AT : null;
}

/** The drive paths of the workspace's published folders. */
export function publishedIn(slug: string): string[] {
  return PUBLISHED.filter((folder) => folder.startsWith(`${slug}/`));
}

/** A workspace's own page always is. */
function isPublished(path: string): boolean {
  if (/^[^/]+\/index\.html$/.test(path)) return true;
  return PUBLISHED.some((folder) => `${path}/`.startsWith(`${folder}/`));
}
