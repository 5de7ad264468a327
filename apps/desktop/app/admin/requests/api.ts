import { ApiError } from '../../core/service/api-client.ts';
import { apiErr } from '../../core/service/api-err.ts';
import { adminFetch } from './admin-fetch.ts';

/** Asks once, and answers the JSON object that comes; an empty one for anything else. Rejects with the service's own words. */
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
  if (!answer.ok) {
    const refusal = new ApiError(answer.status, '', said);
    throw Object.assign(refusal, { message: apiErr(refusal) });
  }
  return Object(said) as Answer;
}
