// Gives a page that is drawn out of sight its files, with the rights of an open document.
import { parentRel } from '#shared/files/local-key.ts';
import { fileSrcUrl } from '#shared/files/media-address.ts';
import { LOCAL_APP_HOST } from '#shared/shell/local-hosts.ts';
import type { LocalStore } from '../workspace/local-store.ts';
import type { LocalApiAnswer, LocalApiRequest } from './answers.ts';

export type AskApi = (request: LocalApiRequest) => Promise<LocalApiAnswer>;

/** Where the page stands, so that its relative addresses lead to its neighbours. */
export function documentAddress(store: LocalStore, rel: string): string {
  return `http://${LOCAL_APP_HOST}${fileSrcUrl(store.keyOf(rel))}`;
}

/** Answers what the page at `rel` asks for; null refuses. */
export function documentFiles(rel: string, ask: AskApi): (url: string) => Promise<Response | null> {
  const capability = { id: 'hidden', docRel: rel, folderRel: parentRel(rel) };
  return async (address) => {
    const url = new URL(address);
    if (url.hostname !== LOCAL_APP_HOST || !/^\/(?:api\/v1|static)\//.test(url.pathname)) return null;
    if (url.pathname.startsWith('/static/')) url.pathname = `/api/v1${url.pathname}`;
    const given = await ask({ method: 'GET', url, capability });
    return new Response(given.body, given);
  };
}
