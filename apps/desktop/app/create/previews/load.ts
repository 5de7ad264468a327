// The pages that show designs, each fetched once while the window lives.
import { createLogger } from '../../core/log/logger.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { selfContained } from './preview-document.ts';

const log = createLogger('kit-preview');
const pages = new Map<string, Promise<string | null>>();

/** The page as one text that needs no other file of the service. Null when it can't be had; asking again tries again. */
export function loadPreview(address: string): Promise<string | null> {
  const known = pages.get(address);
  if (known) return known;
  const page = fetchPage(address).catch((error) => {
    log.warn('[kit-preview] fetch failed', address.slice(0, 80), String(error).slice(0, 120));
    return null;
  });
  pages.set(address, page);
  void page.then((html) => html === null && pages.delete(address));
  return page;
}

/** Where the service answers: empty when that is where this page comes from. */
export function serviceOrigin(): string {
  return apiBase().replace(/\/api\/v1$/, '');
}

async function fetchPage(address: string): Promise<string | null> {
  const origin = serviceOrigin();
  const answer = await fetch(/^\/(?!\/)/.test(address) ? origin + address : address, {
    credentials: 'include',
  });
  return answer.ok ? selfContained(await answer.text(), origin) : null;
}
