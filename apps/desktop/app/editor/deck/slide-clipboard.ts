// Slides on the clipboard: as markup for other decks, as words for everything else.
import { isAppleSystem } from '#shared/frame/zoom-keys.ts';
import { packPlainStyles } from '#shared/page/dom/carried-styles.ts';
import { packSlideNotes } from '#shared/page/dom/slide-notes.ts';
import { travellingMarkup } from '#shared/page/dom/travelling-media.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { slideWords } from './slide-text.ts';

const log = createLogger('deck-rail');

/** A slide's markup for the clipboard; `dressed` is the slide as other decks get it. */
export function copiedSlide(slide: Element, baseUrl: string, dressed = slide): string {
  const copy = dressed.cloneNode(true) as Element;
  if (dressed !== slide) packPlainStyles(copy, slide, baseUrl);
  packSlideNotes(copy);
  return travellingMarkup(copy.outerHTML, baseUrl);
}

export async function copySlide(slide: Element | undefined, baseUrl: string, dressed = slide): Promise<void> {
  if (!slide) return;
  try {
    const html = new Blob([copiedSlide(slide, baseUrl, dressed)], { type: 'text/html' });
    const text = new Blob([slideWords(slide)], { type: 'text/plain' });
    await navigator.clipboard.write([new ClipboardItem({ 'text/html': html, 'text/plain': text })]);
  } catch (error) {
    log.warn('[deck-rail] copy failed', error);
    showToast(t('contextMenu.notCopied'), { kind: 'error' });
  }
}

/** Empty when the clipboard holds no markup, or may not be read, which the person is told. */
export async function clipboardHtml(): Promise<string> {
  try {
    // Browsers clean markup that is asked for in the plain way, and the slides' marks would go.
    const asWritten = { unsanitized: ['text/html'] };
    const read: (options: object) => Promise<ClipboardItem[]> = navigator.clipboard.read.bind(
      navigator.clipboard,
    );
    const item = (await read(asWritten)).find(({ types }) => types.includes('text/html'));
    if (item) return await (await item.getType('text/html')).text();
  } catch (error) {
    log.warn('[deck-rail] paste failed', error);
    const key = `${isAppleSystem(navigator) ? '⌘' : 'Ctrl+'}V`;
    showToast(t('sheetctx.pasteBlocked', { key }), { kind: 'info' });
  }
  return '';
}
