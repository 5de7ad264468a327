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
  /** The service's ids of opened documents, by their paths. */
  const pageIds = new Map<string, Promise<string[]>>();
  const texts = new Map<string, Promise<string>>();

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

  /** As the service keeps it. What shows many pictures of another workspace asks for it again and again. */
  function storedText(page: string): Promise<string> {
    const known = texts.get(page);
    if (known) return known;
    const text = service
      .ask(`${API}/preview/${encodedPath(page)}`)
      .then((answer) => (answer.ok ? answer.text() : ''));
    texts.set(page, text);
    void text.finally(() => setTimeout(() => texts.delete(page), TEXT_KEPT_MS).unref()).catch(() => {});
    return text;
  }

  function placeOf(frame: FrameCapability): DocumentPlace {
    return {
      page: frame.docRel,
      pathOf: (named) =>
        typeof named === 'string' && isPlain(named) && !isHiddenFrom(frame, named) ? named : null,
      isFree,
      isOwnId: async (id) => (await idsOf(frame)).includes(id),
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

    async answer(request, capability): Promise<Response | Forward> {
      const url = new URL(request.url);
      if (url.pathname.startsWith('/static/')) return staticFile(request);
      if (!url.pathname.startsWith(`${API}/`)) return new Response(null, { status: 404 });
      url.pathname = addressOnDisk(url.pathname);
      const { method, headers } = request;
      const path = url.pathname.slice(API.length);
      const body = method === 'GET' || method === 'HEAD' ? undefined : await request.bytes();
      const ask = { method, path, query: url.searchParams, json: () => readJson(body) };
      // A window of its own stays open when it is deleted.
      const isGone = method === 'POST' && MAKES_FILES.test(path) && !(await readIds(capability.docRel)).length;
      if (isGone || (await documentMayAsk(placeOf(capability), ask)) !== 'open')
        return Response.json({ statusCode: 403, message: "This page can't do that" }, { status: 403 });
      if (NAMES_PAGE.test(path)) url.searchParams.set(ASKING_PAGE_PARAM, capability.docRel);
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

const MAKES_FILES = /^\/(?:files|media\/upload)(?:\/|$)/;
/** Answers, and files, also new ones. */
const NAMES_PAGE = /^\/(?:(?:ds|preview|media\/raw)\/|files(?:\/|$))/;

/** In milliseconds. Somebody may save the page meanwhile, with a picture more. */
const TEXT_KEPT_MS = 1000;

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
