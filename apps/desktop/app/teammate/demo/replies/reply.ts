// Finds who answers a question to the service in the demo, where there is none.
import type { NamesIn, ServiceRoutes } from '#shared/service/routes.ts';

/**
 * What a reply is given, typed by its route: `names` has a key for each parameter in the path, and
 * `body` is undefined where the route declares none.
 */
export interface Question<Route extends keyof ServiceRoutes> {
  names: Readonly<Record<NamesIn<Route>, string>>;
  body: ServiceRoutes[Route] extends { body: infer Body } ? Body : undefined;
  query: URLSearchParams;
}

/** What refuses fails with a `mockRefusal`. */
export type Replies = {
  [Route in keyof ServiceRoutes]?: (question: Question<Route>) => ServiceRoutes[Route]['answer'];
};

/**
 * Object.entries loses the tie between a route and its reply, so all of them are called through
 * this wider shape.
 */
type AnyReply = (question: { names: Record<string, string>; body: unknown; query: URLSearchParams }) => unknown;

/** Answers as the service does, and knows nothing of whatever isn't in the list. */
export function replying(replies: Replies & Readonly<Record<string, unknown>>) {
  // The patterns are compiled once, in the order of the list; the first that fits answers, so a
  // narrower route must stand before a wider one.
  const routes = Object.entries(replies).map(([route, reply]) => {
    const [method, pattern] = route.split(' ') as [string, string];
    // The names stand in the order of the capture groups below: "/teams/:team/people" gives
    // ["team"] and ^/teams/([^/]+)/people$, so `found[1]` is the team.
    const names = pattern.match(/(?<=:)\w+/g) ?? [];
    const path = new RegExp(`^${pattern.replace(/:\w+/g, '([^/]+)')}$`);
    return { method, path, names, reply: reply as AnyReply };
  });
  return async (method: string, address: string, body?: unknown): Promise<Response> => {
    const { pathname, searchParams: query } = new URL(address, 'http://demo');
    const path = pathname.replace(/^\/api\/v1/, '');
    for (const route of routes) {
      const found = route.method === method.toUpperCase() && route.path.exec(path);
      if (!found) continue;
      // Decoded only after the match, so that an encoded slash stays inside its parameter.
      const names = Object.fromEntries(
        route.names.map((name, at) => [name, decodeURIComponent(found[at + 1]!)]),
      );
      // The reply gets its own copy of the body, so what it keeps in the world isn't shared with
      // the caller.
      return answerOf(() => route.reply({ names, body: structuredClone(body), query }));
    }
    return refusalOf(404, 'Not Found');
  };
}

function answerOf(reply: () => unknown): Response {
  try {
    // JSON has no undefined, so a reply that returns nothing answers null.
    return Response.json(reply() ?? null);
  } catch (error) {
    const { status = 500, code, message } = error as Error & { status?: number; code?: string };
    return refusalOf(status, message, code);
  }
}

function refusalOf(statusCode: number, message: string, error?: string): Response {
  return Response.json({ statusCode, message, ...(error && { error }) }, { status: statusCode });
}
