// A spreadsheet or a delimited file becomes a page beside it. The file itself stays as it is.
import type { ConvertedSheet } from '#shared/service/conversions.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { fetchRoute } from '../../core/service/ask.ts';
import { detectLocale, type Translate } from '../../core/words/translate.ts';

const log = createLogger('viewer');

export class SheetConvertError extends Error {
  override name = 'SheetConvertError';
}

/** Answers the new page's path. Null when there is none; the person has been told. */
export async function convertToSheet(path: string, t: Translate): Promise<string | null> {
  try {
    const made = await askForSheet(path);
    const [kept, total] = [Number(made.keptRows), Number(made.totalRows)];
    if (total > kept) {
      const figures = {
        kept: (locale: string) => kept.toLocaleString(locale),
        total: (locale: string) => total.toLocaleString(locale),
      };
      showToast(t('filesViewer.sheetFirstRows', figures), { kind: 'info' });
    }
    // It is read while the sheet is being opened.
    if (made.hasFixedResults)
      showToast(t('filesViewer.sheetFixedResults'), { kind: 'warning', durationMs: 12_000 });
    return made.path;
  } catch (error) {
    log.warn('[convert-to-sheet] failed', String(error).slice(0, 120));
  }
  showToast(t('filesViewer.sheetConvertFailed'), { kind: 'error', code: 'convert_failed' });
  return null;
}

/** The same without a word to the person: whatever goes wrong is a `SheetConvertError`. */
export async function convertToSheetPage(path: string): Promise<string> {
  return (await askForSheet(path)).path;
}

async function askForSheet(path: string): Promise<ConvertedSheet> {
  const made = await fetchRoute('POST /files/convert-to-sheet', {}, { body: { path, lang: detectLocale() } })
    .then((response) => (response.ok ? response.json() : null))
    .catch(() => null);
  if (!made?.path) throw new SheetConvertError();
  return { ...made, path: String(made.path) };
}
