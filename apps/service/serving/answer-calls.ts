// Answers the requests below "/api/v1" from the tables of all areas.
import { LocalHttpError } from '../../desktop/main/local-api/answers.ts';
import { asSeen } from '../sharing/seen-store.ts';
import { isReading, sightOf } from '../sharing/sight.ts';
import type { Call, Routes, World } from './area.ts';
import { routeFinder } from './find-route.ts';
import { jsonIn } from './json-in.ts';
import { refusal } from './refusal.ts';

export const API = '/api/v1';
/** The computer registers, and hears why it opens nothing. Whoever sits at it can sign in anew, or out. */
const OPEN_WHEN_SHUT = /^\/(?:teammate\/devices$|auth\/)/;

export function answerCalls({ sessions, workspaces }: World, tables: readonly Routes[]) {
  const find = routeFinder(tables);
  return async (request: Request): Promise<Response> => {
    const { pathname, searchParams } = new URL(request.url);
    const found = find(request.method, pathname.slice(API.length));
    if (!found) return refusal(404, 'Not Found');
    const isOpen = request.method === 'POST' && OPEN_WHEN_SHUT.test(pathname.slice(API.length));
    if (!isOpen && sessions.isShut(request.headers))
      return refusal(403, 'This computer was signed out', 'DeviceUnknown');
    let body: Promise<Record<string, unknown>> | undefined;
    const person = sessions.whoAsks(request.headers);
    const call: Call = {
      request,
      workspaces,
      query: searchParams,
      person,
      param: (name) => decodeURIComponent(found.params[name]!),
      json: () => (body ??= objectIn(request)),
    };
    const run = () => Promise.resolve(call).then(found.route.answer).catch(refusedFor);
    const answer = await (person ? asSeen(sightOf(person.id, workspaces, isReading(request)), run) : run());
    if (answer instanceof Response) return answer;
    return answer === undefined ? new Response(null, { status: 204 }) : Response.json(answer);
  };
}

/** Nothing can be at an address that doesn't decode, and what is closed to somebody isn't there for them. */
export function refusedFor(error: unknown): Response {
  const status = error instanceof LocalHttpError ? error.status : null;
  if (status === 404 || error instanceof URIError) return refusal(404, 'Not Found');
  if (status === 413) return refusal(413, (error as LocalHttpError).message);
  throw error;
}

async function objectIn(request: Request): Promise<Record<string, unknown>> {
  const body = await jsonIn(request);
  return body && typeof body === 'object' && !Array.isArray(body) ? (body as Record<string, unknown>) : {};
}
