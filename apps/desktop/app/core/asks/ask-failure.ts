// What a failed press means: whether the ask may still get through, or the service doesn't want it.
import { classifyNetworkError } from '../service/network-error.ts';

const NO_ANSWER = ['OFFLINE', 'TIMEOUT', 'NETWORK'];

/** "portal": something answered that isn't the service, such as the sign-in page of a hotel's network. */
export type AskFailure = 'portal' | 'connection' | 'refused';

export function classifyAskFailure(error: unknown): AskFailure {
  const { code, data, message } = Object(error) as { code?: unknown; data?: unknown; message?: unknown };
  const isPortal =
    code === 'NOT_JSON' || Object(data).interstitial === true || String(message).includes('NOT_JSON');
  if (isPortal) return 'portal';
  return NO_ANSWER.includes(String(code)) || isUnconfirmed(error) ? 'connection' : 'refused';
}

/** It leaves open whether the service has taken the ask. */
function isUnconfirmed(error: unknown): boolean {
  const { name, status } = Object(error) as { name?: unknown; status?: unknown };
  if (name === 'NotAnAskError') return true;
  if (typeof status === 'number') return status === 0 || status === 408 || status >= 500;
  return classifyNetworkError(error).transient;
}
