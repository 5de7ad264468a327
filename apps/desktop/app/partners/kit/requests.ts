// How partners' screens ask the service, by `ask`, and what they say when it refuses.
import { ApiError, type ApiOptions } from '../../core/service/api-client.ts';
import { errText } from '../../core/service/network-error.ts';

/** Goes with each request: `ask('GET /contractor/jobs', {}, partnerRequest)`. */
export const partnerRequest = { credentials: 'include', silent: true } as const satisfies ApiOptions;

/** The service's own words, where it has some. For `useAnswer` and `useAction`. */
export function apiErr(failure: unknown): string {
  if (!(failure instanceof ApiError) || failure.code) return errText(failure, String(failure));
  const { message, error } = Object(failure.data) as { message?: unknown; error?: unknown };
  const said = [message, error].find((text) => typeof text === 'string' && text !== '');
  return said === undefined ? `HTTP ${failure.status}` : String(said);
}
