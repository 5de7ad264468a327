// The way to every route of the service: the list of routes knows what each takes and answers.
//
//   const members = await ask('GET /workspaces/:workspace/members', { workspace });
//   await ask('POST /workspaces/:workspace/invites', { workspace }, { body: { email, role } });
import { addressOfRoute, type NamesIn, type ServiceRoutes } from '#shared/service/routes.ts';
import { type ApiOptions, apiFetch } from './api-client.ts';

export type AnswerOf<Route extends keyof ServiceRoutes> = ServiceRoutes[Route]['answer'];

type Given<Route extends keyof ServiceRoutes> = ApiOptions &
  Omit<ServiceRoutes[Route], 'answer'> &
  (ServiceRoutes[Route] extends { body: object } ? unknown : { body?: undefined });

type NeedsMore<Route extends keyof ServiceRoutes> =
  Record<string, never> extends Omit<ServiceRoutes[Route], 'answer'> ? false : true;

/** Fails as `apiFetch` does, with an `ApiError`. */
export function ask<Route extends keyof ServiceRoutes>(
  route: Route,
  parameters: Readonly<Record<NamesIn<Route>, string>>,
  ...[given]: NeedsMore<Route> extends true ? [Given<Route>] : [Given<Route>?]
): Promise<AnswerOf<Route>> {
  const { body, query, ...options }: ApiOptions & { body?: object; query?: object } = given ?? {};
  const { method, path } = addressOfRoute(route, parameters, query);
  return apiFetch<AnswerOf<Route>>(method, path, body, options);
}
