// Joins the answers of pages to the local API. The code that reads them is loaded with the first request for one.
import { pageName } from '#shared/exports/export-name.ts';
import { json } from '../../local-api/answers.ts';
import { decoded } from '../../local-api/api-call.ts';
import type { ServiceRoute } from '../../local-api/local-api.ts';
import { pageFromLocalId } from '../../local-api/local-id.ts';
import { whenFollowed } from '../../local-api/when-followed.ts';
import type { LocalStore } from '../../workspace/local-store.ts';
import type { LocalDatasets } from '../local-datasets.ts';
import type { LocalResponses, LocalResponsesOptions, ResponsesRequest } from './local-responses.ts';

/** What the answers are asked of: a page, or a folder or workspace with its pages. */
export type AskedPlace = Pick<ResponsesRequest, 'page' | 'name' | 'pages' | 'scope'>;
export type AskedKind = 'pages' | 'folders' | 'workspaces';

export interface ResponsesServiceOptions extends LocalResponsesOptions {
  datasets: LocalDatasets;
  /** What an id stands for, null for none. */
  placeOf: (kind: AskedKind, id: string) => AskedPlace | null | Promise<AskedPlace | null>;
}

export function responsesService({ datasets, placeOf, ...options }: ResponsesServiceOptions): ServiceRoute {
  let loading: Promise<LocalResponses> | undefined;
  return async ({ method, path, query }) => {
    const [, kind, id, rest = ''] =
      /^\/(pages|folders|workspaces)\/([^/]+)\/responses(?:\/(.*))?$/.exec(path) ?? [];
    const place = id && (await placeOf(kind as AskedKind, decoded(id)));
    if (!place) return null;
    loading ??= import('./local-responses.ts').then((loaded) => new loaded.LocalResponses(datasets, options));
    return (await loading).route({ ...place, method, rest: decoded(rest), query }, json);
  };
}

/** The ids are those of this computer's pages. */
export function localPages(store: LocalStore): ResponsesServiceOptions['placeOf'] {
  return async (kind, id) => {
    const named = kind === 'pages' && pageFromLocalId(id);
    if (!named) return null;
    const page = await whenFollowed(store, named);
    return { page, name: pageName(page) };
  };
}
