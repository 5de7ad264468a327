// The way to the routes of a scope's answers. All of them lie below its `base`, such as "/pages/ID/responses".
import type { ResponsesRoutes } from '#shared/responses/routes.ts';
import { addressOfRoute, type NamesIn } from '#shared/service/routes.ts';
import { type ApiOptions, apiFetch } from '../../core/service/api-client.ts';

export type AnswersGiven<Route extends keyof ResponsesRoutes> = ApiOptions &
  Omit<ResponsesRoutes[Route], 'answer'> & {
    /** As it stands in the address. */
    query?: string;
  };

/** Fails as `apiFetch` does, with an `ApiError`. */
export function askAnswers<Route extends keyof ResponsesRoutes>(
  base: string,
  route: Route,
  parameters: Readonly<Record<NamesIn<Route>, string>>,
  given: AnswersGiven<Route>,
): Promise<ResponsesRoutes[Route]['answer']> {
  const { body, query, ...options }: ApiOptions & { body?: object; query?: string } = given;
  const { method, path } = addressOfRoute(route, parameters);
  const address = (base + path).replace(/\/$/, '');
  return apiFetch(method, query ? `${address}?${query}` : address, body, options);
}
