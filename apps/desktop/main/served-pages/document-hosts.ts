// Serves each document that the app opens from a host of its own, so that a page's scripts reach neither the app nor
// another document. The app asks for a page in a frame and is sent on to a host whose name is that page's capability;
// the host then answers whatever the page asks for, as far as a document may.
import { setTimeout } from 'node:timers/promises';
import { picturedPlaces } from '#shared/page/pictured-places.ts';
import {
  documentHostName,
  FRAME_ADDRESS_HEADER,
  LEFT_HOST,
  MOVED_FRAME_PARAM,
  WAITING_FRAME,
  WAITING_HOST_PARAM,
} from '#shared/shell/local-hosts.ts';
import type { Forward, RequestFacts } from '../../platform/host.ts';
import { uncopied } from '../../platform/serving/send-body.ts';
import { revisionOfBytes } from '../workspace/file-revision.ts';
import type { FrameCapabilities, FrameCapability } from './frame-capabilities.ts';
import type { LastingHosts } from './lasting-hosts.ts';
import { servedLocalHtml, servedLocalPieces } from './served-html.ts';

export const PREVIEW_PATH = '/api/v1/preview/';
const FILES_PATH = '/api/v1/files/';

export interface StoredPage {
  bytes: Uint8Array;
  /** Its scripts may be those of somebody who has sent it. */
  isOthers: boolean;
}

/** The workspace that the documents come from. */
export interface DocumentSource {
  /** It answers what the scripts of drawn blocks ask. */
  drawsBlocks?: boolean;
  /** The path of the page that this part of an address names, still encoded; null when it names anything else. */
  pageAt(encoded: string): string | null;
  /** The page as it is stored, or the answer to give instead. */
  readPage(path: string, request: Request): Promise<StoredPage | Response>;
  /**
   * Whether the page at this path is the one that its host was opened for, and not the next one of its name. Not there where hosts follow
   * their pages by themselves.
   */
  isStill?(capability: FrameCapability, path: string): Promise<boolean>;
  /** Everything else that a document asks for. */
  answer(request: Request, capability: FrameCapability): Promise<Response | Forward>;
}

export interface DocumentHosts {
  /**
   * The answer to a request of the app when it asks for a page to show in a frame; null for every other request.
   * With `capture=1` the page comes without a host of its own, and none of its scripts run. By a POST the app says
   * that the page of an open frame has moved to this address. Whoever reads a page's file can ask along where the frame will
   * be in which it is edited, which then needn't be sent on: `ask` answers for the file.
   */
  open(request: Request, about: RequestFacts, ask: () => Promise<Response>): Promise<Response | null>;
  /**
   * For a window that opens on a page: an address on the host on which that will be edited. A frame with it has the browser begin
   * its process while the page is still asked for. Null for any other place, and where the page is open already.
   */
  frameAhead(request: Request): Promise<string | null>;
  /** Answers a request to a document's host. */
  answer(request: Request, about: RequestFacts): Promise<Response | Forward>;
}

