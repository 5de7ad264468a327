// The id under which the service knows a page.
import { idsOf } from '../files/path-by-now.ts';

export interface ResolvedPage {
  id: string;
  title?: string;
}

/** Null for a page that the service doesn't know. Never fails. */
export async function resolvePageId(filePath: string): Promise<ResolvedPage | null> {
  const page = await idsOf(filePath).catch(() => null);
  if (!page?.id) return null;
  return { id: String(page.id), ...(typeof page.title === 'string' ? { title: page.title } : {}) };
}
