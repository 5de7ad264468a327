// A spreadsheet or a delimited file becomes a page beside it. The file itself stays as it is.
import type { ConvertedSheet } from '#shared/service/conversions.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { fetchRoute } from '../../core/service/ask.ts';
import { detectLocale, type Translate, translateStandalone } from '../../core/words/translate.ts';

const log = createLogger('viewer');

export class SheetConvertError extends Error {
  override name = 'SheetConvertError';
}

/** Answers the new page's path. Null when there is none; the person has been told. */
export async function convertToSheet(path: string, t: Translate): Promise<string | null> {
  try {
    const made = await askForSheet(path);
    tellOf(made, t);
    return made.path;
  } catch (error) {
    log.warn('[convert-to-sheet] failed', String(error).slice(0, 120));
  }
  showToast(t('filesViewer.sheetConvertFailed'), { kind: 'error', code: 'convert_failed' });
  return null;
}

/** The same for whoever has words of their own for what goes wrong: that is a `SheetConvertError`. */
export async function convertToSheetPage(path: string): Promise<string> {
  const made = await askForSheet(path);
  tellOf(made, translateStandalone);
  return made.path;
}

/** How the sheet differs from its file. It is read while the sheet is being opened. */
function tellOf({ keptRows, totalRows, hasFixedResults, showsHidden }: ConvertedSheet, t: Translate): void {
  const [kept, total] = [Number(keptRows), Number(totalRows)];
  if (total > kept) {
    const figures = {
      kept: (locale: string) => kept.toLocaleString(locale),
      total: (locale: string) => total.toLocaleString(locale),
    };
    showToast(t('filesViewer.sheetFirstRows', figures), { kind: 'info' });
  }
  if (hasFixedResults) showToast(t('filesViewer.sheetFixedResults'), { kind: 'warning', durationMs: 12_000 });
  if (showsHidden) showToast(t('filesViewer.sheetShowsHidden'), { kind: 'warning', durationMs: 12_000 });
}

async function askForSheet(path: string): Promise<ConvertedSheet> {
  const made = await fetchRoute('POST /files/convert-to-sheet', {}, { body: { path, lang: detectLocale() } })
    .then((response) => (response.ok ? response.json() : null))
    .catch(() => null);
  if (!made?.path) throw new SheetConvertError();
  return { ...made, path: String(made.path) };
}
