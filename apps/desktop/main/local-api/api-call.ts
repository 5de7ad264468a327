// A request as the routes see it, and the tables by which it finds its route.
import type { NamesIn } from '#shared/service/routes.ts';
import { type LocalApiAnswer, type LocalApiRequest, LocalHttpError, type RequestingFrame } from './answers.ts';
import { jsonOf } from './body-json.ts';

export interface ApiCall {
  /** In upper case. */
  method: string;
  /** Below "/api/v1", still encoded. */
  path: string;
  query: URLSearchParams;
  body: Uint8Array | null;
  header(name: string): string | null;
  fromDevice: boolean;
  frame: RequestingFrame | null;
  /** The JSON object in the body; an empty one when there is none or it is something else. */
  json(): Record<string, unknown>;
}

/**
 * Answers by "METHOD /path", or by "METHOD /path/*" for all that lies below; `rest` is then what the star stands
 * for, decoded. An answer of null leaves the request to others.
 */
export type RouteTable = Record<string, (call: ApiCall, rest: string) => Promise<LocalApiAnswer | null>>;

/** The table for a list of routes of `shared/service`: each says what the list does, or refuses. */
export type TableFor<List> = {
  [Route in keyof List]: (
    call: ApiCall,
    rest: string,
  ) => Promise<LocalApiAnswer<List[Route] extends { answer: infer Answer } ? Answer : unknown> | null>;
};

/** The same for a list whose paths name things: "/uploads/:upload/chunk". Each says what it does for those, decoded. */
export type NamedTableFor<List> = {
  [Route in keyof List]: (
    call: ApiCall,
    names: Record<NamesIn<Route>, string>,
  ) => Promise<LocalApiAnswer<List[Route] extends { answer: infer Answer } ? Answer : unknown> | null>;
};

export function byNames<List extends object>(table: NamedTableFor<List>): RouteTable {
  const routes = Object.entries<NamedRoute>(table as never).map(([key, answer]) => {
    const pattern = key.replace(/:(\w+)/g, '(?<$1>[^/]+)');
    return { place: key.replace(/:.*/, '*'), pattern: new RegExp(`^${pattern}$`), answer };
  });
  return Object.fromEntries(
    Map.groupBy(routes, ({ place }) => place)
      .entries()
      .map(([place, here]) => [
        place,
        async (call: ApiCall) => {
          for (const { pattern, answer } of here) {
            const match = pattern.exec(`${call.method} ${call.path}`);
            const names = Object.entries(match?.groups ?? {}).map(([name, said]) => [name, decoded(said)]);
            if (match) return answer(call, Object.fromEntries(names));
          }
          return null;
        },
      ]),
  );
}

type NamedRoute = (call: ApiCall, names: Record<string, string>) => Promise<LocalApiAnswer | null>;

/** A page may write "images//left.png": on a disk, that is "images/left.png". */
export function addressOnDisk(pathname: string): string {
  return pathname.startsWith('/api/v1/preview/') ? pathname.replace(/\/{2,}/g, '/') : pathname;
}

export function readCall(request: LocalApiRequest): ApiCall {
  const body = request.body?.length ? request.body : null;
  return {
    method: request.method.toUpperCase(),
    path: addressOnDisk(request.url.pathname).replace(/^\/api\/v1(?=\/|$)/, ''),
    query: request.url.searchParams,
    body,
    header: (name) => request.headers?.get(name) ?? null,
    fromDevice: request.origin === 'device',
    frame: request.capability ?? null,
    json: () => objectIn(body),
  };
}

export async function answerFrom(table: RouteTable, call: ApiCall): Promise<LocalApiAnswer | null> {
  const exact = table[`${call.method} ${call.path}`];
  if (exact) return exact(call, '');
  const segments = call.path.split('/', MOST_FIXED_SEGMENTS + 1);
  for (; segments.length > 1; segments.pop()) {
    const above = segments.join('/');
    const route = call.path.length > above.length && table[`${call.method} ${above}/*`];
    if (route) return route(call, decoded(call.path.slice(above.length + 1)));
  }
  return null;
}

/** Nothing can be at an address that doesn't decode. */
export function decoded(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    throw new LocalHttpError(404, 'Not Found');
  }
}

/** Segments that a table's entries may name before their star. */
const MOST_FIXED_SEGMENTS = 4;

function objectIn(body: Uint8Array | null): Record<string, unknown> {
  if (!body) return {};
  let value: unknown;
  try {
    value = jsonOf(body);
  } catch (error) {
    if (error instanceof LocalHttpError) throw error;
    throw new LocalHttpError(400, 'The request is not readable');
  }
  return value && typeof value === 'object' && !Array.isArray(value) ? (value as Record<string, unknown>) : {};
}
