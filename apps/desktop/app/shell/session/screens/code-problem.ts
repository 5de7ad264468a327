// What to tell somebody whose code was refused.
import { ApiError, NO_ANSWER } from '../../../core/service/api-client.ts';
import type { Translate } from '../../../core/words/translate.ts';

const KEYS: Record<string, string> = {
  WrongCode: 'auth.verifyWrongCode',
  CodeExpired: 'auth.verifyCodeExpired',
  TooManyAttempts: 'auth.verifyTooManyTries',
};

export function codeProblem(error: unknown, t: Translate): string {
  if (!(error instanceof ApiError)) return t('auth.verifyFailed');
  if (error.status === NO_ANSWER) return t('auth.verifyNetworkError');
  // A refusal may come without a body, so missing data reads as an empty object.
  const { error: reason, message } = (error.data ?? {}) as { error?: string; message?: string };
  // A listed reason wins over the status: a 404 with `WrongCode` still tells of a wrong code, and
  // only a 404 without a listed reason becomes `auth.verifyCodeStale`.
  const key = KEYS[reason ?? ''] ?? (error.status === 404 ? 'auth.verifyCodeStale' : null);
  return key ? t(key) : message || t('auth.verifyFailed');
}
