// A page as a presentation: a deck keeps its slides, and any other page is cut into them.
import { EXPORT_TAG, noteScriptErrors } from '../window/export-log.ts';
import { type ExportOptions, withLocalExportWindow } from '../window/export-window.ts';
import { settleLoadedPage } from '../window/settle.ts';
import { applyDeckExportLayout, captureComposedDeck } from './capture-deck.ts';
import { pngIsFullyTransparent } from './png-alpha.ts';
import { writeComposedDeck } from './write-deck.ts';

/**
 * The order matters: the page has to settle before the deck layout is applied, and the capture
 * measures what that layout gives. Everything that needs the window happens inside the callback,
 * whose bytes become the result.
 */
export function exportLocalPptx(url: string, options: ExportOptions): Promise<Uint8Array> {
  // Taken before the window is asked for, so the logged time includes opening and loading.
  const began = Date.now();
  return withLocalExportWindow(url, 'deck', options, async (surface, handle) => {
    const { log } = handle;
    await settleLoadedPage(surface, { paginated: false }, log);
    await applyDeckExportLayout(surface, log);
    const captured = await captureComposedDeck(surface, {
      isFullyTransparent: pngIsFullyTransparent,
      log,
      leftOut: options.leftOut,
    });
    // The capture answers nothing for a page without visible content; going on would leave the
    // writer without a slide.
    if (!captured) throw new Error('nothing to place');
    noteScriptErrors(handle);
    const fonts = await handle.fonts();
    const bytes = await writeComposedDeck(captured, { fonts, badge: false, log });
    handle.line(
      `${EXPORT_TAG} deck: ${captured.bands.length} slide(s), ${fonts.files.length} font file(s) from the render, ${bytes.length} bytes, ${Date.now() - began}ms`,
    );
    return bytes;
  });
}
