// Before somebody signs out whose last words are in no file.
import { showConfirmOverlay } from '../../core/kit/notices/notices.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';

export interface LastWords {
  /** Changes of a page. */
  isUnsaved: boolean;
  /** Words that were written to somebody. */
  isUnsent: boolean;
}

/** True at once where nothing would be lost. */
export async function mayLoseWork({ isUnsaved, isUnsent }: LastWords): Promise<boolean> {
  if (!isUnsaved && !isUnsent) return true;
  const what = isUnsaved ? 'unsaved' : 'unsent';
  return showConfirmOverlay(t(`logout.${what}Body`), {
    title: t(`logout.${what}Title`),
    confirmLabel: t('logout.unsavedConfirm'),
    danger: true,
    testId: 'logout-unsaved',
  });
}
