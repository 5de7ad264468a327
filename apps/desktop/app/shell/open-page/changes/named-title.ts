// The title of a page, by which readers know it, follows its name as long as nobody has written another one.
import { isUntitledName } from '#shared/documents/naming.ts';
import { parsePage } from '#shared/page/dom/parsed-html.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { translateStandalone as t } from '../../../core/words/translate.ts';
import { setSourceTitle } from '../../../page-copy/page-title.ts';
import { keepSourceText } from '../../../page-copy/source-text.ts';
import { pageText } from '../../../page-copy/write-page.ts';
import { pagesIn } from '../live-page.ts';
import { pageEdited } from '../saving/autosave.ts';
import { runSave } from '../saving/run-save.ts';
import { type CopiedPage, livePageCopy } from './page-copy.ts';

const log = createLogger('page-title');

/** For a page that was called `was` and has another name now. It may be open, or left and not saved yet. */
export async function titleFollows(was: string, path: string, name: string): Promise<void> {
  const [page] = pagesIn(path) as CopiedPage[];
  if (!page) return followInFile(was, path, name);
  const doc = page.copy?.source.current?.doc;
  if (!doc || !giveTitle(doc, was, name)) return;
  if (page === livePageCopy()) return pageEdited(page);
  page.edition++;
  void runSave(page);
}

/** A page that somebody has changed since it was read keeps its title. */
async function followInFile(was: string, path: string, name: string): Promise<void> {
  try {
    const { content, revision } = await window.veskarune.readFile(path);
    if (!content || !revision) return;
    const doc = parsePage(content);
    keepSourceText(content, doc);
    if (!giveTitle(doc, was, name)) return;
    const text = pageText({ doc, healedCount: 0, isFullDocument: true });
    await window.veskarune.writeFile(path, text, revision);
  } catch (error) {
    log.warn('a renamed page keeps its title', (error as Error).message);
  }
}

function giveTitle(doc: Document, was: string, name: string): boolean {
  const title = doc.head?.querySelector('title')?.textContent?.trim() ?? '';
  const labels = [t('untitled.document'), t('untitled.deck'), t('untitled.sheet')];
  const isOurs = title === was && doc.querySelector('[data-lx-doc]') !== null;
  return (isOurs || isUntitledName(title, labels)) && setSourceTitle(doc, name);
}
