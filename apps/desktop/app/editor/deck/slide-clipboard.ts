// Slides on the clipboard: as markup for other decks, as words for everything else.
import { createLogger } from '../../core/log/logger.ts';
import { slideWords } from './slide-text.ts';

const log = createLogger('deck-rail');

export async function copySlide(slide: Element | undefined): Promise<void> {
  if (!slide) return;
  try {
    const html = new Blob([slide.outerHTML], { type: 'text/html' });
    const text = new Blob([slideWords(slide)], { type: 'text/plain' });
    await navigator.clipboard.write([new ClipboardItem({ 'text/html': html, 'text/plain': text })]);
  } catch (error) {
    log.warn('[deck-rail] copy failed', String(error).slice(0, 80));
  }
}

/** Empty when the clipboard holds no markup, or may not be read. */
export async function clipboardHtml(): Promise<string> {
  try {
    for (const item of await navigator.clipboard.read()) {
      // Browsers clean markup that is asked for in the plain way, and the slides' marks would go.
      const types = ['web text/html', 'text/html'].filter((type) => item.types.includes(type));
      if (types[0]) return await (await item.getType(types[0])).text();
    }
  } catch (error) {
    log.warn('[deck-rail] paste failed', String(error).slice(0, 80));
  }
  return '';
}
