// The catalogue of ready-made pages, in the person's language where there is one.
import type { Template } from '#shared/service/designs.ts';
import { isElectron, isLocalContext } from '../../core/host/host.ts';
import { createLogger } from '../../core/log/logger.ts';
import { pause } from '../../core/pause.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { getAuthToken } from '../../core/session/auth-token.ts';
import { translateStandalone } from '../../core/words/translate.ts';

const TOKEN_TRIES = 25;
const TOKEN_WAIT_MS = 200;
const log = createLogger('template-gallery');

/** Never fails: what can't be had is an empty catalogue. Null when the signal ended it. */
export async function loadTemplates(locale: string, signal: AbortSignal): Promise<Template[] | null> {
  try {
    const token = await heldToken(signal);
    if (signal.aborted) return null;
    if (token === undefined) {
      log.warn('[template-gallery] nobody is signed in');
      return [];
    }
    let found = await readTemplates(locale, token, signal);
    if (!found?.length && locale && locale !== 'en') {
      log.info('[template-gallery] none in this language', { locale, count: found?.length ?? null });
      found = await readTemplates('', token, signal);
    }
    if (signal.aborted) return null;
    if (!found?.length) log.warn('[template-gallery] there are no templates');
    return found ?? [];
  } catch (error) {
    if (signal.aborted) return null;
    log.error('[template-gallery] could not load', String(error).slice(0, 120));
    return [];
  }
}

/** The desktop's window on a service may still be fetching its token; undefined when none came. */
async function heldToken(signal: AbortSignal): Promise<string | null | undefined> {
  const needsToken = isElectron() && !isLocalContext();
  for (let tries = 0; ; tries++) {
    const token = getAuthToken();
    if (token || !needsToken || signal.aborted) return token;
    if (tries === TOKEN_TRIES) return undefined;
    await pause(TOKEN_WAIT_MS);
  }
}

/** Null when there was no answer that one could read. */
async function readTemplates(
  locale: string,
  token: string | null,
  signal: AbortSignal,
): Promise<Template[] | null> {
  const address = `${apiBase()}/templates${locale ? `?${new URLSearchParams({ locale })}` : ''}`;
  const headers = token ? { Authorization: `Bearer ${token}` } : undefined;
  const answer = await fetch(address, { credentials: 'include', headers, signal });
  const found: unknown = answer.ok ? await answer.json().catch(() => null) : null;
  if (Array.isArray(found)) return found.flatMap(templateOf);
  log.warn('[template-gallery] no list', address, answer.ok ? 'non-array response' : answer.status);
  return null;
}

function templateOf(sent: Partial<Template> | null): Template[] {
  if (typeof sent?.slug !== 'string' || typeof sent.name !== 'string') return [];
  const { slug, name, description, category, tags } = sent;
  // Those that come with the program are called so in every language.
  const named = (part: string, text: unknown) =>
    translateStandalone(`readyPages.${slug}.${part}`, {
      defaultValue: typeof text === 'string' ? text : ' ',
    }).trim();
  return [
    {
      slug,
      name: named('name', name),
      description: named('description', description),
      ...(typeof category === 'string' && category ? { category } : {}),
      tags: Array.isArray(tags) ? tags.filter((tag) => typeof tag === 'string') : [],
    },
  ];
}
