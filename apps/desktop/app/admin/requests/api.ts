import { ApiError } from '../../core/service/api-client.ts';
import { adminFetch } from './admin-fetch.ts';

/** Asks once, and answers the JSON object that comes; an empty one for anything else. Its refusals are for `apiErr`. */
export async function api<Answer extends object>(
  method: 'GET' | 'POST' | 'PATCH' | 'PUT',
  url: string,
  body?: object,
  signal?: AbortSignal,
): Promise<Answer> {
  const answer = await adminFetch(url, {
    method,
    ...(body && { body: JSON.stringify(body) }),
    ...(signal && { signal }),
  });
  const said: unknown = await answer.json().catch(() => null);
  if (!answer.ok) throw new ApiError(answer.status, `HTTP ${answer.status}`, said);
  return Object(said) as Answer;
}
