import { adminFetch } from '../requests/admin-fetch.ts';

const GALLERY = '/api/v1/sys-admin/gallery';

/** Asks once. Rejects with what the service says against it, and when its answer is no JSON. */
export async function api<Answer>(
  path: string,
  init?: { method?: string; body?: string; headers?: Record<string, string>; signal?: AbortSignal },
): Promise<Answer> {
  const answer = await adminFetch(GALLERY + path, init);
  if (!answer.ok) throw new Error((await messageIn(answer)) || `HTTP ${answer.status}`);
  return (await answer.json()) as Answer;
}

export const sending = (method: 'POST' | 'PUT', body: object) => ({ method, body: JSON.stringify(body) });

async function messageIn(answer: Response): Promise<string> {
  const { message = '' } = Object((await answer.json().catch(() => null)) as unknown) as { message?: unknown };
  return Array.isArray(message) ? message.join(' ') : String(message ?? '');
}
