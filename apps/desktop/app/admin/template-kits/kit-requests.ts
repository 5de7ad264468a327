// Where the staff's requests about design kits go.
import { KIT_AXES, type KitAxis } from '#shared/service/admin/template-kits.ts';
import { adminFetch } from '../requests/admin-fetch.ts';

export const API = '/api/v1/sys-admin/template-kits';
const PAGE_SIZE = 24;

export interface KitFilter {
  words: string;
  includeDisabled: boolean;
  /** One value of an axis, or none. */
  chosen: Readonly<Partial<Record<KitAxis, string>>>;
  /** The newest of each kit while there is none. */
  version: string | null;
}

export function listQuery({ words, includeDisabled, chosen, version }: KitFilter): string {
  const query = new URLSearchParams();
  if (words.trim()) query.set('q', words.trim());
  if (includeDisabled) query.set('includeDisabled', 'true');
  for (const axis of KIT_AXES) if (chosen[axis]) query.set(axis, chosen[axis]);
  if (version) query.set('version', version);
  query.set('limit', String(PAGE_SIZE));
  return query.toString();
}

/** The numbers above the list are those of the kits that it can show. */
export function facetsQuery({ includeDisabled, version }: KitFilter): string {
  const query = new URLSearchParams();
  if (version) query.set('version', version);
  if (includeDisabled) query.set('includeDisabled', 'true');
  return query.size ? `?${query}` : '';
}

/** Where a kit's file is shown. Its pages are named after their faces. */
export function fileUrl(slug: string, file: string, version?: string | null): string {
  const query = new URLSearchParams({ face: file.replace(/\.html$/, '') });
  if (version) query.set('version', version);
  return `/api/v1/templates/${encodeURIComponent(slug)}/preview?${query}`;
}

/** Answers JSON. Rejects with the status and what the service says. */
export async function askKits<Answer>(path: string, init?: Parameters<typeof adminFetch>[1]): Promise<Answer> {
  const answer = await adminFetch(API + path, init);
  if (!answer.ok) throw new Error(`${answer.status} ${await answer.text()}`);
  return (await answer.json()) as Answer;
}

export const posting = (body: object = {}) => ({ method: 'POST', body: JSON.stringify(body) });
