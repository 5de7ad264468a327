// Makes a page under a name that the person has chosen already, and opens it.
import { fileNameFrom } from '#shared/files/file-name-from.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import type { Translate } from '../../core/words/translate.ts';
import { createNamedFile } from '../../drive/files/new-file.ts';
import { blankDocHtml } from '../../generation/blank-create/blank-pages.ts';
import { handleOpenFilePath } from '../open-page/open-file-path.ts';
import { openWhenMade } from '../open-page/open-when-made.ts';
import { keepLettersFor } from '../open-page/written-ahead.ts';
import { placePage } from './create-folder.ts';
import { notifyFileCreated } from './file-news.ts';
import { refreshTreeForPath } from './tree/folder-tree.ts';
import { showCreated } from './tree/show-change.ts';

const log = createLogger('new-page');

export interface PageWords {
  t: Translate;
  locale: string;
}

/** Empty, but for what the person types since they have asked for it. */
export function createEmptyPage(folderPath: string, name: string, words: PageWords): Promise<string | null> {
  return keepLettersFor(() => createNamedPage(folderPath, name, words));
}

/**
 * Without `content` it is empty. Whoever looks something up before takes `open` at the press. `after` is the page that it repeats: it stays
 * whose that is. Answers the page's path, or null.
 */
export async function createNamedPage(
  folderPath: string,
  typedName: string,
  words: PageWords,
  content = blankDocHtml(typedName, words),
  open = openWhenMade(openToWrite),
  after?: string,
): Promise<string | null> {
  const name = fileNameFrom(typedName);
  if (!name) return null;
  try {
    const path = await placePage(folderPath, name, async (folder, fileName) => {
      const file = await createNamedFile(folder, fileName, { content, after });
      if (!file.path) throw new Error(file.error ?? 'the file could not be made');
      return file.path;
    });
    pageMade(path);
    await open(path);
    return path;
  } catch (error) {
    log.error('[new-page] could not be made', String(error).slice(0, 120));
    showToast(words.t('genStream.blankDeck.failed'), { kind: 'error', code: 'create_failed' });
    return null;
  }
}

export function openToWrite(path: string): Promise<void> {
  return handleOpenFilePath(path, { explicit: true, forceEditMode: true });
}

/** The page is listed before the workspace is read again. */
export function pageMade(path: string): void {
  notifyFileCreated(path);
  showCreated(path);
  void refreshTreeForPath(path);
}
