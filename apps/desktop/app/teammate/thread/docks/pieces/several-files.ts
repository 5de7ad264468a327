// How several files that the person has sent together are called: "2 files: Lease.pdf, Minutes.docx".
import type { Translate } from '../../../../core/words/translate.ts';

const MOST_NAMED = 3;

/** `count`: where more went than are listed here. */
export function severalFiles(t: Translate, files: readonly { name: string }[], count = files.length): string {
  const names = files.slice(0, MOST_NAMED).map(({ name }) => name);
  const more = count > names.length ? ' …' : '';
  return `${t('teammate.thread.youSentN', { count })}: ${names.join(', ')}${more}`;
}
