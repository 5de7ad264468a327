// Joins the answers of pages to the local API. The code that reads them is loaded with the first request for one.
import { pageName } from '#shared/exports/export-name.ts';
import { json } from '../../local-api/answers.ts';
import { decoded } from '../../local-api/api-call.ts';
import type { ServiceRoute } from '../../local-api/local-api.ts';
import { pageFromLocalId } from '../../local-api/local-id.ts';
import type { LocalDatasets } from '../local-datasets.ts';
import type { LocalResponses, LocalResponsesOptions } from './local-responses.ts';

export interface ResponsesServiceOptions extends LocalResponsesOptions {
  datasets: LocalDatasets;
  /** The page that an id stands for, as a relative path; one of this computer's ids when left out. */
  pageOfId?: (id: string) => string | null;
}

export function responsesService({
  datasets,
  pageOfId = pageFromLocalId,
  ...options
}: ResponsesServiceOptions): ServiceRoute {
  let loading: Promise<LocalResponses> | undefined;
  return async ({ method, path, query }) => {
    const [, id, rest = ''] = /^\/pages\/([^/]+)\/responses(?:\/(.*))?$/.exec(path) ?? [];
    const page = id && pageOfId(decoded(id));
    if (!page) return null;
    loading ??= import('./local-responses.ts').then((loaded) => new loaded.LocalResponses(datasets, options));
    const request = { method, page, name: pageName(page), rest: decoded(rest), query };
    return (await loading).route(request, json);
  };
}
