// Why Private Mode could not be turned on, and how the person learns of it.
import { showToast } from '../kit/notices/notices.ts';
import { createLogger } from '../log/logger.ts';
import { translateStandalone } from '../words/translate.ts';

export interface PrivateModeRefusal {
  /** The account's session has ended, or the service can't be reached. */
  reason: 'signed-out' | 'offline';
}

export interface RefusalWords {
  t(key: string): string;
  toast(text: string, kind: 'info' | 'error'): void;
}

const log = createLogger('private-mode');
const APP_WORDS: RefusalWords = {
  t: translateStandalone,
  toast: (text, kind) => void showToast(text, { kind }),
};

/** It stands in the answer's `refused`, or is the answer itself. */
export function readPrivateModeRefusal(answer: unknown): PrivateModeRefusal | null {
  const { refused = answer } = Object(answer) as { refused?: unknown };
  const { reason } = Object(refused) as { reason?: unknown };
  return reason === 'signed-out' || reason === 'offline' ? { reason } : null;
}

/** Says nothing when nothing was refused. */
export function explainPrivateModeRefusal(
  answer: unknown,
  { t, toast }: RefusalWords = APP_WORDS,
): PrivateModeRefusal | null {
  const refusal = readPrivateModeRefusal(answer);
  if (!refusal) return null;
  log.info('refused', refusal.reason);
  if (refusal.reason === 'offline') toast(t('privateMode.needsOnline'), 'info');
  else toast(t('app.sessionExpired'), 'error');
  return refusal;
}
