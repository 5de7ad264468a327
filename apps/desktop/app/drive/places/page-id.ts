// The id under which the service knows a page.
import { ask } from '../../core/service/ask.ts';

export interface ResolvedPage {
  id: string;
  title?: string;
}

/** Null for a page that the service doesn't know. Never fails. */
export async function resolvePageId(filePath: string): Promise<ResolvedPage | null> {
  const page = await ask('GET /pages/resolve', {}, { query: { filePath }, silent: true }).catch(() => null);
  if (!page?.id) return null;
  return { id: String(page.id), ...(typeof page.title === 'string' ? { title: page.title } : {}) };
}
