// Looks for the design that something new begins with.
import type { DesignKit } from '#shared/service/designs.ts';
import { createLogger } from '../../core/log/logger.ts';
import { apiFetch } from '../../core/service/api-client.ts';
import { cowriteKitSearch, topKit } from '../../create/gallery/top-kit.ts';
import type { PrivateMakeRequest } from './extension.ts';

const log = createLogger('private-create');

/** Null when there is none, and when nobody answers. */
export async function searchDesign(
  request: PrivateMakeRequest,
  parentFolder: string,
  locale: string,
): Promise<DesignKit | null> {
  const search = cowriteKitSearch(request, parentFolder, locale);
  const options = { credentials: 'include', silent: true, noRetry: true } as const;
  try {
    return topKit(await apiFetch('POST', '/templates/search', search, options));
  } catch (error) {
    log.warn('[private-create] design search failed', String(error).slice(0, 120));
    return null;
  }
}
