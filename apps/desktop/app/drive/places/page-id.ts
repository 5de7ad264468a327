// The id under which the service knows a page.
import { apiFetch } from '../../core/service/api-client.ts';

export interface ResolvedPage {
  id: string;
  title?: string;
}

/** Null for a page that the service doesn't know. Never fails. */
export async function resolvePageId(filePath: string): Promise<ResolvedPage | null> {
  const path = `/pages/resolve?filePath=${encodeURIComponent(filePath)}`;
  const page = await apiFetch<{ id?: unknown; title?: unknown } | null>('GET', path, undefined, {
    silent: true,
  }).catch(() => null);
  if (!page?.id) return null;
  return { id: String(page.id), ...(typeof page.title === 'string' ? { title: page.title } : {}) };
}
