// What is said about a page is said in the page's own language, where the program speaks it.
import { useCallback, useEffect, useState } from 'react';
import { createLogger } from '../../core/log/logger.ts';
import { LOCALES } from '../../core/words/locales.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import {
  type Dictionary,
  ensureLocaleLoaded,
  filled,
  type Translate,
  textUnder,
} from '../../core/words/translate.ts';

export interface PageWords {
  /** Translates into the page's language. */
  tp: Translate;
  /** The one that `tp` speaks. */
  locale: string;
  /** The one that the page is written in, also when the program doesn't speak it. */
  contentLocale: string;
}

const LOOK_EVERY_MS = 150;
/**
 * The first look is immediate and 39 waits of 150 ms follow, so a page that doesn't appear is
 * given up after about six seconds.
 */
const MOST_LOOKS = 40;
const log = createLogger('page-words');

/** Null for a page that names no language, or none that the program speaks. */
export function pageLocaleOf(page: Document, supported: readonly string[] = LOCALES): string | null {
  const tag = languageOf(page);
  if (!tag) return null;
  const isSupported = (code: string) => supported.includes(code);
  if (isSupported(tag)) return tag;
  const [base = ''] = tag.split(/[-_]/);
  // Hong Kong and Macau tags count as Cantonese, also with a script between, as in "zh-hant-hk".
  // If "yue" isn't supported, the bare "zh" is tried below.
  const isCantonese = /yue/.test(tag) || (base === 'zh' && /[-_](?:hk|mo)\b/.test(tag));
  if (isCantonese && isSupported('yue')) return 'yue';
  return isSupported(base) ? base : null;
}

export function usePageWords(filePath: string, readPage: () => Document | null): PageWords {
  const { t, locale: own } = useTranslation();
  // Keeps the path along with the result, because the state outlives a change of file until the
  // new page has been read.
  const [page, setPage] = useState<{ of: string; locale: string | null; raw: string } | null>(null);
  const [words, setWords] = useState<{ locale: string; dictionary: Dictionary } | null>(null);

  useEffect(() => {
    let looks = 0;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const look = () => {
      const doc = readPage();
      if (doc) {
        const raw = languageOf(doc);
        // A tag that isn't well formed is kept as an empty string, so contentLocale falls back
        // instead of passing it on.
        setPage({ of: filePath, locale: pageLocaleOf(doc), raw: LANGUAGE.test(raw) ? raw : '' });
      } else if (++looks < MOST_LOOKS) timer = setTimeout(look, LOOK_EVERY_MS);
    };
    look();
    return () => clearTimeout(timer);
  }, [filePath, readPage]);

  const known = page?.of === filePath ? page : null;
  // Null when the page speaks the program's own language, so nothing is loaded then.
  const other = known?.locale && known.locale !== own ? known.locale : null;
  useEffect(() => {
    if (!other) return;
    // Cleared on a change of language, so a dictionary that arrives late can't replace the newer
    // one.
    let isCurrent = true;
    ensureLocaleLoaded(other).then(
      (dictionary) => isCurrent && setWords({ locale: other, dictionary }),
      (error) => log.warn('page language did not load', other, error),
    );
    return () => {
      isCurrent = false;
    };
  }, [other]);

  const dictionary = words && words.locale === other ? words.dictionary : null;
  const tp = useCallback<Translate>(
    (key, parameters) => {
      // Falls back key by key: a text that the page's dictionary lacks, or any text before it has
      // loaded, comes in the program's language.
      const text = dictionary && textUnder(dictionary, key);
      return text ? filled(text, parameters) : t(key, parameters);
    },
    [dictionary, t],
  );
  // For a page in "xx", which isn't supported, locale is the program's own while contentLocale
  // stays "xx".
  return { tp, locale: known?.locale ?? own, contentLocale: known?.locale ?? (known?.raw || own) };
}

const LANGUAGE = /^[a-z]{2,3}(?:-[a-z\d]{2,8})*$/;

function languageOf(page: Document): string {
  return (page.documentElement?.getAttribute('lang') ?? '').trim().toLowerCase();
}
