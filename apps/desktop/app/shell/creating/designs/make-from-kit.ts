// A new document or presentation that begins in a design, under the name that the person has given it.
import { fileNameFrom } from '#shared/files/file-name-from.ts';
import type { FromKitRequest } from '#shared/page/making/kit-request.ts';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { ask } from '../../../core/service/ask.ts';
import { getAuthToken } from '../../../core/session/auth-token.ts';
import type { KitChoice } from '../../../create/gallery/gallery-state.ts';
import { starterDeckHtml } from '../../../generation/blank-create/starter-deck.ts';
import { placePage } from '../../files/create-folder.ts';
import { createNamedPage, openToWrite, type PageWords, pageMade } from '../../files/new-page.ts';
import { openWhenMade } from '../../open-page/open-when-made.ts';

/**
 * Makes a page, empty or from a design, and opens it. Without a choice, the content is prepared
 * here and handed to `createNamedPage`. With one, `placePage` supplies the folder and file name,
 * and the service makes the file from the kit's slug and revision. Both ways share the same
 * `open`, and callers tell success from failure by whether they get a path or null.
 */
export type KitKind = 'doc-template' | 'deck-template';

const log = createLogger('new-page');

/** Null: an empty one. Answers the new page's path, or null; the person then knows that it failed. */
export async function createFromKit(
  folderPath: string,
  typedName: string,
  kind: KitKind,
  choice: KitChoice | null,
  words: PageWords,
): Promise<string | null> {
  const { t, locale } = words;
  const isDeck = kind === 'deck-template';
  const open = openWhenMade(openToWrite);
  if (!choice) {
    // Only a deck starts with content, a starter without a cover; an empty document passes
    // undefined.
    const content = isDeck
      ? await starterDeckHtml(typedName, locale, getAuthToken(), { cover: false })
      : undefined;
    return createNamedPage(folderPath, typedName, words, content, open);
  }
  const name = fileNameFrom(typedName);
  // A name from which no file name can be formed ends here, before any request goes out.
  if (!name) return null;
  const text = t('genStream.kitHint.text');
  try {
    const path = await placePage(folderPath, name, async (folder, fileName) => {
      const request: FromKitRequest = {
        folderPath: folder,
        fileName,
        kitSlug: choice.slug,
        kitRevision: choice.revision,
        theme: choice.chosenTheme ?? undefined,
        language: locale,
        face: isDeck ? 'presentation' : 'doc',
        title: typedName.trim(),
        hints: {
          title: t('genStream.kitHint.title'),
          heading: t('genStream.kitHint.heading'),
          text,
          label: text,
        },
      };
      const options = { credentials: 'include', noRetry: true } as const;
      const made = await ask('POST /files/from-kit', {}, { body: request, ...options });
      // An answer without a path counts as a failure, so `placePage` is not given an undefined
      // path as if the page existed.
      if (!made?.filePath) throw new Error('the page could not be made');
      return made.filePath;
    });
    // From here on the path is the one that `placePage` settled with, not one put together from
    // `folderPath` and `name`.
    pageMade(path);
    await open(path);
    return path;
  } catch (error) {
    // The log gets at most the first 120 characters of the error; the person gets the toast
    // instead.
    log.error('[new-page] could not begin in a design', String(error).slice(0, 120));
    showToast(t('genStream.blankDeck.failed'), { kind: 'error', code: 'create_failed' });
    return null;
  }
}
