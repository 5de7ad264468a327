// The texts of a screen that brings its own dictionary, a file for each language, fetched when the screen first shows in
// that language. What a file lacks reads English; a table without English texts has them as its keys.
import { createLogger } from '../log/logger.ts';
import { type Dictionary, filled, type TextParameters, textUnder } from './translate.ts';

export interface AreaDictionary {
  /** Settles when the language is here, or known not to come. A file is fetched once; one that failed, by whoever asks next. */
  load(locale: string): Promise<void>;
  /** Never waits: until the language is here, the text is English. */
  text(locale: string, key: string, parameters?: TextParameters): string;
}

/** `files` are the loaders by locale code; `area` names the dictionary in the log. */
export function areaDictionary(
  area: string,
  files: Record<string, () => Promise<Dictionary>>,
  english: Dictionary = {},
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
    text: (locale, key, parameters) =>
      filled(textUnder(loaded.get(locale), key) || textUnder(english, key) || key, parameters),
  };
}

const log = createLogger('words');
