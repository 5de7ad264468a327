// A field that takes no more than so many characters cuts what is pasted into it: the person is told that its end is missing.
import { showToast } from '../kit/notices/notices.ts';
import { formatNumber } from '../words/figures.ts';
import { translateStandalone as t } from '../words/translate.ts';

/** To be called with the text of the field before and after each change. */
export function tellWhenFull(before: string, now: string, most: number): void {
  if (before.length >= most || now.length < most) return;
  showToast(t('welcome.full', { most: (locale: string) => formatNumber(most, locale) }), { kind: 'info' });
}
