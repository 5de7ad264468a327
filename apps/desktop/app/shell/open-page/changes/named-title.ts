// The title of the open page, by which readers know it, follows its name as long as nobody has written another one.
import { isUntitledName } from '#shared/documents/naming.ts';
import { translateStandalone as t } from '../../../core/words/translate.ts';
import { setSourceTitle } from '../../../page-copy/page-title.ts';
import { pageEdited } from '../saving/autosave.ts';
import { livePageCopy } from './page-copy.ts';

/** Is asked before the page is renamed, and told the new name afterwards. Another page may be open by then. */
export function namedTitle(path: string, was: string): (name: string) => void {
  const page = livePageCopy();
  if (page?.filePath !== path) return () => {};
  return (name) => {
    const doc = page.copy?.source.current?.doc;
    if (!doc || page !== livePageCopy()) return;
    const title = doc.head?.querySelector('title')?.textContent?.trim() ?? '';
    const labels = [t('untitled.document'), t('untitled.deck'), t('untitled.sheet')];
    const isOurs = title === was && doc.querySelector('[data-lx-doc]') !== null;
    if ((isOurs || isUntitledName(title, labels)) && setSourceTitle(doc, name)) pageEdited(page);
  };
}
