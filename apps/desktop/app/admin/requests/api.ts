import { adminFetch } from './admin-fetch.ts';
import { refusalText } from './refusal-text.ts';

/** Asks once, and answers the JSON object that comes; an empty one for anything else. Rejects with the service's reason. */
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
  if (!answer.ok) throw new Error(await refusalText(answer));
  return Object((await answer.json().catch(() => null)) as unknown) as Answer;
}
