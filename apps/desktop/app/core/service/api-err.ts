import { ApiError } from './api-client.ts';
import { inOwnWords } from './in-own-words.ts';
import { errText } from './network-error.ts';

/** Why something has failed, in the service's own words where it has some. For `useAnswer` and `useAction`. */
export function apiErr(failure: unknown): string {
  if (!(failure instanceof ApiError) || failure.code) return errText(failure, inOwnWords('No answer'));
  const { message, error } = Object(failure.data) as { message?: unknown; error?: unknown };
  const said = [message, error].find((text) => typeof text === 'string' && text !== '');
  return said === undefined ? `HTTP ${failure.status}` : inOwnWords(String(said));
}
