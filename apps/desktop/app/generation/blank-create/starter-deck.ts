// The deck that the service offers as a start in each language, and the change of an open deck's design.

import { leafOf, parentOf } from '#shared/files/drive-path.ts';
import { type DeckSlideWords, type FromKitRequest, PLAIN_KIT } from '#shared/page/making/kit-request.ts';
import type { ThemeChoice } from '#shared/service/designs.ts';
import { createLogger } from '../../core/log/logger.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { ask } from '../../core/service/ask.ts';
import type { Translate } from '../../core/words/translate.ts';
import { applyDeckName, blankPresentationHtml } from './blank-pages.ts';

const log = createLogger('blank-create');

/** The service's starter, named after the deck; the built-in blank presentation whenever that can't be had. */
export async function starterDeckHtml(
  title: string,
  locale = 'en',
  token: string | null = null,
  options: { cover?: boolean } = {},
): Promise<string> {
  try {
    const address = `${apiBase()}/templates/blank-presentation/files?locale=${encodeURIComponent(locale)}`;
    const headers = token ? { Authorization: `Bearer ${token}` } : undefined;
    const response = await fetch(address, { credentials: 'include', headers });
    const files: unknown = response.ok ? await response.json() : null;
    const page = Array.isArray(files) ? files.find((file) => file?.name === 'index.html') : null;
    if (page?.content) return applyDeckName(page.content, title, options);
  } catch {
    // The built-in one serves as well.
  }
  return blankPresentationHtml(title, { ...options, lang: locale });
}

export interface DeckTemplateRequest {
  path: string;
  /** None: back to the blank starter. */
  kit?: { slug: string; revision?: unknown; theme?: ThemeChoice } | null;
  locale: string;
  title: string;
  t: Translate;
  /** What the slides say now. */
  words: readonly DeckSlideWords[];
  /** The page from which they were read, where others may be writing in it. */
  readFrom?: string;
}

/** True when the deck's file now holds the new design. */
export async function applyDeckTemplate(request: DeckTemplateRequest): Promise<boolean> {
  const { path, kit, locale, title, t, words, readFrom } = request;
  try {
    // Without a design, the words need a place as well.
    if (!kit && words.length === 0) {
      const html = await starterDeckHtml(title, locale, null, { cover: false });
      const answer = await window.veskarune.writeFile(path, html, undefined, true);
      if (answer.success === false) throw new Error(answer.error ?? 'the deck could not be written');
      return true;
    }
    const text = t('genStream.kitHint.text');
    const request: FromKitRequest = {
      folderPath: parentOf(path),
      fileName: leafOf(path),
      kitSlug: kit?.slug ?? PLAIN_KIT,
      kitRevision: kit?.revision,
      theme: kit?.theme,
      language: locale,
      face: 'presentation',
      replace: true,
      readFrom,
      ...(words.length > 0 ? { deck: { slides: words } } : {}),
      hints: {
        title: t('genStream.kitHint.title'),
        heading: t('genStream.kitHint.heading'),
        text,
        label: text,
      },
    };
    const made = await ask('POST /files/from-kit', {}, { body: request });
    return made?.filePath === path;
  } catch (error) {
    log.warn('[deck-template] could not apply', kit?.slug.slice(0, 40) ?? 'blank', String(error).slice(0, 120));
    return false;
  }
}
