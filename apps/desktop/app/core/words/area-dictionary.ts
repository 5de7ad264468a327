// The texts of a screen that brings its own dictionary: a file for each language, fetched when the screen first shows in
// that language.
import { createLogger, type Logger } from '../log/logger.ts';
import type { Dictionary } from './translate.ts';

export interface AreaDictionary {
  /** Settles when the language is here, or known not to come. A file is fetched once; one that failed, by whoever asks next. */
  load(locale: string): Promise<void>;
  /** What has come of that language. */
  table(locale: string): Dictionary | undefined;
}

/** `files` are the loaders by locale code; `area` names the dictionary in the log. */
export function areaDictionary(
  area: string,
  files: Readonly<Record<string, () => Promise<Dictionary>>>,
  log: Logger = createLogger('words'),
): AreaDictionary {
  const loaded = new Map<string, Dictionary>();
  const loading = new Map<string, Promise<void>>();

  const fetchFile = async (locale: string): Promise<void> => {
    try {
      const file = await files[locale]?.();
      if (file) loaded.set(locale, file);
    } catch (error) {
      const err = String((error as Error)?.message ?? error).slice(0, 120);
      log.warn(`[${area}] language table failed`, { locale, err });
      loading.delete(locale);
    }
  };
  return {
    load(locale) {
      let file = loading.get(locale);
      if (!file) loading.set(locale, (file = fetchFile(locale)));
      return file;
    },
    table: (locale) => loaded.get(locale),
  };
}
