// Asks this computer's own model for the words of something new.
import { withJson } from '#shared/device-ai/routing/routed-fetch.ts';
import { aiFetch } from '../../core/ai/ai-fetch.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { readCowriteOutline, type StartOutline } from '../blank-create/cowriting.ts';
import type { PrivateMakeDeps, PrivateMakeRequest } from './extension.ts';

/** Fails when nobody can answer, and when the work was stopped. What comes is still to be read. */
export async function askDevice(
  path: string,
  body: object,
  { signal }: Pick<PrivateMakeDeps, 'signal'>,
): Promise<Record<string, unknown>> {
  const answer = await withJson(aiFetch).json(`${apiBase()}${path}`, body, { signal });
  signal?.throwIfAborted();
  return answer && typeof answer === 'object' ? (answer as Record<string, unknown>) : {};
}

/** What the sections or slides will be. Null when the model gave no plan, twice. */
export async function askOutline(
  kind: 'doc' | 'presentation',
  { request, title, lang }: PrivateMakeRequest,
  deps: PrivateMakeDeps,
): Promise<StartOutline | null> {
  const words = request.trim() || title;
  const body = { kind, request: words, language: lang || deps.locale };
  for (let tries = 0; tries < 2; tries++) {
    const outline = readCowriteOutline(await askDevice('/ai/doc-autocomplete/outline-start', body, deps));
    if (outline) return outline;
  }
  return null;
}
