// Asks the service a route of the teammate's list by its name:
//
//   const ask = teammateAsker(api);
//   const { ask: sent } = await ask('GET /teammate/asks/:ask', { ask: id }, { query: { box: 'sent' } });
import { addressOfRoute, type NamesIn } from '../service/routes.ts';
import type { TeammateRoutes } from './routes.ts';

type Given<Route extends keyof TeammateRoutes> = Omit<TeammateRoutes[Route], 'answer'>;

export type AskTeammate = <Route extends keyof TeammateRoutes>(
  route: Route,
  parameters: Readonly<Record<NamesIn<Route>, string>>,
  ...[given]: Record<string, never> extends Given<Route> ? [Given<Route>?] : [Given<Route>]
) => Promise<TeammateRoutes[Route]['answer']>;

/** `api` puts a question below "/api/v1"; this fails as it does. */
export function teammateAsker(
  api: (method: string, path: string, body?: unknown) => Promise<unknown>,
): AskTeammate {
  return async (route, parameters, ...[given]) => {
    const { body, query } = Object(given) as { body?: object; query?: object };
    const { method, path } = addressOfRoute(route, parameters, query);
    return (await api(method, path, body)) as never;
  };
}
