// How people get on with publishing: a word for each step, tied together by the attempt that they belong to. Nobody waits for
// it, and nothing is said when it can't be sent.
import { hasAnalyticsConsent } from '../../core/consent/cookies.ts';
import { apiFetch } from '../../core/service/api-client.ts';

export type PublishStep = 'started' | 'published' | 'failed';

/** 24 hexadecimal digits. */
export function newAttemptId(): string {
  const bytes = new Uint8Array(12);
  try {
    crypto.getRandomValues(bytes);
  } catch {
    for (const at of bytes.keys()) bytes[at] = Math.floor(Math.random() * 256);
  }
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');
}

export function noteStep(attemptId: string, step: PublishStep, mode: 'file' | 'folder'): void {
  if (!hasAnalyticsConsent()) return;
  const events = [{ name: step, mode, at: new Date().toISOString() }];
  apiFetch('POST', '/publish-flows/events', { attemptId, events }, { noRetry: true, silent: true }).catch(
    () => {},
  );
}
