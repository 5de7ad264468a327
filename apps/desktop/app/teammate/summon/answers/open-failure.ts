// Why a file didn't open, in words that say what to do next.
import type { Translate } from '../../../core/words/translate.ts';

/** "gone" was moved or deleted: nobody can tell which. */
export type OpenFailure = 'gone' | 'offline' | 'elsewhere' | 'blocked' | 'failed';

const CODES: Readonly<Record<string, OpenFailure>> = {
  FILE_GONE: 'gone',
  FILE_MOVED: 'gone',
  UNKNOWN_REF: 'gone',
  NO_FILE: 'gone',
  NOT_RECEIVED: 'gone',
  NotFoundError: 'gone',
  DRIVE_OFFLINE: 'offline',
  OTHER_COMPUTER: 'elsewhere',
  NOT_ALLOWED: 'blocked',
  OUTSIDE_SHARED_FOLDER: 'blocked',
  NotAllowedError: 'blocked',
  SecurityError: 'blocked',
};

export function openFailureOf(failure: unknown): OpenFailure {
  const { code, name } = Object(failure) as { code?: unknown; name?: unknown };
  const said = String(code ?? name);
  return Object.hasOwn(CODES, said) ? CODES[said]! : 'failed';
}

/** `otherwise` is said of a failure that nobody knows. */
export function openFailureWords(
  failure: unknown,
  t: Translate,
  name?: string | null,
  otherwise?: string,
): string {
  switch (openFailureOf(failure)) {
    case 'gone':
      return name ? t('teammate.chip.openGoneNamed', { name }) : t('teammate.chip.openGone');
    case 'offline':
      return name ? t('teammate.chip.openOfflineNamed', { name }) : t('teammate.chip.openOffline');
    case 'elsewhere':
      return t('teammate.chip.openElsewhere');
    case 'blocked':
      return t('teammate.chip.openBlocked');
    case 'failed':
      return otherwise ?? t('teammate.chip.openFailed');
  }
}
