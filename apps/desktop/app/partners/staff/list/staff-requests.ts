// How the staff's screens ask the service, and what they say when it refuses.
import { ApiError, type ApiOptions } from '../../../core/service/api-client.ts';
import { apiErr } from '../../../core/service/api-err.ts';
import { statusOf } from '../../../core/service/network-error.ts';

/** Nothing is sent twice: it may be a payment. */
export const staffRequest = { silent: true, noRetry: true } as const satisfies ApiOptions;

/** Settles as the request does. When somebody else has decided first, what is shown is read anew. */
export async function orReadAnew(request: Promise<unknown>, again: () => unknown): Promise<void> {
  try {
    await request;
  } catch (failure) {
    if (statusOf(failure) === 409) void again();
    throw failure;
  }
}

/** The service's own message; for a refusal without one, these words. For `useAction`. */
export function messageOr(words: string): (failure: unknown) => string {
  return (failure) => {
    const isRefused = failure instanceof ApiError && !failure.code;
    const { message } = Object(isRefused && failure.data) as { message?: unknown };
    return isRefused && (typeof message !== 'string' || !message) ? words : apiErr(failure);
  };
}
