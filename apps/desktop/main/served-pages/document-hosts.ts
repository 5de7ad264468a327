// Serves each document that the app opens from a host of its own, so that a page's scripts reach neither the app nor
// another document. The app asks for a page in a frame and is sent on to a host whose name is that page's capability;
// the host then answers whatever the page asks for, as far as a document may.
import { documentHostName, MOVED_FRAME_PARAM } from '#shared/shell/local-hosts.ts';
import type { Forward, RequestFacts } from '../../platform/host.ts';
import type { FrameCapabilities, FrameCapability } from './frame-capabilities.ts';
import { servedLocalBytes } from './served-html.ts';

export const PREVIEW_PATH = '/api/v1/preview/';

/** The workspace that the documents come from. */
export interface DocumentSource {
  /** It answers what the scripts of drawn blocks ask. */
  drawsBlocks?: boolean;
  /** The path of the page that this part of an address names, still encoded; null when it names anything else. */
  pageAt(encoded: string): string | null;
  /** The page's stored bytes, or the answer to give instead. */
  readPage(path: string, request: Request): Promise<Uint8Array | Response>;
  /** Everything else that a document asks for. */
  answer(request: Request, capability: FrameCapability): Promise<Response | Forward>;
}

export interface DocumentHosts {
  /**
   * The answer to a request of the app when it asks for a page to show in a frame; null for every other request.
   * With `capture=1` the page comes without a host of its own, and none of its scripts run. By a POST the app says
   * that the page of an open frame has moved to this address.
   */
  open(request: Request, about: RequestFacts): Promise<Response | null>;
  /** Answers a request to a document's host. */
  answer(request: Request, about: RequestFacts): Promise<Response | Forward>;
}

export function createDocumentHosts(options: {
  capabilities: FrameCapabilities;
  source: DocumentSource;
}): DocumentHosts {
  const { capabilities, source } = options;
  const { family } = capabilities;
  const { drawsBlocks } = source;
  /** A page that a document shows inside itself keeps its host, or one page could wear out another's capabilities. */
  const inside = new Map<string, string>();
  capabilities.watch({
    dropped(id) {
      for (const [place, held] of inside) if (held === id || place.startsWith(id)) inside.delete(place);
    },
  });

  function sendOn(url: URL, capability: FrameCapability): Response {
    const port = url.port && `:${url.port}`;
    const host = documentHostName(family, capability.id);
    return new Response(null, {
      status: 302,
      headers: { Location: `http://${host}${port}${url.pathname}${url.search}`, 'Cache-Control': 'no-store' },
    });
  }

  function follow(host: string, path: string, request: Request): Response {
    const capability = isOwnRequest(request) && capabilities.forHost(host);
    if (!capability) return refusal(404, 'This page is no longer open');
    capabilities.repoint(capability, path);
    return new Response(null, { status: 204 });
  }

  async function serve(path: string, mode: string, request: Request, headers = {}): Promise<Response> {
    const stored = await source.readPage(path, request);
    if (stored instanceof Response) return stored;
    return new Response(servedLocalBytes(stored, mode, { drawsBlocks }), {
      headers: { ...PAGE_HEADERS, ...headers },
    });
  }

  return {
    async open(request, { destination }) {
      const url = new URL(request.url);
      const path = pageOf(url, source);
      const moved = request.method === 'POST' && url.searchParams.get(MOVED_FRAME_PARAM);
      if (path !== null && moved) return follow(moved, path, request);
      if (path === null || !FRAMES.has(destination)) return null;
      if (url.searchParams.get('capture') === '1')
        return serve(path, 'capture', request, { 'Content-Security-Policy': "script-src 'none'" });
      return sendOn(url, capabilities.mint(path));
    },

    async answer(request, { host, destination }) {
      const capability = capabilities.forHost(host);
      if (!capability) return refusal(404, 'This page is no longer open');
      // A worker of the page's own would read every request of its frame, the runtime's with them.
      if (destination === 'serviceworker') return refusal(403, "This page can't do that");
      const opens = destination === 'document' || FRAMES.has(destination);
      if (!opens && !isOwnRequest(request)) return refusal(403, "This page can't do that");
      const url = new URL(request.url);
      const path = opens ? pageOf(url, source) : null;
      if (path === null) return source.answer(request, capability);
      if (path === capability.docRel) return serve(path, url.searchParams.get('mode') ?? '', request);

      // A document shows or becomes another one: that one gets a host of its own too, and is only looked at.
      url.searchParams.delete('mode');
      const place = `${capability.id} ${path}`;
      const held = capabilities.forHost(documentHostName(family, inside.get(place) ?? ''));
      const next = held ?? capabilities.mint(path);
      inside.set(place, next.id);
      return sendOn(url, next);
    },
  };
}

const FRAMES = new Set(['iframe', 'frame', 'embed', 'object']);

const PAGE_HEADERS = {
  'Content-Type': 'text/html; charset=utf-8',
  'Cache-Control': 'no-store',
  'X-Content-Type-Options': 'nosniff',
  // A process of its own, so that a busy page can't freeze the app.
  'Origin-Agent-Cluster': '?1',
};

function pageOf(url: URL, source: DocumentSource): string | null {
  return url.pathname.startsWith(PREVIEW_PATH) ? source.pageAt(url.pathname.slice(PREVIEW_PATH.length)) : null;
}

/** Did the document itself ask? Another site's page may have learned the host's name, and its requests come here too. */
function isOwnRequest(request: Request): boolean {
  const site = request.headers.get('sec-fetch-site');
  if (site) return site === 'same-origin' || site === 'none';
  // A socket's handshake names the asking page instead.
  const origin = request.headers.get('origin');
  return origin === null || origin === new URL(request.url).origin;
}

function refusal(status: number, message: string): Response {
  return Response.json({ statusCode: status, message }, { status });
}
