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

/** Answers what a page asks for, or the part of it that `range` names; null refuses. */
export type HiddenPageFiles = (url: string, range?: string) => Promise<Response | null>;

/** For the page at `rel`. */
export function documentFiles(rel: string, ask: AskApi): HiddenPageFiles {
  const capability = { id: 'hidden', docRel: rel, folderRel: parentRel(rel) };
  return async (address, range) => {
    const url = new URL(address);
    if (url.hostname !== LOCAL_APP_HOST || !/^\/(?:api\/v1|static)\//.test(url.pathname)) return null;
    if (url.pathname.startsWith('/static/')) url.pathname = `/api/v1${url.pathname}`;
    const headers = new Headers(range ? { range } : {});
    const given = await ask({ method: 'GET', url, capability, headers });
    return new Response(given.body, given);
  };
}
