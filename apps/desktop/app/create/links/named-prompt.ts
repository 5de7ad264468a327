// Requests that a link only names: the service knows their words, in the language of the link or of the person.
import { MAX_PROMPT_CHARS, PROMPT_SLUG } from '#shared/service/prompt-links.ts';
import { cutWhole } from '#shared/text/cut-whole.ts';
import { arrivalQuery } from '../../core/address/arrival-address.ts';
import { sessionHeaders } from '../../core/analytics/visit.ts';
import { deviceStorage } from '../../core/host/device-storage.ts';
import { createLogger } from '../../core/log/logger.ts';
import { apiBase } from '../../core/service/api-address.ts';

export const RESOLVE_WITHIN_MS = 4000;
const LOCALE_KEY = 'veskarune_locale';

const log = createLogger('prompt-id');

export function isPromptSlug(slug: string): boolean {
  return PROMPT_SLUG.test(slug);
}

/** Never fails. The service counts each look as one use of the link. */
export async function resolvePromptId(id: string, signal?: AbortSignal): Promise<string | null> {
  const slug = id.trim().toLowerCase();
  if (!isPromptSlug(slug)) return null;
  const late = AbortSignal.timeout(RESOLVE_WITHIN_MS);
  const ends = signal ? AbortSignal.any([signal, late]) : late;
  const locale = localeForPromptId();
  const query = locale ? `?locale=${encodeURIComponent(locale)}` : '';
  try {
    const answer = await fetch(`${apiBase()}/prompt-links/${encodeURIComponent(slug)}${query}`, {
      headers: { Accept: 'application/json', ...sessionHeaders() },
      signal: ends,
    });
    const { prompt } = (answer.ok ? await answer.json() : {}) as { prompt?: unknown };
    return typeof prompt === 'string' && prompt.trim() ? cutWhole(prompt.trim(), MAX_PROMPT_CHARS) : null;
  } catch (error) {
    if (!ends.aborted) log.warn('[prompt-id] could not resolve named prompt', slug, error);
    return null;
  }
}

export function localeForPromptId(): string | null {
  try {
    // The app's own address has changed by now.
    const query = new URLSearchParams(arrivalQuery());
    const asked = query.get('lang')?.trim() || query.get('hl')?.trim();
    const cookie = new RegExp(`(?:^|;\\s*)${LOCALE_KEY}=([^;]*)`).exec(document.cookie)?.[1];
    return asked || deviceStorage()?.getItem(LOCALE_KEY) || (cookie && decodeURIComponent(cookie)) || null;
  } catch {
    return null;
  }
}
