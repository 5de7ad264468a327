// What a document from the cloud may ask of the service. Its scripts are strangers, and what goes on from here carries
// the person's credential: a document gets what it shows, its own comments and answers, and new files beside itself.
import { isHtmlName } from '#shared/files/drive-path.ts';
import { baseName, parentRel } from '#shared/files/local-key.ts';
import { isBlockRequest } from '#shared/page/drawn-blocks.ts';
import { WRITER_ROUTES } from '#shared/page/making/writer-ask.ts';
import type { Forward } from '../../platform/host.ts';
import { mediaTypeOf } from '../local-api/media-types.ts';
import type { DocumentSource } from '../served-pages/document-hosts.ts';
import type { FrameCapability } from '../served-pages/frame-capabilities.ts';
import type { ServiceForwarder } from './service-forwarder.ts';

const API = '/api/v1';

export function cloudDocuments(
  service: ServiceForwarder,
  staticFile: (request: Request) => Promise<Response>,
): DocumentSource {
  /** The service's ids of opened documents, by their paths. */
  const pageIds = new Map<string, Promise<string[]>>();

  async function idsOf({ docRel }: FrameCapability): Promise<string[]> {
    const asked = pageIds.get(docRel) ?? readIds(docRel);
    pageIds.set(docRel, asked);
    const ids = await asked;
    if (ids.length === 0) pageIds.delete(docRel);
    return ids;
  }

  async function readIds(path: string): Promise<string[]> {
    const page = await read(`${API}/pages/resolve?filePath=${encodeURIComponent(path)}`);
    return [page?.id, page?.publicId]
      .filter((id) => typeof id === 'string' || typeof id === 'number')
      .map(String);
  }

  /** Nobody's words are lost: the file is missing or still empty. */
  async function isFree(path: string): Promise<boolean> {
    const there = await service.ask(`${API}/files/${encodedPath(path)}`);
    return there.status === 404 || (there.ok && (await jsonOf(there)).content === '');
  }

  async function read(path: string): Promise<Sent | null> {
    const answer = await service.ask(path);
    return answer.ok ? jsonOf(answer) : null;
  }

  async function mayAsk(frame: FrameCapability, method: string, path: string, sent: Sent): Promise<boolean> {
    const [, family = '', second = '', third = ''] = path.split('/');
    const below = (prefix: string) => pathIn(path.slice(prefix.length));
    if (isBlockRequest(method, path)) return true;
    if (method === 'GET') {
      if (family === 'preview') return mayRead(frame, below('/preview/'));
      if (path.startsWith('/media/raw/')) return mayRead(frame, below('/media/raw/'));
      if (path === '/ai/element-create/sources') return true;
    }
    if (method === 'POST') {
      const place = family === 'files' ? below('/files/') : null;
      if (path === '/ai/diagram/connect' || path === '/ai/diagram/next') return true;
      if (path === WRITER_ROUTES.stream || path === WRITER_ROUTES.outcome) return true;
      // With its own text, the service need not read the page, nor any other.
      if (path === WRITER_ROUTES.context) return sent.pagePath === frame.docRel && typeof sent.doc === 'string';
      if (path === '/media/list') return isBelow(frame, sent.prefix);
      if (path === '/media/upload') return isOwnMedia(frame, sent.key) && isFree(String(sent.key));
      if (path === '/files') return pathIn(String(sent.folderPath)) === frame.folderRel;
      if (place) return parentRel(place) === frame.folderRel && isFree(place);
    }
    if (family === 'pages' && ['comments', 'responses'].includes(third))
      return (await idsOf(frame)).includes(second);
    return family === 'ds' || path === '/capture-pages/wire';
  }

  return {
    drawsBlocks: true,
    pageAt: (encoded) => (isHtmlName(encoded) ? pathIn(encoded) : null),

    async readPage(path, request) {
      const answer = await service.ask(`${API}/preview/${encodedPath(path)}${new URL(request.url).search}`);
      return answer.ok ? answer.bytes() : answer;
    },

    async answer(request, capability): Promise<Response | Forward> {
      const { pathname, search } = new URL(request.url);
      if (pathname.startsWith('/static/')) return staticFile(request);
      if (!pathname.startsWith(`${API}/`)) return new Response(null, { status: 404 });
      const { method, headers } = request;
      const body = method === 'GET' || method === 'HEAD' ? undefined : await request.bytes();
      const isAllowed = await mayAsk(capability, method, pathname.slice(API.length), readJson(body));
      if (!isAllowed)
        return Response.json({ statusCode: 403, message: "This page can't do that" }, { status: 403 });
      if (!body) return service.forward(request);
      const type = headers.get('content-type');
      return service.ask(pathname + search, { method, body, headers: type ? { 'content-type': type } : {} });
    },
  };
}

type Sent = Record<string, unknown>;

/** Itself, any other file beside it that is no page, and what pages show from anywhere. */
function mayRead({ docRel, folderRel }: FrameCapability, path: string | null): boolean {
  if (path === null || path === docRel) return path !== null;
  if (isHtmlName(path) || /\.x(?:html|ml)$/i.test(path)) return false;
  return (
    path.startsWith(`${folderRel}/`) ||
    /^(?:image|audio|video|font)\/|^text\/(?:css|javascript|vtt)/.test(mediaTypeOf(baseName(path)))
  );
}

function isBelow({ folderRel }: FrameCapability, prefix: unknown): boolean {
  const path = pathIn(String(prefix ?? ''));
  return path !== null && `${path}/`.startsWith(`${folderRel}/`);
}

function isOwnMedia({ folderRel }: FrameCapability, key: unknown): boolean {
  const path = pathIn(String(key));
  return path !== null && parentRel(path) === `${folderRel}/media` && !isHtmlName(path);
}

/** The path that a part of an address names; null when it could mean another one to the service. */
function pathIn(encoded: string): string | null {
  try {
    const path = decodeURIComponent(encoded);
    return /[\\\0]|(?:^|\/)(?:\.|$|\/)/.test(path) ? null : path;
  } catch {
    return null;
  }
}

function encodedPath(path: string): string {
  return path.split('/').map(encodeURIComponent).join('/');
}

async function jsonOf(answer: Response): Promise<Sent> {
  return readJson(await answer.bytes());
}

function readJson(body: Uint8Array | undefined): Sent {
  try {
    const value = JSON.parse(new TextDecoder().decode(body));
    return typeof value === 'object' && value !== null ? value : {};
  } catch {
    return {};
  }
}
