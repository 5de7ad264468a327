// Serves the view of the workspace on this computer: the app on its app host, each opened document on a host of its
// own, and the HTTP API of both from the workspace folder. Nothing here reaches the network.
import { isHtmlName } from '#shared/files/drive-path.ts';
import {
  appOriginBesideDemo,
  isDemoHost,
  isDocumentHost,
  LOCAL_APP_HOST,
  localFamilyOf,
} from '#shared/shell/local-hosts.ts';
import { WINDOW_CHANNELS } from '#shared/shell/window-channels.ts';
import type { BridgeScript, DesktopHost } from '../../platform/host.ts';
import { errorAnswer, type LocalApiAnswer, notFound, type RequestingFrame } from '../local-api/answers.ts';
import { decoded } from '../local-api/api-call.ts';
import type { LocalApi } from '../local-api/local-api.ts';
import { mayRunOthers } from '../private-share/written-by-others.ts';
import type { InstalledAgent } from '../teammate-agent/install-agent.ts';
import { appPage, withFrameAhead } from './app-page.ts';
import { builtFileAnswer } from './built-file.ts';
import { demoPage } from './demo-page.ts';
import { createDocumentHosts, type DocumentHosts } from './document-hosts.ts';
import type { FrameCapabilities } from './frame-capabilities.ts';
import type { LastingHosts } from './lasting-hosts.ts';

export const BLANK_PATH = '/__lx/blank';
export const BLANK_PAGE = '<!doctype html><meta charset="utf-8"><title></title>\n';

/** An upload's 64 MB as base64, with room for its names. */
const MAX_BODY_BYTES = 96 * 1024 * 1024;

export interface LocalSessionOptions {
  api: LocalApi;
  capabilities: FrameCapabilities;
  lasting?: LastingHosts;
  /** The folder with the app's index page. */
  rendererDir: string;
  bridge: () => Promise<BridgeScript>;
  teammate?: Pick<InstalledAgent, 'answerFile'>;
}

export function localWorkspaceSession(host: DesktopHost, options: LocalSessionOptions): void {
  const { api, capabilities, lasting, rendererDir, bridge, teammate } = options;
  const { store } = api;
  const documents = createDocumentHosts({
    capabilities,
    lasting,
    source: {
      pageAt: (encoded) => (isHtmlName(encoded) ? store.relOf(decoded(encoded)) : null),
      readPage: (rel, request) =>
        Promise.all([store.readBytes(rel), mayRunOthers(store, rel)]).then(
          ([bytes, isOthers]) => ({ bytes, isOthers }),
          () => askApi(api, request),
        ),
      answer: (request, capability) => askApi(api, request, capability),
    },
  });

  host.serveHost(
    {
      is: (name) => name === LOCAL_APP_HOST,
      windowsOnly: true,
      partition: 'local',
      bridge,
      channels: WINDOW_CHANNELS.local,
    },
    (request, about) =>
      refusing(async () => {
        const { pathname } = new URL(request.url);
        if (pathname === BLANK_PATH) return page(BLANK_PAGE);
        const file = await teammate?.answerFile(request);
        if (file) return file;
        if (!/^\/(?:api\/v1|static)\//.test(pathname)) return appFile(api, rendererDir, request, documents);
        const ask = () => askApi(api, request);
        return (await documents.open(request, about, ask)) ?? ask();
      }),
  );
  host.serveHost(
    {
      is: (name) => isDocumentHost(name) && localFamilyOf(name) === 'lxlocal',
      windowsOnly: false,
      partition: 'local',
    },
    (request, about) => refusing(() => documents.answer(request, about)),
  );
  host.serveHost(
    {
      is: (name) => isDemoHost(name) && localFamilyOf(name) === 'lxlocal',
      windowsOnly: false,
      partition: 'local',
    },
    (request) =>
      refusing(() =>
        demoPage(request, appOriginBesideDemo(request.url), (path) =>
          path.startsWith('/static/')
            ? askApi(api, request)
            : builtFile(api, rendererDir, path.slice(1), (name) => request.headers.get(name)),
        ),
      ),
  );
}

/** The API has its files below "/static/" at the host's root too, as the service does. */
async function askApi(api: LocalApi, request: Request, capability?: RequestingFrame): Promise<Response> {
  const url = new URL(request.url);
  if (url.pathname.startsWith('/static/')) url.pathname = `/api/v1${url.pathname}`;
  if (!url.pathname.startsWith('/api/v1/')) return respond(notFound());
  const body = await bodyOf(request);
  if (body === 'too large') return respond(errorAnswer(413, 'This is too large to take in one piece'));
  return respond(await api.handle({ method: request.method, url, body, headers: request.headers, capability }));
}

async function bodyOf(request: Request): Promise<Uint8Array | null | 'too large'> {
  const pieces: Uint8Array[] = [];
  let size = 0;
  for await (const piece of request.body ?? []) {
    size += piece.length;
    if (size > MAX_BODY_BYTES) return 'too large';
    pieces.push(piece);
  }
  return size ? Buffer.concat(pieces) : null;
}

/** A file of the app. Any other address is a place inside the app, which its index page shows. */
async function appFile(
  api: LocalApi,
  rendererDir: string,
  request: Request,
  documents: DocumentHosts,
): Promise<Response> {
  const { pathname } = new URL(request.url);
  const path = decoded(pathname).slice(1);
  const isFile = /\.[a-z\d]+$/i.test(path) && !path.startsWith('app/');
  if (isFile) return builtFile(api, rendererDir, path, (name) => request.headers.get(name));
  return appPage(request, async () => {
    const page = await builtFile(api, rendererDir, 'index.html', () => null);
    return withFrameAhead(page, await documents.frameAhead(request));
  });
}

async function builtFile(
  api: LocalApi,
  rendererDir: string,
  wanted: string,
  header: (name: string) => string | null,
): Promise<Response> {
  if (/[\0\\]|(?:^|\/)\./.test(wanted)) return respond(notFound());
  if (api.build) return respond(await api.build.appFile(wanted));
  return respond((await builtFileAnswer(rendererDir, wanted, header)) ?? notFound());
}

function page(html: string): Response {
  return new Response(html, { headers: { 'Content-Type': 'text/html; charset=utf-8' } });
}

function respond(answer: LocalApiAnswer): Response {
  return new Response(answer.body, answer);
}

/** An address that names nothing in the workspace is refused as the API refuses it. */
async function refusing<T>(answer: () => Promise<T>): Promise<T | Response> {
  try {
    return await answer();
  } catch (error) {
    return respond(errorAnswer(400, error instanceof Error ? error.message : String(error)));
  }
}
