// The texts of the card that looks elsewhere. The app is asked first; what it doesn't know is looked up in the card's own tables.
import { createContext, useContext, useEffect, useMemo, useState } from 'react';
import { areaDictionary } from '../../../core/words/area-dictionary.ts';
import { ENGLISH } from '../../../core/words/english.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { Dictionary, TextParameters, Translate } from '../../../core/words/translate.ts';

/** Forces a language on the cards below it. */
export const SourcesLocale = createContext<string | null>(null);

const LOADERS = Object.fromEntries(
  Object.entries(
    import.meta.glob<Dictionary>('../../../i18n/teammate-w3/sources/*.json', { import: 'default' }),
  ).map(([path, load]) => [path.slice(path.lastIndexOf('/') + 1, -'.json'.length), load]),
);

/** Null for a language without a table. */
export function loaderFor(locale: string): (() => Promise<Dictionary>) | null {
  return Object.hasOwn(LOADERS, locale) ? LOADERS[locale]! : null;
}

const tables = areaDictionary('sources', LOADERS, ENGLISH);

/** In that language, else in English, else the key. */
export function sourcesString(locale: string, key: string, parameters?: TextParameters): string {
  return tables.text(locale, key, parameters);
}

export function useSourcesT(): { t: Translate; locale: string } {
  const forced = useContext(SourcesLocale);
  const app = useTranslation();
  const locale = forced || app.locale || navigator.language?.split('-')[0] || 'en';
  const [arrived, setArrived] = useState(0);
  useEffect(() => {
    if (!loaderFor(locale)) return;
    let isShown = true;
    void tables.load(locale).then(() => {
      if (isShown) setArrived((count) => count + 1);
    });
    return () => {
      isShown = false;
    };
  }, [locale]);
  const { t: appT } = app;
  // biome-ignore lint/correctness/useExhaustiveDependencies: each arrival is another table.
  return useMemo(() => {
    const t: Translate = (key, parameters) => {
      const said = forced ? '' : appT(key, parameters);
      return said && said !== key ? said : sourcesString(locale, key, parameters);
    };
    return { t, locale };
  }, [forced, locale, appT, arrived]);
}