export function createDocumentHosts(options: {
  capabilities: FrameCapabilities;
  /** Without them, each opening has another host. */
  lasting?: LastingHosts;
  source: DocumentSource;
}): DocumentHosts {
  const { capabilities, lasting, source } = options;
  const { family } = capabilities;
  const { drawsBlocks } = source;
  /** A page that a document shows inside itself keeps its host, or one page could wear out another's capabilities. */
  const inside = new Map<string, string>();
  /** The lasting hosts on which a page is open, with what is called when it goes. A page that hangs stays here. */
  const taken = new Map<string, () => void>();
  /** Those where it has come by now. Whoever may only read a page asks for its host and never goes there. */
  const begun = new Set<string>();
  capabilities.watch({
    dropped(id) {
      leave(id);
      for (const [place, held] of inside) if (held === id || place.startsWith(id)) inside.delete(place);
    },
  });

  function sendOn(url: URL, capability: FrameCapability): Response {
    return new Response(null, {
      status: 302,
      headers: { Location: addressOn(url, capability), 'Cache-Control': 'no-store' },
    });
  }

  function addressOn(url: URL, { id }: FrameCapability): string {
    return `http://${documentHostName(family, id)}${url.port && `:${url.port}`}${url.pathname}${url.search}`;
  }

  /** Only the frame in which a page is edited comes back to its host: a preview of the page is somebody else there. */
  async function lastingFor(path: string, url: URL): Promise<FrameCapability | null> {
    if (!lasting || url.searchParams.get('mode') !== 'edit') return null;
    const last = await lasting.idFor(path);
    // The page may just be going, when its window loads anew.
    if (last && taken.has(last)) await Promise.race([gone(last), setTimeout(GOING_MS)]);
    const id = await lasting.idFor(path, (one) => taken.has(one));
    if (!id) return null;
    taken.set(id, () => {});
    globalThis.setTimeout(() => begun.has(id) || leave(id), COMES_WITHIN_MS).unref();
    return capabilities.mintLasting(path, id, url.origin);
  }

  function gone(id: string): Promise<void> {
    return new Promise((resolve) => taken.set(id, resolve));
  }

  function leave(id: string): void {
    taken.get(id)?.();
    taken.delete(id);
    begun.delete(id);
  }

  /** Hosts that wait have had no page yet, and each takes in one. */
  function waitingFor(path: string, url: URL): FrameCapability | null {
    const asked = url.searchParams.get(WAITING_HOST_PARAM);
    if (asked === null) return null;
    url.searchParams.delete(WAITING_HOST_PARAM);
    const capability = capabilities.forHost(asked);
    if (capability?.docRel !== NO_PAGE) return null;
    capabilities.keep(capability);
    capabilities.repoint(capability, path);
    return capability;
  }

  async function withFrame(file: URL, ask: () => Promise<Response>): Promise<Response | null> {
    const named = decodeURIComponent(file.pathname.slice(FILES_PATH.length));
    const frame = new URL(PREVIEW_PATH + named.split('/').map(encodeURIComponent).join('/'), file);
    frame.search = '?mode=edit';
    const path = pageOf(frame, source);
    const capability = path === null ? null : await lastingFor(path, frame);
    if (!capability) return null;
    const answer = await ask();
    if (answer.ok) answer.headers.set(FRAME_ADDRESS_HEADER, addressOn(frame, capability));
    return answer;
  }

  function follow(host: string, path: string, request: Request): Response {
    const capability = isOwnRequest(request) && capabilities.forHost(host);
    if (!capability) return refusal(404, 'This page is no longer open');
    capabilities.repoint(capability, path);
    lasting?.follow(capability.id, path);
    return new Response(null, { status: 204 });
  }

  /**
   * Whatever the page's scripts, and the pages inside it, have kept on a lasting host is gone when the app opens the page anew; only
   * the page itself may load again and find it. (Cookies they can share among all documents anyway.) And no other site can have
   * the page in a frame.
   */
  function beginOn({ id, lastsIn }: FrameCapability, request: Request): Record<string, string> {
    taken.set(id, () => {});
    begun.add(id);
    const policy = shownOnlyIn(lastsIn);
    if (request.headers.get('sec-fetch-site') === 'same-origin') return policy;
    for (const place of inside.keys()) if (place.startsWith(id)) inside.delete(place);
    return { ...policy, 'Clear-Site-Data': '"storage"' };
  }

  async function serve(path: string, mode: string, request: Request, headers = {}): Promise<Response> {
    const stored = await source.readPage(path, request);
    if (stored instanceof Response) return stored;
    const revision = mode === 'edit' ? revisionOfBytes(stored.bytes) : undefined;
    return new Response(uncopied(servedLocalPieces(stored.bytes, mode, { drawsBlocks, revision })), {
      headers: { ...PAGE_HEADERS, ...(stored.isOthers && HEARS_NOTHING), ...headers },
    });
  }

  return {
    async open(request, { destination }, ask) {
      const url = new URL(request.url);
      if (request.headers.get(FRAME_ADDRESS_HEADER) === 'edit' && url.pathname.startsWith(FILES_PATH))
        return withFrame(url, ask);
      if (url.pathname + url.search === WAITING_FRAME && FRAMES.has(destination))
        return sendOn(url, capabilities.mint(NO_PAGE));
      const path = pageOf(url, source);
      const moved = request.method === 'POST' && url.searchParams.get(MOVED_FRAME_PARAM);
      if (path !== null && moved) return follow(moved, path, request);
      if (path === null || !FRAMES.has(destination)) return null;
      if (url.searchParams.get('capture') === '1')
        return serve(path, 'capture', request, { 'Content-Security-Policy': drawnFor(url) });
      const known = waitingFor(path, url) ?? (await lastingFor(path, url));
      return sendOn(url, known ?? capabilities.mint(path));
    },

    async frameAhead(request) {
      const url = new URL(request.url);
      const named = /^\/app\/(.+)$/.exec(url.pathname)?.[1];
      try {
        const path = named ? source.pageAt(named) : null;
        const id = path === null ? null : await lasting?.idFor(path);
        if (!id || taken.has(id)) return null;
        return addressOn(new URL(WAITING_FRAME, url), capabilities.mintLasting(path!, id, url.origin));
      } catch {
        // The app says that there is no such page.
        return null;
      }
    },

    async answer(request, { host, destination }) {
      const capability = capabilities.forHost(host);
      if (!capability) return refusal(404, 'This page is no longer open');
      // A worker of the page's own would read every request of its frame, the runtime's with them.
      if (destination === 'serviceworker') return refusal(403, "This page can't do that");
      const opens = destination === 'document' || FRAMES.has(destination);
      // Any site can send a form to a frame of its own.
      const onlyOpens = opens && request.method === 'GET';
      if (!onlyOpens && !isOwnRequest(request)) return refusal(403, "This page can't do that");
      // Somebody may have learned a lasting name long ago.
      const isStrangers = request.headers.get('sec-fetch-site') === 'cross-site';
      if (capability.lastsIn && destination === 'document' && isStrangers)
        return refusal(403, "This page can't do that");
      const url = new URL(request.url);
      if (request.method === 'POST' && url.pathname + url.search === LEFT_HOST) {
        leave(capability.id);
        return new Response(null, { status: 204 });
      }
      // Its page is on the way, with the runtime.
      if (opens && url.pathname === PREVIEW_PATH && capability.lastsIn)
        return new Response('', { headers: { ...PAGE_HEADERS, ...shownOnlyIn(capability.lastsIn) } });
      if (capability.docRel === NO_PAGE && !url.pathname.startsWith('/static/'))
        return url.pathname === PREVIEW_PATH ? waitingPage() : refusal(404, 'There is no page here yet');
      const path = opens ? pageOf(url, source) : null;
      if (path === null) return keptRightly(await source.answer(request, capability), url);
      if (path === capability.docRel) {
        const headers = capability.lastsIn ? beginOn(capability, request) : {};
        const [answer, isStill = true] = await Promise.all([
          serve(path, url.searchParams.get('mode') ?? '', request, headers),
          source.isStill?.(capability, path),
        ]);
        if (isStill) return answer;
        // What is left of the other one, such as a small window, keeps the host.
        lasting?.follow(capability.id, `${path} ${capability.id}`);
        return sendOn(url, capabilities.mint(path));
      }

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

/** In milliseconds: so long may a page take to say that it goes. */
const GOING_MS = 150;
/** In milliseconds: a page that isn't on its host by then doesn't come. */
export const COMES_WITHIN_MS = 5000;

/** In place of a document's path, while its host waits. */
const NO_PAGE = '';

/**
 * The page runtime only looks on here: it is read and compiled, and does nothing. At the second reading of a script a browser also
 * writes down what it has compiled, which takes long: that one comes here, too, and not with the page.
 */
function waitingPage(): Response {
  return new Response(servedLocalHtml(GETS_READY, 'edit'), { headers: PAGE_HEADERS });
}

/**
 * It stays at one address: with Back, a browser would lead the frame to an earlier one, and lose its place in the window's history over
 * that. At last come the typeface of most pages, which would be laid out again when it comes, and what a sheet asks how numbers are
 * written.
 */
const GETS_READY = `<!doctype html><head></head><script>
  onload = () => {
    const [{ type }] = performance.getEntriesByType('navigation');
    if (type !== 'reload') return void setTimeout(() => location.reload(), 100);
    for (const style of ['normal', 'italic']) document.fonts.load(style + ' 12pt Inter');
    new Intl.NumberFormat('en').format(1.5);
  };
</script>`;

/** Besides the page itself, only the app has it in a frame. */
function shownOnlyIn(origin = ''): Record<string, string> {
  return { 'Content-Security-Policy': `frame-ancestors 'self' ${origin}` };
}

/** The policy of a page whose thumbnail is drawn. */
function drawnFor({ host, pathname }: URL): string {
  const places = picturedPlaces(pathname).map((place) => host + place);
  const pictures = ['data:', 'blob:', ...places].join(' ');
  // On the app's own host: what is in it sends nothing there.
  return `script-src 'none'; img-src ${pictures}; media-src ${pictures}; sandbox allow-same-origin`;
}

const FRAMES = new Set(['iframe', 'frame', 'embed', 'object']);

const PAGE_HEADERS = {
  'Content-Type': 'text/html; charset=utf-8',
  'Cache-Control': 'no-store',
  'X-Content-Type-Options': 'nosniff',
  // A process of its own, so that a busy page can't freeze the app.
  'Origin-Agent-Cluster': '?1',
};

/** Whoever has allowed the microphone has allowed it to the app and all pages in it. A recorder in such a page asks the app. */
const HEARS_NOTHING = { 'Permissions-Policy': 'microphone=()' };

/**
 * What comes with the program, a browser may keep for good: another build has other hosts. Of the workspace it keeps nothing, or a
 * page could read there what it showed once and may no longer see.
 */
function keptRightly(answer: Response | Forward, { pathname }: URL): Response | Forward {
  if ('forwardTo' in answer) return answer;
  const { status, statusText } = answer;
  const isOfProgram = pathname.startsWith('/static/') && (answer.ok || status === 304);
  const headers = new Headers(answer.headers);
  headers.set('Cache-Control', isOfProgram ? 'max-age=31536000, immutable' : 'no-store');
  return new Response(answer.body, { status, statusText, headers });
}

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
