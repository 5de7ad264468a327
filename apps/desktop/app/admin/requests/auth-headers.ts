import { credentialHeaders } from '../../core/service/api-client.ts';

/** For a request of the staff that isn't made by `ask`, such as one for a file. */
export function authHeaders(): Record<string, string> {
  return { 'Content-Type': 'application/json', ...credentialHeaders() };
}
