// Documents of a service's workspaces. Their scripts are strangers, and what goes on from here carries the person's credential: a
// document asks only for what belongs to it.
import { ASKING_PAGE_PARAM } from '#shared/documents/form-routes.ts';
import { isHtmlName, isInside } from '#shared/files/drive-path.ts';
import { WRITTEN_BY_OTHERS_HEADER } from '#shared/service/files.ts';
import type { Forward } from '../../platform/host.ts';
import { addressOnDisk } from '../local-api/api-call.ts';
import { type DocumentPlace, documentMayAsk } from '../local-api/document-asks.ts';
import type { DocumentSource } from '../served-pages/document-hosts.ts';
import type { FrameCapability } from '../served-pages/frame-capabilities.ts';
import type { ServiceForwarder } from './service-forwarder.ts';

const API = '/api/v1';

export function cloudDocuments(
  service: ServiceForwarder,
  staticFile: (request: Request) => Promise<Response>,
): DocumentSource {
  /** What the service calls the pages on their hosts. Its lasting id leads to a page wherever that is by now, and to no other one of its name. */
  const pages = new WeakMap<FrameCapability, Promise<Sent | null>>();
  const places = new Map<string, Promise<string | null>>();
  const texts = new Map<string, Promise<string>>();

  function pageOf(frame: FrameCapability): Promise<Sent | null> {
    const known = pages.get(frame);
    if (known) return known;
    const page = pageAt(frame.docRel);
    pages.set(frame, page);
    const forget = () => pages.get(frame) === page && pages.delete(frame);
    page.then((found) => found ?? forget(), forget);
    return page;
  }

  const pageAt = (path: string) => read(`${API}/pages/resolve?filePath=${encodeURIComponent(path)}`);

  /** Where the page of a host is by now; null once it is gone. It may have a window of its own that stays open. */
  async function placeNow(frame: FrameCapability): Promise<string | null> {
    const page = await pageOf(frame);
    return page && keptFor(places, String(page.lastingId ?? frame.docRel), () => placeOfPage(page, frame));
  }

  /** A service may have no ids that last: then it is whatever has the page's name. */
  async function placeOfPage({ lastingId }: Sent, { docRel }: FrameCapability): Promise<string | null> {
    if (lastingId === undefined) return (await pageAt(docRel)) && docRel;
    const page = await read(`${API}/pages/${encodeURIComponent(String(lastingId))}`);
    return typeof page?.filePath === 'string' ? page.filePath : null;
  }

  /** Nobody's words are lost: the file is missing or still empty. */
  async function isFree(path: string): Promise<boolean> {
    const there = await service.ask(`${API}/files/${encodedPath(path)}`);
    // Who may not read there replaces nothing either: the service sees to that. They may still put a new picture into a page.
    return [403, 404].includes(there.status) || (there.ok && (await jsonOf(there)).content === '');
  }

  async function read(path: string): Promise<Sent | null> {
    const answer = await service.ask(path);
    return answer.ok ? jsonOf(answer) : null;
  }

  /** As the service keeps it. */
  function storedText(page: string): Promise<string> {
    return keptFor(texts, page, async () => {
      const answer = await service.ask(`${API}/preview/${encodedPath(page)}`);
      return answer.ok ? answer.text() : '';
    });
  }

  function placeOf(frame: FrameCapability): DocumentPlace {
    return {
      page: frame.docRel,
      pathOf: (named) =>
        typeof named === 'string' && isPlain(named) && !isHiddenFrom(frame, named) ? named : null,
      isFree,
      async isOwnId(id) {
        const page = await pageOf(frame);
        return id === String(page?.id) || id === String(page?.publicId);
      },
      stored: () => storedText(frame.docRel),
      // The service knows whose form or picture it is, and who writes in the page: it is told which one asks.
      mayShow: async () => true,
      mayReadAnswers: async () => true,
    };
  }

  return {
    drawsBlocks: true,
    pageAt: (encoded) => (isHtmlName(encoded) ? pathIn(encoded) : null),

    async readPage(path, request) {
      const answer = await service.ask(`${API}/preview/${encodedPath(path)}${new URL(request.url).search}`);
      if (!answer.ok) return answer;
      return { bytes: await answer.bytes(), isOthers: answer.headers.has(WRITTEN_BY_OTHERS_HEADER) };
    },

    async isStill(frame, path) {
      const known = pages.get(frame);
      const page = await known;
      if (page) return (await placeOfPage(page, frame)) === path;
      pageOf(frame).catch(() => {});
      return true;
    },

    async answer(request, capability): Promise<Response | Forward> {
      const url = new URL(request.url);
      if (url.pathname.startsWith('/static/')) return staticFile(request);
      if (!url.pathname.startsWith(`${API}/`)) return new Response(null, { status: 404 });
      url.pathname = addressOnDisk(url.pathname);
      const { method, headers } = request;
      const path = url.pathname.slice(API.length);
      const body = method === 'GET' || method === 'HEAD' ? undefined : await request.bytes();
      const ask = { method, path, query: url.searchParams, json: () => readJson(body) };
      const page = await placeNow(capability);
      if (page === null || (await documentMayAsk(placeOf(capability), ask)) !== 'open')
        return Response.json({ statusCode: 403, message: "This page can't do that" }, { status: 403 });
      if (NAMES_PAGE.test(path)) url.searchParams.set(ASKING_PAGE_PARAM, page);
      if (!body) return service.forward(new Request(url, request));
      const type = headers.get('content-type');
      return service.ask(url.pathname + url.search, {
        method,
        body,
        headers: type ? { 'content-type': type } : {},
      });
    },
  };
}

/** Answers, and files, also new ones, and lists of these. */
const NAMES_PAGE = /^\/(?:(?:ds|preview|media\/raw)\/|media\/list$|files(?:\/|$))/;

/** In milliseconds. Somebody may save the page meanwhile, with a picture more, or delete it. */
const KEPT_MS = 1000;

/** A page with hundreds of pictures asks for the same again and again. */
function keptFor<Value>(
  known: Map<string, Promise<Value>>,
  key: string,
  read: () => Promise<Value>,
): Promise<Value> {
  const value = known.get(key) ?? read();
  if (known.has(key)) return value;
  known.set(key, value);
  value.finally(() => setTimeout(() => known.delete(key), KEPT_MS).unref()).catch(() => {});
  return value;
}

type Sent = Record<string, unknown>;

/** The path that a part of an address names; null when it could mean another one to the service. */
function pathIn(encoded: string): string | null {
  try {
    const path = decodeURIComponent(encoded);
    return isPlain(path) ? path : null;
  } catch {
    return null;
  }
}

function isPlain(path: string): boolean {
  return !/[\\\0]|(?:^|\/)\.{0,2}(?:\/|$)/.test(path);
}

/** What a chat has made lies in a hidden folder, with its pictures. Pages from elsewhere know nothing of it. */
function isHiddenFrom({ folderRel }: FrameCapability, path: string): boolean {
  return /(?:^|\/)\./.test(path) && !isInside(path, folderRel);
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
