// Before somebody signs out whose last words are in no file.
import { showConfirmOverlay } from '../../core/kit/notices/notices.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';

export function mayLoseWork(): Promise<boolean> {
  return showConfirmOverlay(t('logout.unsavedBody'), {
    title: t('logout.unsavedTitle'),
    confirmLabel: t('logout.unsavedConfirm'),
    danger: true,
    testId: 'logout-unsaved',
  });
}
