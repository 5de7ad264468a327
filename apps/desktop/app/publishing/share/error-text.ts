// What the share dialog says when something has failed.
import type { Translate } from '../../core/words/translate.ts';

export type ShareAction = 'add' | 'role' | 'remove' | 'load';

/**
 * Anything can be thrown, so each field is unknown and is checked for its type before use.
 */
interface Failure {
  message?: unknown;
  status?: unknown;
  errorCode?: unknown;
  /** Of an `ApiError`: why no answer came. */
  code?: unknown;
}

const NO_ANSWER: readonly unknown[] = ['OFFLINE', 'NETWORK', 'TIMEOUT'];

/** The first rule that fits decides. */
export function safeErrorMessage(t: Translate, error: unknown, action: ShareAction): string {
  // Null and undefined become an empty object and end at the generic text. Mind the names: `code`
  // here holds the error's `status`, while `reason` holds its `code`.
  const { message: words, status: code, errorCode, code: reason } = (error ?? {}) as Failure;
  // Its words are in the person's language.
  if (NO_ANSWER.includes(reason)) return t('shareDialog.errNetwork');
  const own = typeof words === 'string' ? words : '';
  const message = own.toLowerCase();
  const status = typeof code === 'number' ? code : 0;
  const says = (...parts: string[]) => parts.some((part) => message.includes(part));
  // Must come before the looser test for "fetch" below, which would also catch "failed to fetch".
  if (status >= 500 || says('failed to fetch', 'networkerror')) {
    const text = t('shareDialog.errInternal');
    return typeof errorCode === 'string' && errorCode ? `${text} (error code: ${errorCode})` : text;
  }
  // "user not found" contains "not found", so after the next rule it would be reported as a
  // missing folder.
  if (says('user not found') || (action === 'add' && status === 404)) return t('shareDialog.errUserNotFound');
  if (says('not found', 'deleted', 'trash')) return t('shareDialog.errFolderUnavailable');
  if (says('fetch', 'network')) return t('shareDialog.errNetwork');
  // Only statuses from 400 to 499 get here. Their own words are shown unless they mention a user
  // or "workspace x"; those go on to the last two rules.
  if (status >= 400 && own && !says('user', 'workspace x')) return own;
  if (says('forbidden', 'permission') || status === 403) return t('shareDialog.errPermissionRevoked');
  return t('shareDialog.errGeneric');
}
