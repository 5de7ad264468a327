// Before somebody signs out whose last words are in no file.
import { showConfirmOverlay } from '../../core/kit/notices/notices.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';

/** `what` can be lost: changes of a page, or only words that were written to somebody and not sent. */
export function mayLoseWork(what: 'unsaved' | 'unsent'): Promise<boolean> {
  return showConfirmOverlay(t(`logout.${what}Body`), {
    title: t(`logout.${what}Title`),
    confirmLabel: t('logout.unsavedConfirm'),
    danger: true,
    testId: 'logout-unsaved',
  });
}
