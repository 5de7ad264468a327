// Asks this computer's own model for the words of something new.
import { withJson } from '#shared/device-ai/routing/routed-fetch.ts';
import { detectTextLanguage } from '#shared/text/text-language.ts';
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

/** The language in which it is to be written: that of the request, where that can be told, or else the person's own. */
export function languageFor({ request, lang }: PrivateMakeRequest, { locale }: PrivateMakeDeps): string {
  return lang || detectTextLanguage(request) || locale;
}

/** The person's wish, with what was read for it. */
export function wishOf({ request, title, material }: PrivateMakeRequest): string {
  return [request.trim() || title, material].filter(Boolean).join('\n\n');
}

/** What the sections or slides will be. Null when the model gave no plan, twice. */
export async function askOutline(
  kind: 'doc' | 'presentation',
  asked: PrivateMakeRequest,
  deps: PrivateMakeDeps,
): Promise<StartOutline | null> {
  const body = { kind, request: wishOf(asked), language: languageFor(asked, deps) };
  for (let tries = 0; tries < 2; tries++) {
    const outline = readCowriteOutline(await askDevice('/ai/doc-autocomplete/outline-start', body, deps));
    if (outline) return outline;
  }
  return null;
}
