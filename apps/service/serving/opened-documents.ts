// Serves each page that is opened in a plain browser from a host of its own, as the desktop program does: a page's scripts
// reach neither the app nor another document. What they may ask for goes on in the name of whoever has opened it.
import { isBlockRequest } from '#shared/page/drawn-blocks.ts';
import { isDocumentHost, MOVED_FRAME_PARAM, SERVICE_APP_HOST } from '#shared/shell/local-hosts.ts';
import { cloudDocuments } from '../../desktop/main/network/cloud-documents.ts';
import { createDocumentHosts, type DocumentHosts } from '../../desktop/main/served-pages/document-hosts.ts';
import { FrameCapabilities } from '../../desktop/main/served-pages/frame-capabilities.ts';
import { buildOf, LastingHosts } from '../../desktop/main/served-pages/lasting-hosts.ts';
import type { Session, Sessions } from '../accounts/sessions.ts';
import { API } from './answer-calls.ts';
import type { appFiles } from './app-files.ts';
import { refusal } from './refusal.ts';

type Answer = (request: Request) => Promise<Response>;

interface Opened {
  session: Session;
  capabilities: FrameCapabilities;
  hosts: DocumentHosts;
}

/** `ask` answers the service's own routes, `file` for what pages link; `runtime` is the path of the built page runtime. */
export function openedDocuments(
  sessions: Sessions,
  ask: Answer,
  file: ReturnType<typeof appFiles>,
  runtime: string,
) {
  /** By the session's id, and gone with it. */
  const opened = new Map<string, Opened>();
  sessions.onEnd((id) => opened.delete(id));

  const holderOf = (host: string) =>
    [...opened.values()].find(({ capabilities }) => capabilities.forHost(host));

  function openedIn(session: Session): Opened {
    const known = opened.get(session.id);
    if (known) return known;
    const own = new Headers({ authorization: `Bearer ${session.token}` });
    const service = {
      forward: (request: Request) => ({ forwardTo: onApp(request.url), headers: own }),
      ask: (path: string, init: RequestInit = {}) =>
        ask(new Request(onApp(path), { ...init, headers: joined(new Headers(init.headers), own) })),
    };
    const capabilities = new FrameCapabilities('lxservice');
    const source = cloudDocuments(service, file);
    const lasting = new LastingHosts({ holder: () => buildOf(runtime) });
    const made = { session, capabilities, hosts: createDocumentHosts({ capabilities, lasting, source }) };
    opened.set(session.id, made);
    return made;
  }

  /** For the documents' hosts, and for the app's when it opens a page; null for every other request. */
  const answer = async (request: Request): Promise<Response | null> => {
    const { hostname: host, searchParams } = new URL(request.url);
    const about = { host, destination: request.headers.get('sec-fetch-dest') ?? 'empty' };
    if (!isDocumentHost(host)) {
      const session = sessions.sessionOf(request.headers);
      if (!session) return null;
      // A guest who makes an account under an open page has another session from then on.
      const moved = holderOf(searchParams.get(MOVED_FRAME_PARAM) ?? '');
      const holder = moved?.session.person === session.person ? moved : openedIn(session);
      const answered = await holder.hosts.open(request, about, () => ask(request));
      return answered && sessions.showTo(session, request.headers, answered);
    }
    const holder = holderOf(host);
    const isTheirs =
      holder && (isForAll(request) || sessions.isShownTo(request.headers, holder.session.person));
    const found = isTheirs && (await holder.hosts.answer(request, about));
    if (!found) return refusal(404, 'This page is no longer open');
    if (!('forwardTo' in found)) return found;
    const headers = joined(new Headers(request.headers), found.headers);
    const sent = await ask(new Request(found.forwardTo, { method: request.method, headers }));
    // The page comes back to this host.
    sent.headers.set('cache-control', 'no-store');
    return sent;
  };
  /** The app's page, or one of its files. */
  const app = async (request: Request): Promise<Response> => {
    const session = sessions.sessionOf(request.headers);
    if (!session) return file(request);
    const page = await file(request, (place) => openedIn(session).hosts.frameAhead(place));
    return sessions.showTo(session, request.headers, page);
  };
  return { answer, app };
}

/** What everybody gets alike: scripts ask for it without cookies. */
function isForAll({ method, url }: Request): boolean {
  const { pathname } = new URL(url);
  if (pathname.startsWith('/static/')) return true;
  return pathname.startsWith(API) && isBlockRequest(method, pathname.slice(API.length));
}

/** The same path and query at the app's own host. */
function onApp(address: string): string {
  const { pathname, search } = new URL(address, `http://${SERVICE_APP_HOST}`);
  return `http://${SERVICE_APP_HOST}${pathname}${search}`;
}

function joined(headers: Headers, over?: Headers): Headers {
  headers.delete('cookie');
  for (const [name, value] of over ?? []) headers.set(name, value);
  return headers;
}
