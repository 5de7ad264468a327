// The way to every route of the service: the list of routes knows what each takes and answers.
//
//   const members = await ask('GET /workspaces/:workspace/members', { workspace });
//   await ask('POST /workspaces/:workspace/invites', { workspace }, { body: { email, role } });
import { addressOfRoute, type NamesIn, type ServiceRoutes } from '#shared/service/routes.ts';
import { apiBase } from './api-address.ts';
import { type ApiOptions, apiFetch, credentialHeaders } from './api-client.ts';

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

type GivenRaw<Route extends keyof ServiceRoutes> = Omit<RequestInit, 'method' | 'body'> &
  Omit<ServiceRoutes[Route], 'answer'>;

export interface RouteResponse<Answer> extends Response {
  json(): Promise<Answer>;
}

/**
 * The same question for whoever reads the status or the stream of its answer: asked once, and any status is an answer. Headers
 * that are given stand in place of the credential.
 */
export function fetchRoute<Route extends keyof ServiceRoutes>(
  route: Route,
  parameters: Readonly<Record<NamesIn<Route>, string>>,
  ...given: NeedsMore<Route> extends true ? [GivenRaw<Route>] : [GivenRaw<Route>?]
): Promise<RouteResponse<AnswerOf<Route>>> {
  return fetch(...requestFor(route, parameters, ...given));
}

/** What `fetchRoute` fetches, for those that have a way of their own to do it. */
export function requestFor<Route extends keyof ServiceRoutes>(
  route: Route,
  parameters: Readonly<Record<NamesIn<Route>, string>>,
  ...[given]: NeedsMore<Route> extends true ? [GivenRaw<Route>] : [GivenRaw<Route>?]
): [address: string, options: RequestInit] {
  const { body, query, headers, ...options }: RequestInit & { body?: object; query?: object } = given ?? {};
  const { method, path } = addressOfRoute(route, parameters, query);
  const all = new Headers(headers ?? credentialHeaders());
  if (body) all.set('Content-Type', 'application/json');
  return [
    apiBase() + path,
    { method, credentials: 'include', ...options, headers: all, ...(body && { body: JSON.stringify(body) }) },
  ];
}
